// What a GM is handed in place of a seat's token. A page has one token for all tables of a server, so a token in
// a backup or a list of bans would open that player's own tables. A key only tells this table who is meant.
import { createHmac, randomBytes } from 'node:crypto'
import type { SeatToken } from '../../protocol/index.ts'
import type { Room, Seat } from './room.ts'

/** No page's token holds a colon, so nobody sits down with a key. */
const MARK = 'key:'

/** The key of a token; a key stays as it is. */
export function keyOf({ keySalt }: Pick<Room, 'keySalt'>, token: SeatToken): string {
  if (token.startsWith(MARK)) return token
  return MARK + createHmac('sha256', keySalt).update(token).digest('base64url')
}

/** For a seat that no token opens; only a GM can give it to somebody. */
export function nobodysKey(): SeatToken {
  return MARK + randomBytes(18).toString('base64url')
}

/**
 * Under what this table keeps the holder of a token. Seats that a backup brought stand under their keys, and so
 * does what the GM decided about them since.
 */
export function keptUnder(room: Room, token: SeatToken): SeatToken {
  const key = keyOf(room, token)
  const lists = [room.seats, room.setAside, room.banned, room.muted]
  return lists.some((list) => list.has(key)) ? key : token
}

export function seatOf(room: Room, token: SeatToken): Seat | null {
  if (token.startsWith(MARK)) return null
  return room.seats.get(keptUnder(room, token)) ?? null
}
