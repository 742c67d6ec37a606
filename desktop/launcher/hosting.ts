import { type Child, fill, make, part } from '../../ground/browser/elements.ts'
import type { Milliseconds } from '../../protocol/basics.ts'
import type { ServerState } from '../bridge-contract.ts'
import { noteHosting } from './account.ts'
import { answered, app } from './app.ts'
import { copy } from './copy.ts'
import { loadGames, pickedGame } from './saved-games.ts'
import { showError } from './show-error.ts'

const COPIED_FOR: Milliseconds = 1200

const hostButton = part('host', HTMLButtonElement)
const stopButton = part('stop', HTMLButtonElement)
const status = part('state', HTMLElement)
const wifi = part('wifi', HTMLElement)
const share = part('share', HTMLElement)
const error = part('host-error', HTMLElement)

let wasRunning = false

export function startHosting(): void {
  hostButton.addEventListener('click', host)
  stopButton.addEventListener('click', () => answered(app.server.stop()))
}

export function followServer(): void {
  app.server.onState(render)
  answered(app.server.state()).then((state) => state && render(state))
}

async function host(): Promise<void> {
  showError(error)
  const gameId = pickedGame()
  const state = await answered(app.server.start(gameId === null ? {} : { gameId }))
  if (state) render(state)
  else showError(error, 'The game didn’t start. Press Host again.')
  await loadGames()
}

function render(state: ServerState): void {
  const { running, starting, external, tableClosed } = state
  // What was played or brought back since is a saved game by now.
  if ((wasRunning && !running) || tableClosed) loadGames()
  wasRunning = running
  noteHosting(state)
  // Whoever closed their table, or only made a game system, gets to a table without stopping everybody else's.
  hostButton.disabled = starting || (running && !tableClosed)
  hostButton.dataset.look = running ? 'plain' : 'main'
  stopButton.disabled = !(running || starting) || external
  const [look, words] = lookOf(state)
  status.dataset.look = look
  // Said again only when it has changed.
  if (status.textContent !== words) status.textContent = words
  showError(error, state.error)
  share.hidden = !running
  showAddress(running ? (state.lanPrimary ?? state.lan[0]) : undefined)
}

function lookOf({ running, starting, external, error }: ServerState): [string, string] {
  if (running) return ['running', external ? 'Already hosting' : 'Hosting']
  if (starting) return ['starting', 'Starting…']
  return error ? ['stopped', 'Stopped'] : ['idle', 'Not hosting']
}

/** The one that players in the same network can most likely open. */
function showAddress(address: string | undefined): void {
  wifi.hidden = !address
  fill(wifi, ...(address ? addressToCopy(address) : []))
}

function addressToCopy(address: string): Child[] {
  const button = make(
    'button',
    {
      type: 'button',
      class: 'button',
      'data-size': 'small',
      click: () => copy(button, address, COPIED_FOR),
    },
    'Copy',
  )
  return ['Players on your wifi: ', make('code', {}, address), ' ', button]
}
