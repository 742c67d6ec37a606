import { make, part } from '../../ground/browser/elements.ts'
import type { GameRecord } from '../../protocol/room.ts'
import { answered, app } from './app.ts'
import { gameRow, tableOf } from './game-row.ts'
import { refill } from './refill.ts'
import { when } from './when.ts'

const list = part('saved', HTMLElement)
const hostButton = part('host', HTMLButtonElement)
/** To make a game system starts the server too. */
const besideSystems = part('systems-ask', HTMLElement)

/** It asks once, and who says no there is never asked again. */
const WINDOWS_ASKS =
  'Windows then asks whether others may reach Quorvell. Press “Allow”, and tick public networks too if it lists them: the wifi at home often counts as one. If you can’t allow it, friends can always join with a code.'

let saved: GameRecord[] = []
let onWindows = false
let picked: string | null = null

/** The game to host; null for a new one. */
export const pickedGame = (): string | null => picked

export function followSavedGames(): void {
  loadGames()
  answered(app.info()).then((info) => {
    onWindows = info?.platform === 'win32'
    drawGames()
  })
  // Whoever comes back from their first game finds it here, and not that there is none.
  addEventListener('focus', () => saved.length === 0 && loadGames())
}

export async function loadGames(): Promise<void> {
  saved = (await answered(app.savedGames()))?.games ?? []
  if (!saved.some(({ id }) => id === picked)) picked = null
  drawGames()
}

function drawGames(): void {
  const willAsk = saved.length === 0 && onWindows
  const newestFirst = saved.toSorted((one, other) => (other.savedAt || 0) - (one.savedAt || 0))
  refill(
    list,
    ...newestFirst.map(({ id, name, gm, locked, savedAt }) =>
      gameRow({
        id,
        name,
        facts: [tableOf(gm), locked && 'password'],
        end: when(savedAt),
        picked: id === picked,
        click: () => pick(id),
      }),
    ),
    saved.length === 0 &&
      make('li', { class: 'hint' }, 'No saved games yet. Press Host Game and start one.'),
    willAsk && make('li', { class: 'hint' }, WINDOWS_ASKS),
  )
  besideSystems.textContent = willAsk ? WINDOWS_ASKS : ''
  besideSystems.hidden = !willAsk
  hostButton.textContent = picked === null ? 'Host Game' : 'Host this game'
}

function pick(id: string): void {
  picked = picked === id ? null : id
  drawGames()
}
