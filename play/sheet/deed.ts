// Somebody does something with a character: whose it is, who did it, and what they have to go on.
import type { Character, Pack } from '../../engine/types.ts'
import { type Refusal, refuse } from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import type { Room, Seat } from '../tables/room.ts'
import type { CharacterCore } from './change-character.ts'

export type SheetCore = CharacterCore &
  Pick<Core, 'broadcast' | 'guideSaw' | 'playFx' | 'rulesFor' | 'situationsFor'>

/** Whose character is changed, and by whom. They differ when the GM acts for a player. */
export interface Deed {
  room: Room
  /** Announced as the one who did it. */
  by: Seat
  owner: Seat
}

export interface Held {
  pack: Pack
  character: Character
}

export function heldBy(core: Pick<Core, 'packFor'>, room: Room, seat: Seat): Held | null {
  const pack = core.packFor(room.systemId)
  const character = pack && seat.characters[pack.id]
  return pack && character ? { pack, character } : null
}

export const NO_CHARACTER: Refusal = refuse('Make a character first.')

/** A bonus as it stands in a sentence: " + 3", " - 1", or nothing. */
export function signed(bonus: number): string {
  return bonus === 0 ? '' : ` ${bonus < 0 ? '-' : '+'} ${Math.abs(bonus)}`
}
