import type { RoomView } from '../../protocol/index.ts'
import { keepsUp } from '../connection/backlog.ts'
import type { Core } from '../core.ts'
import type { Room } from '../tables/room.ts'
import { roomViews, type ViewCore } from './room-view.ts'

/** Sends every seat its own view of the table. Seats with the same view share one written packet. */
export function pushRoom(core: Pick<Core, 'io' | 'pushRoom'> & ViewCore, room: Room): void {
  const viewFor = roomViews(core, room)
  const again = () => core.pushRoom(room)
  const readers = new Map<RoomView, string[]>()
  for (const seat of room.seats.values()) {
    if (!seat.socketId || !keepsUp(core.io, seat.socketId, 'room', again)) continue
    const view = viewFor(seat)
    const sockets = readers.get(view)
    if (sockets) sockets.push(seat.socketId)
    else readers.set(view, [seat.socketId])
  }
  for (const [view, sockets] of readers) core.io.to(sockets).emit('room', view)
}
