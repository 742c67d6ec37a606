import { likeTo } from '../../ground/language/same-name.ts'
import type { SeatToken } from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import { blockedReason } from '../moderation/lists.ts'
import type { Room } from '../tables/room.ts'
import { keptUnder, nobodysKey } from '../tables/seat-keys.ts'

/**
 * Lets a token open the host's seat for somebody who owns this computer, or the host's account, and comes under the
 * host's name. A host who is there keeps it. Under any other name they come to play, at a game that a friend may lead
 * here.
 */
export function giveHostSeat(
  core: Pick<Core, 'hostOf'>,
  room: Room,
  name: string,
  code: SeatToken,
): void {
  const host = core.hostOf(room)
  const token = keptUnder(room, code)
  const before = room.seats.get(token)
  if (!host || host === before || host.socketId || !likeTo(host.name)(name)) return
  if (blockedReason(room, token)) return
  const seats = [...room.seats.values()]
  // They had sat down as somebody new. A GM can still give that seat away.
  if (before) before.token = nobodysKey()
  host.token = token
  // In the same order, by which older tables know their host.
  room.seats.clear()
  for (const seat of seats) room.seats.set(seat.token, seat)
}
