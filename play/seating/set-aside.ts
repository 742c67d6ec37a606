// Seats whose players the GM sent away. What somebody made stays with the table, in its file and its backups,
// until they come back; meanwhile it counts nowhere, and nobody is sent it.
import { blankCharacter, sanitizeCharacter } from '../../engine/index.ts'
import { keyed } from '../../engine/records.ts'
import type { Character, Pack } from '../../engine/types.ts'
import { TABLES_DIR } from '../../ground/files/folders.ts'
import type { SeatToken } from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import { dropImage } from '../map/images.ts'
import { MAX_OPEN_SEATS, mapsOf, type Room, type Seat } from '../tables/room.ts'

type AsideCore = Pick<Core, 'encounters' | 'packFor' | 'pushRoom' | 'saveTable'>

/** Keeps what was made on a seat that left the table. */
export function setAside(core: AsideCore, room: Room, seat: Seat): void {
  const characters = keyed<Character>()
  for (const [systemId, made] of Object.entries(seat.characters)) {
    if (!isBlank(core.packFor(systemId), made)) characters[systemId] = made
  }
  const portrait = isBanned(room, seat) ? null : seat.portrait
  const hasToken = mapsOf(room).some(({ tokens }) =>
    tokens.some(({ seatId }) => seatId === seat.id),
  )
  if (hasToken || portrait || Object.keys(characters).length > 0) {
    room.setAside.set(seat.token, { ...seat, characters, portrait, socketId: null })
  }
  dropImage(core, TABLES_DIR, room, seat.portrait?.file)
  giveWay(core, room)
}

/** The seat that waits for whoever holds this token. It is the caller's to put back. */
export function takeBack(core: AsideCore, room: Room, token: SeatToken): Seat | null {
  const seat = room.setAside.get(token)
  if (!seat) return null
  room.setAside.delete(token)
  // Their token has eyes and a face again, and their fighter a sheet.
  core.pushRoom(room)
  core.encounters.push(room)
  return seat
}

/** A table keeps no more seats than an open one has. Of those set aside the banned go first, then the oldest. */
export function giveWay(core: AsideCore, room: Room): void {
  const waiting = [...room.setAside.values()]
  const isOut = (seat: Seat) => isBanned(room, seat)
  const inTurn = [...waiting.filter(isOut), ...waiting.filter((seat) => !isOut(seat))]
  for (const seat of inTurn.slice(
    0,
    Math.max(0, room.seats.size + waiting.length - MAX_OPEN_SEATS),
  )) {
    room.setAside.delete(seat.token)
    dropImage(core, TABLES_DIR, room, seat.portrait?.file)
  }
}

const isBanned = (room: Room, { token }: Seat) => room.banned.get(token)?.until === null

/** Whether nobody has made anything of a character yet. Of a game that is gone nobody can say. */
function isBlank(pack: Pack | null, character: Character): boolean {
  if (!pack) return false
  const madeOf = (somebody: Character) => {
    const { name, fields, attributes, skills, lists } = sanitizeCharacter(pack, somebody)
    return JSON.stringify([name, fields, attributes, skills, lists])
  }
  return madeOf(character) === madeOf(blankCharacter(pack))
}
