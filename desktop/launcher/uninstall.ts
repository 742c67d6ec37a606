import { fill, make, part } from '../../ground/browser/elements.ts'
import type { UninstallResult, UninstallSurvey } from '../bridge-contract.ts'
import { answered, app } from './app.ts'
import { sheet } from './sheet.ts'
import { megabytes } from './size.ts'

const dialog = part('uninstall', HTMLDialogElement)
const what = part('uninstall-what', HTMLElement)
const also = part('also', HTMLElement)
const box = part('delete-games', HTMLInputElement)
const says = part('uninstall-says', HTMLElement)
const ends = part('uninstall-ends', HTMLElement)
const keep = part('keep', HTMLButtonElement)
const button = part('uninstall-button', HTMLButtonElement)

let removing = false

export function startUninstall(): void {
  sheet(dialog)
  part('open-uninstall', HTMLButtonElement).addEventListener('click', openUninstall)
  button.addEventListener('click', uninstall)
}

async function openUninstall(): Promise<void> {
  dialog.showModal()
  // Closed and opened again meanwhile: it goes on saying how that goes.
  if (removing) return
  what.textContent = 'Looking at what is on this machine…'
  also.hidden = ends.hidden = says.hidden = true
  box.checked = button.hidden = button.disabled = false
  button.textContent = 'Uninstall'
  keep.textContent = 'Keep Quorvell'
  const survey = await answered(app.uninstall.survey())
  if (removing) return
  if (survey) offer(survey)
  else what.textContent = 'Quorvell can’t tell what is on this machine. Close this and try again.'
}

function offer({ games, systems, hasAccountKey, bytes }: UninstallSurvey): void {
  const kept = [
    games > 0 && `${games} saved game${games === 1 ? '' : 's'}`,
    systems > 0 && `${systems} game system${systems === 1 ? '' : 's'} of your own`,
    hasAccountKey && 'your account key',
  ].filter(Boolean)
  fill(
    what,
    'This removes Quorvell and about ',
    make('b', {}, megabytes(bytes)),
    ' it has downloaded and cached.',
    ...(kept.length > 0
      ? [
          make('br'),
          'It ',
          make('b', {}, 'keeps'),
          ` ${kept.join(', ')} unless you say otherwise below.`,
        ]
      : [' There are no saved games on this machine.']),
  )
  part('also-note', HTMLElement).textContent = hasAccountKey
    ? 'Including the account key, which cannot be regenerated — accounts encrypted with it could not be opened again.'
    : 'There is no way to get these back afterwards.'
  also.hidden = kept.length === 0
  ends.hidden = false
}

async function uninstall(): Promise<void> {
  removing = true
  button.disabled = true
  button.textContent = 'Removing…'
  const result = await answered(app.uninstall.run({ keepGames: !box.checked }))
  removing = false
  if (result?.handedOff) {
    what.textContent = 'Windows is finishing up. This window will close.'
    also.hidden = ends.hidden = true
    return
  }
  says.hidden = false
  if (!result || result.failed.length > 0) stillThere(result?.failed ?? [])
  else gone(result)
}

function stillThere(failed: UninstallResult['failed']): void {
  button.disabled = false
  button.textContent = 'Try again'
  what.textContent = 'Some of it is still in use and could not be removed.'
  lines(says, [
    'Still there:',
    ...failed.map(({ entry, why }) => `· ${entry} — ${why}`),
    'Close anything else using Quorvell and press Try again.',
  ])
}

function gone({ kept, says: told = [] }: UninstallResult): void {
  also.hidden = button.hidden = true
  keep.textContent = 'Close'
  keep.focus()
  what.textContent = `Everything Quorvell made here is gone${kept.length > 0 ? ', apart from what you kept' : ''}.`
  const byHand =
    'The app itself could not be removed automatically — remove it the way you installed it.'
  lines(says, told.length > 0 ? ['To remove the app itself:', ...told] : [byHand])
}

/** Names off the disk stay text, whatever stands in them. */
function lines(place: HTMLElement, rows: string[]): void {
  fill(place, ...rows.flatMap((row) => [row, make('br')]))
}
