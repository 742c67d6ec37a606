import { recentForHost, rememberedPassword } from '../stored/recent-games.ts'
import { gameIdFromUrl, gameNameFromUrl } from './game-url.ts'
import type { OnPick, PickedGame } from './sit-down.ts'

/** The game in hand, with what opens it. */
export interface Choice {
  game: PickedGame | null
  password: string
  fromMemory: boolean
}

export const NO_CHOICE: Choice = { game: null, password: '', fromMemory: false }

export function choose(game: Parameters<OnPick>[0], before: Choice): Choice {
  const kept = game.password || rememberedPassword(game.id)
  // Chosen again, as when the list first names it: what was typed for it stays.
  if (!kept && game.id === before.game?.id) return { ...before, game }
  return { game, password: kept, fromMemory: kept !== '' }
}

/** The game of the page's address, which may not be listed anywhere. */
export function choiceFor(id: string | null): Choice {
  if (id === null) return NO_CHOICE
  const before = recentForHost().find((game) => game.id === id)
  const name = id === gameIdFromUrl() ? gameNameFromUrl() : ''
  return choose(before ?? { id, name, locked: false }, NO_CHOICE)
}
