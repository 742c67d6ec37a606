// How a changed character is kept and told. A stored character is replaced, never altered, so that its sheet is
// worked out once.
import { sanitizeCharacter } from '../../engine/index.ts'
import { keyed } from '../../engine/records.ts'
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
  | 'hurtOf'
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

type SheetReader = Pick<Core, 'publicSheet' | 'resolveCharacter'>

export function sheetFor(core: SheetReader, pack: Pack, character: Character): SeatSheet {
  return core.publicSheet(core.resolveCharacter(pack, character), pack)
}

export function tellOwner(
  core: SheetReader & Pick<Core, 'io'>,
  owner: Seat,
  pack: Pack,
  character: Character,
): void {
  if (!owner.socketId) return
  const sheet = sheetFor(core, pack, character)
  core.io.to(owner.socketId).emit('character:changed', { character, sheet })
}

/** Keeps a character and saves the table; true when the map shows its token differently now. */
export function keep(
  core: Pick<SheetCore, 'hurtOf' | 'saveTable'>,
  { room, owner }: Pick<Deed, 'room' | 'owner'>,
  pack: Pack,
  character: Character,
): boolean {
  // How hurt it is, and what it is made of: its species may see in the dark.
  const looks = () => {
    const fields = owner.characters[pack.id]?.fields
    const chosen = pack.fields.filter(({ type }) => type === 'choice')
    return JSON.stringify([core.hurtOf(room, owner.id), chosen.map(({ key }) => fields?.[key])])
  }
  const before = looks()
  owner.characters[pack.id] = character
  core.saveTable(room)
  return room.tokens.some(({ seatId }) => seatId === owner.id) && looks() !== before
}

/** Cleans and keeps a character that a rule changed, and tells its owner and the GMs. */
export function keepChanged(
  core: SheetCore,
  deed: Pick<Deed, 'room' | 'owner'>,
  pack: Pack,
  changed: Character,
): boolean {
  const character = sanitizeCharacter(pack, changed)
  const looksDifferent = keep(core, deed, pack, character)
  tellOwner(core, deed.owner, pack, character)
  core.notifyParty(deed.room, deed.owner, null)
  return looksDifferent
}

/** The same, and tells everybody else who sees something of it. */
export function store(
  core: SheetCore,
  deed: Pick<Deed, 'room' | 'owner'>,
  pack: Pack,
  changed: Character,
): void {
  const looksDifferent = keepChanged(core, deed, pack, changed)
  core.pushPlayers(deed.room)
  if (looksDifferent) core.pushRoom(deed.room)
  if (inFight(deed.room, deed.owner)) core.encounters.push(deed.room)
}

export function inFight(room: Room, seat: Seat): boolean {
  return (room.encounter?.combatants ?? []).some(
    (each) => each.kind === 'pc' && each.seatId === seat.id,
  )
}

/** A copy with other values in one of its maps; the maps have no members but their own. */
export function withValues<T>(
  map: Record<string, T>,
  values: Record<string, NoInfer<T>>,
): Record<string, T> {
  return Object.assign(keyed<T>(), map, values)
}

/** A bonus as it stands in a sentence: " + 3", " - 1", or nothing. */
export function signed(bonus: number): string {
  return bonus === 0 ? '' : ` ${bonus < 0 ? '-' : '+'} ${Math.abs(bonus)}`
}
