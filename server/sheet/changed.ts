// How a changed character is kept and told. A stored character is replaced, never altered, so that its sheet is
// worked out once.
import { sanitizeCharacter } from '../../engine/index.ts'
import type { Character, Pack } from '../../engine/types.ts'
import { type Refusal, refuse, type SeatSheet } from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import type { Room, Seat } from '../tables/room.ts'

export type SheetCore = Pick<
  Core,
  | 'io'
  | 'broadcast'
  | 'encounters'
  | 'guideSaw'
  | 'notifyParty'
  | 'packFor'
  | 'playFx'
  | 'publicSheet'
  | 'pushPlayers'
  | 'pushRoom'
  | 'resolveCharacter'
  | 'rulesFor'
  | 'saveTable'
  | 'situationsFor'
>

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

export function sheetFor(core: SheetCore, pack: Pack, character: Character): SeatSheet {
  return core.publicSheet(core.resolveCharacter(pack, character), pack)
}

/** Cleans and keeps a character that a rule changed, and tells everybody who sees it. */
export function store(
  core: SheetCore,
  { room, owner }: Pick<Deed, 'room' | 'owner'>,
  pack: Pack,
  changed: Character,
): void {
  const character = sanitizeCharacter(pack, changed)
  owner.characters[pack.id] = character
  core.saveTable(room)
  tellOwner(core, owner, pack, character)
  core.notifyParty(room, owner, null)
  core.pushPlayers(room)
  // Hit points show on the map and in the fight.
  if (room.tokens.some(({ seatId }) => seatId === owner.id)) core.pushRoom(room)
  if (inFight(room, owner)) core.encounters.push(room)
}

export function tellOwner(core: SheetCore, owner: Seat, pack: Pack, character: Character): void {
  if (!owner.socketId) return
  const sheet = sheetFor(core, pack, character)
  core.io.to(owner.socketId).emit('character:changed', { character, sheet })
}

export function inFight(room: Room, seat: Seat): boolean {
  return (room.encounter?.combatants ?? []).some(
    (each) => each.kind === 'pc' && each.seatId === seat.id,
  )
}

/** A copy with other values in one of its maps; the maps have no members but their own. */
export function withValues<T>(
  map: Record<string, T>,
  values: Record<string, T>,
): Record<string, T> {
  return Object.assign(Object.create(null), map, values)
}

/** A bonus as it stands in a sentence: " + 3", " - 1", or nothing. */
export function signed(bonus: number): string {
  return bonus === 0 ? '' : ` ${bonus < 0 ? '-' : '+'} ${Math.abs(bonus)}`
}

export const speaker = ({ by }: Pick<Deed, 'by'>) => ({
  from: by.name,
  fromId: by.id,
  color: by.color,
})
