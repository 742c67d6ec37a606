import { part } from '../../ground/browser/elements.ts'
import type { Milliseconds } from '../../protocol/basics.ts'
import type { RelayState } from '../bridge-contract.ts'
import { answered, app } from './app.ts'
import { copy } from './copy.ts'
import { serviceUrl } from './service.ts'
import { showError } from './show-error.ts'

const COPIED_FOR: Milliseconds = 1500

const card = part('share', HTMLElement)
const about = part('share-about', HTMLElement)
const button = part('share-button', HTMLButtonElement)
const row = part('share-code', HTMLElement)
const joined = part('joined', HTMLElement)
const error = part('share-error', HTMLElement)

const FAILED: RelayState = { status: 'failed', code: null, detail: null, players: 0 }

let relay: RelayState = { ...FAILED, status: 'off' }

const isOn = (): boolean => relay.status === 'open' && Boolean(relay.code)

export function startSharing(): void {
  button.addEventListener('click', async () => {
    paintShare((await answered(isOn() ? app.relay.stop() : app.relay.start())) ?? FAILED)
  })
  part('copy-link', HTMLButtonElement).addEventListener('click', copyLink)
  app.relay.onState(paintShare)
}

export function paintShare(state: RelayState): void {
  relay = state
  const { status, code, detail, players } = state
  const on = isOn()
  card.dataset.look = on ? 'on' : status
  row.hidden = !on
  if (on) part('code', HTMLOutputElement).value = code ?? ''
  joined.textContent = players > 0 ? `${players} joined this way` : 'Nobody has joined with it yet'
  showError(error, status === 'failed' ? detail || 'Sharing didn’t start.' : null)
  about.textContent = aboutSharing(status, on)
  button.textContent = on ? 'Stop sharing' : status === 'connecting' ? 'Opening…' : 'Share'
  button.disabled = status === 'connecting'
  // The one gold button is the next thing to do: first this one, then the link.
  button.dataset.look = on ? 'plain' : 'main'
}

/** For another account, or an address that is confirmed by now, the answer may be another. */
export function forgetRefusal(): void {
  if (relay.status === 'failed') paintShare({ ...FAILED, status: 'off' })
}

function aboutSharing(status: RelayState['status'], on: boolean): string {
  if (on) return 'Read the code out, or send the link. It stops when you stop hosting.'
  if (status === 'connecting') return 'Opening the door…'
  if (status === 'reconnecting') return 'The line dropped — trying again…'
  return 'Players who aren’t on your network can join with a code — no router setup, nothing to install.'
}

async function copyLink(event: Event): Promise<void> {
  const { currentTarget } = event
  if (!relay.code || !(currentTarget instanceof HTMLButtonElement)) return
  const link = serviceUrl(`/g/${relay.code}`)
  if (!(await copy(currentTarget, link, COPIED_FOR))) joined.textContent = link
}
