// Somebody does something with a character: whose it is, who did it, and what they have to go on.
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

/** A bonus as it stands in a sentence: " + 3", " - 1", or nothing. */
export function signed(bonus: number): string {
  return bonus === 0 ? '' : ` ${bonus < 0 ? '-' : '+'} ${Math.abs(bonus)}`
}
