// The strip above everything: a newer version, how far it is, and what became of it.

import { make, part } from '../../ground/browser/elements.ts'
import type { Milliseconds } from '../../protocol/basics.ts'
import type { UpdateOffer, UpdateResult } from '../bridge-contract.ts'
import { answered, app, reason } from './app.ts'
import { refill } from './refill.ts'
import { openOutside } from './service.ts'
import { size } from './size.ts'

const EVERY: Milliseconds = 6 * 60 * 60 * 1000
const SAID_FOR: Milliseconds = 6000

const bar = part('update', HTMLElement)
const title = part('update-title', HTMLElement)
const detail = part('update-detail', HTMLElement)
const actions = part('update-actions', HTMLElement)
const small = part('update-small', HTMLButtonElement)
const check = part('check', HTMLButtonElement)
const checked = part('checked', HTMLElement)

let pending: UpdateOffer | null = null
let installing = false
let clearing: ReturnType<typeof setTimeout> | undefined

export function startUpdates(): void {
  small.addEventListener('click', () => {
    restore()
    actions.querySelector('button')?.focus()
  })
  check.addEventListener('click', () => checkNow({ quiet: false }))
}

export function watchForUpdates(): void {
  setInterval(() => {
    if (!installing && bar.hidden && small.hidden) checkNow({ quiet: true })
  }, EVERY)
}

export async function checkNow({ quiet }: { quiet: boolean }): Promise<void> {
  if (!quiet) {
    clearTimeout(clearing)
    check.disabled = true
    checked.textContent = 'Checking…'
  }
  const offer = await answered(app.update.check())
  check.disabled = false
  if (offer?.available) {
    checked.textContent = ''
    // What is on its way keeps its place.
    if (installing) return restore()
    showUpdate(offer)
    if (installsItself(offer)) install({ automatic: true })
    return
  }
  if (quiet) return
  checked.textContent = offer?.checked
    ? 'You’re up to date.'
    : 'Couldn’t reach the service — try again later.'
  clearing = setTimeout(() => {
    checked.textContent = ''
  }, SAID_FOR)
}

/** One that once kept the app from starting comes only by somebody's own click. */
function installsItself({ kind, needsShell, failedBefore }: UpdateOffer): boolean {
  return kind === 'payload' && !needsShell && !failedBefore
}

function showUpdate(offer: UpdateOffer): void {
  pending = offer
  const bytes = size(offer.bytes)
  const inBrackets = bytes && ` (${bytes})`
  const update = offer.kind === 'payload' ? `Update${inBrackets}` : 'Download the installer'
  say(
    `Quorvell ${offer.latest} is available`,
    `You have ${offer.current}. ${whatItTakes(offer, bytes)}${whatBecameOfIt(offer)}`,
    action('second', update, () => install({ automatic: false })),
    action('quiet', 'Later', shrink),
  )
  restore()
}

function whatItTakes({ kind, needsShell }: UpdateOffer, bytes: string): string {
  if (kind === 'payload') return `${bytes && `About ${bytes}, `}applied here — no reinstall.`
  if (!needsShell) return 'Players on a different version can’t join each other.'
  const inBrackets = bytes && ` (${bytes})`
  return `This one needs a new installer${inBrackets} because the app itself has changed.`
}

/** Whoever finds an older version than yesterday's wants to know why. */
function whatBecameOfIt({ failedBefore }: UpdateOffer): string {
  return failedBefore ? ' Last time it wouldn’t start, so the installed version is back.' : ''
}

async function install({ automatic }: { automatic: boolean }): Promise<void> {
  if (!pending || installing) return
  installing = true
  const progress = make('progress', { max: 100, value: 0, 'aria-label': 'Download' })
  const heading = automatic ? `Updating to Quorvell ${pending.latest}` : title.textContent
  say(heading, 'Downloading…', progress)
  restore()
  const stopListening = app.update.onProgress((percent) => {
    progress.value = percent
    detail.textContent = `Downloading… ${percent}%`
  })
  const result = await answered(app.update.install(pending))
  stopListening()
  installing = false
  showResult(result, progress)
}

function showResult(result: UpdateResult | null, progress: HTMLProgressElement): void {
  if (!result?.ok) {
    say(
      'The update didn’t install',
      reason(result, 'Something went wrong.'),
      action('second', 'Try again', () => location.reload()),
      action('quiet', 'Download it yourself', () => openOutside('/download')),
    )
    bar.dataset.look = 'broken'
  } else if ('applied' in result) {
    say(
      `Quorvell ${result.version} is ready`,
      'It starts next time you open Quorvell.',
      action('second', 'Restart now', () => answered(app.update.restart())),
      action('quiet', 'Later', () => {
        bar.hidden = true
      }),
    )
  } else if ('shown' in result) {
    say('The new version is downloaded', `It’s open in its folder. ${howToInstall(result.file)}`)
  } else {
    say('Starting the installer…', 'Quorvell will close so it can be replaced.', progress)
  }
}

/** What comes next depends on how the app was installed, and so on what was downloaded. */
function howToInstall(file: string): string {
  if (file.endsWith('.deb'))
    return 'Double-click it and press “Install”. Then close Quorvell and open it again.'
  if (file.endsWith('.tar.gz')) {
    return 'Close Quorvell, unpack the file where the old folder was, and start “quorvell” in the new one.'
  }
  return 'Close Quorvell, put the new file where the old one was, and open it.'
}

function say(heading: string, more: string, ...does: HTMLElement[]): void {
  title.textContent = heading
  detail.textContent = more
  refill(actions, ...does)
  delete bar.dataset.look
}

function action(look: 'second' | 'quiet', label: string, click: () => void): HTMLButtonElement {
  return make('button', { type: 'button', class: 'button', 'data-look': look, click }, label)
}

function shrink(): void {
  part('update-small-title', HTMLElement).textContent = title.textContent
  bar.hidden = true
  small.hidden = false
  small.focus()
}

function restore(): void {
  bar.hidden = false
  small.hidden = true
}
