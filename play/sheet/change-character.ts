// The one way to change somebody's character. Whoever calls it says what became of it; here it is cleaned, kept,
// and shown to everybody who sees something of it.
import { frozen } from '../../engine/character/frozen.ts'
import { keyed } from '../../engine/records.ts'
import { NEW_CHARACTER_NAME } from '../../engine/terms.ts'
import type { Character, Pack } from '../../engine/types.ts'
import type { SeatSheet } from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import { tokenLabel } from '../tables/combatants.ts'
import { mapsOf, type Room, type Seat } from '../tables/room.ts'
import { characterName, heldBy } from '../tables/seats.ts'
import { fitted, tellOutdated } from './leftovers.ts'

export type CharacterCore = Pick<
  Core,
  | 'io'
  | 'broadcast'
  | 'encounters'
  | 'hurtOf'
  | 'notifyParty'
  | 'packFor'
  | 'publicSheet'
  | 'pushPlayers'
  | 'pushRoom'
  | 'resolveCharacter'
  | 'saveTable'
  | 'tellOwner'
>

/**
 * Replaces a seat's character for the table's game, and answers it as it was kept. Where somebody typed the
 * change, `by` is their seat: their page learns of it from its answer. Nothing of the one before comes back to one
 * that `startsAnew`.
 */
export function changeCharacter(
  core: CharacterCore,
  room: Room,
  seat: Seat,
  changed: Character,
  by: Seat | null = null,
  startsAnew = false,
): Character {
  changeCharacters(core, room, new Map([[seat, changed]]), by, startsAnew)
  return seat.characters[changed.systemId] ?? changed
}

/** The same for several seats at once: what everybody sees is sent once for them all. */
export function changeCharacters(
  core: CharacterCore,
  room: Room,
  changes: ReadonlyMap<Seat, Character>,
  by: Seat | null = null,
  startsAnew = false,
): void {
  const pack = core.packFor(room.systemId)
  if (!pack || changes.size === 0) return
  let renamed = false
  let looksDifferent = false
  // What didn't change stays as it was kept, even while the game system lacks a part of it.
  const fits = [...changes].flatMap(([seat, changed]) =>
    changed === seat.characters[pack.id]
      ? []
      : { seat, ...fitted(pack, startsAnew ? NOTHING_MADE : seat, changed) },
  )
  if (fits.some(({ whole }) => whole)) tellOutdated(core, room, pack)
  for (const { seat, character, whole } of fits) {
    const before = seat.characters[pack.id]
    const looked = looksOnMap(core, room, pack, seat)
    seat.characters[pack.id] = frozen(character)
    if (whole) seat.asMade[pack.id] = frozen(whole)
    else Reflect.deleteProperty(seat.asMade, pack.id)
    renameTokens(room, seat, before, character)
    renamed ||= characterName(pack, character) !== characterName(pack, before)
    looksDifferent ||= looksOnMap(core, room, pack, seat) !== looked
  }
  core.saveTable(room)

  for (const seat of changes.keys()) {
    if (seat !== by) core.tellOwner(room, seat)
    core.notifyParty(room, seat, by)
  }
  if (renamed) core.pushPlayers(room)
  if (looksDifferent) core.pushRoom(room)
  const fights = [...changes.keys()].some(({ id }) =>
    room.encounter?.combatants.some((who) => who.kind === 'pc' && who.seatId === id),
  )
  if (fights) core.encounters.push(room)
}

/**
 * What waited for the rules of the table takes its place again, where they have one for it by now. What was added to
 * them since starts as for a new character.
 */
export function giveBack(core: CharacterCore & Pick<Core, 'rooms'>, room: Room, seat: Seat): void {
  const held = heldBy(core, room, seat)
  // A table that was deleted meanwhile would be saved again.
  if (!held || core.rooms.get(room.id) !== room) return
  const { pack, character } = held
  const waits = seat.asMade[pack.id] !== undefined
  if (lacksSome(pack, character) || (waits && fitted(pack, seat, character).regained)) {
    changeCharacter(core, room, seat, { ...character })
  }
}

function lacksSome(pack: Pack, character: Character): boolean {
  const parts = ['fields', 'attributes', 'resources'] as const
  return parts.some((part) => pack[part].some(({ key }) => !Object.hasOwn(character[part], key)))
}

const NOTHING_MADE = { characters: {}, asMade: {} }

const tokensOf = (room: Room, seat: Seat) =>
  mapsOf(room).flatMap(({ tokens }) => tokens.filter(({ seatId }) => seatId === seat.id))

/** A hero's tokens go by the hero's name, on every map. Other tokens of theirs, such as an owl, keep their own. */
function renameTokens(room: Room, seat: Seat, before: Character | undefined, now: Character): void {
  const called = (hero: Character | undefined) =>
    tokenLabel(!hero || hero.name === NEW_CHARACTER_NAME ? seat.name : hero.name)
  for (const token of tokensOf(room, seat)) {
    if (token.label === called(before)) token.label = called(now)
  }
}

/** Of a character: its name, how hurt it is, and what it is made of, since its species may see in the dark. */
function looksOnMap(core: CharacterCore, room: Room, pack: Pack, seat: Seat): string {
  const names = tokensOf(room, seat).map(({ label }) => label)
  if (names.length === 0) return ''
  const fields = seat.characters[pack.id]?.fields
  const choices = pack.fields.filter(({ type }) => type === 'choice')
  const made = choices.map(({ key }) => fields?.[key])
  return JSON.stringify([names, core.hurtOf(room, seat.id), made])
}

/** Sends somebody their own character, which others changed. */
export function tellOwner(
  core: Pick<Core, 'io' | 'packFor' | 'publicSheet' | 'resolveCharacter'>,
  room: Room,
  seat: Seat,
): void {
  const held = heldBy(core, room, seat)
  if (!seat.socketId || !held) return
  const { pack, character } = held
  const sheet = sheetFor(core, pack, character)
  core.io.to(seat.socketId).emit('character:changed', { character, sheet })
}

export function sheetFor(
  core: Pick<Core, 'publicSheet' | 'resolveCharacter'>,
  pack: Pack,
  character: Character,
): SeatSheet {
  return core.publicSheet(core.resolveCharacter(pack, character), pack)
}

/** A copy with other values in one of its maps; the maps have no members but their own. */
export function withValues<T>(
  map: Record<string, T>,
  values: Record<string, NoInfer<T>>,
): Record<string, T> {
  return Object.assign(keyed<T>(), map, values)
}
