// Seats whose players the GM sent away. What somebody made stays with the table, in its file and its backups,
// until they come back; meanwhile it counts nowhere, and nobody is sent it.
import { isBlank, isMadeAlike } from '../../engine/index.ts'
import { keyed } from '../../engine/records.ts'
import type { Character } from '../../engine/types.ts'
import { TABLES_DIR } from '../../ground/files/folders.ts'
import type { AsideSeat, SeatToken } from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import { dropImage } from '../map/images.ts'
import { holdsMore } from '../sheet/leftovers.ts'
import { MAX_OPEN_SEATS, mapsOf, type Room, type Seat } from '../tables/room.ts'

type AsideCore = Pick<Core, 'encounters' | 'packFor' | 'pushRoom' | 'saveTable'>

/** A seat that comes back is a player's, whatever it was before. */
const A_PLAYERS = { isGM: false, coGM: false, socketId: null }

/** Keeps what was made on a seat that left the table, but for what its player has on `another` one too. */
export function setAside(core: AsideCore, room: Room, seat: Seat, another?: Seat): void {
  const characters = keyed<Character>()
  for (const [systemId, made] of Object.entries(seat.characters)) {
    const pack = core.packFor(systemId)
    const theirOther = another?.characters[systemId]
    // Of a game that is gone, or lacks a part of it, nobody can say whether anything was made.
    const isKnown =
      pack &&
      !holdsMore(pack, seat) &&
      (isBlank(pack, made) || (theirOther && isMadeAlike(pack, made, theirOther)))
    if (!isKnown) characters[systemId] = made
  }
  const portrait = isBanned(room, seat) ? null : seat.portrait
  const hasToken = mapsOf(room).some(({ tokens }) =>
    tokens.some(({ seatId }) => seatId === seat.id),
  )
  if (hasToken || portrait || Object.keys(characters).length > 0) {
    room.setAside.set(seat.token, { ...seat, ...A_PLAYERS, characters, portrait })
  }
  dropImage(core, TABLES_DIR, room, seat.portrait?.file)
  giveWay(core, room)
}

/** The seats among which a GM picks one to give away. */
export function listAside(room: Room): AsideSeat[] {
  return Array.from(room.setAside.values(), ({ id, name, characters }) => {
    return { id, name, character: characters[room.systemId ?? '']?.name ?? null }
  })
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
  const tooMany = Math.max(0, room.seats.size + waiting.length - MAX_OPEN_SEATS)
  for (const seat of inTurn.slice(0, tooMany)) {
    room.setAside.delete(seat.token)
    dropImage(core, TABLES_DIR, room, seat.portrait?.file)
  }
}

const isBanned = (room: Room, { token }: Seat) => room.banned.get(token)?.until === null
