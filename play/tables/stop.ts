import { type Answer, refuse, type TableId } from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import type { Seat } from './room.ts'

type Stopper = Pick<Core, 'io' | 'rooms' | 'broadcast' | 'flushAll' | 'presence'>

/** Ends a live table for everybody at it. Nothing is deleted: the next look-up loads it again. */
export function stopTable(
  core: Stopper,
  id: TableId,
  { by = 'an admin', reason = '' }: { by?: string; reason?: string },
): Answer<{ disconnected: number }> {
  const room = core.rooms.get(id)
  if (!room) return refuse('That game isn’t running.')
  const why = reason.trim().slice(0, 200)
  const sentence = `This session was ended by Quorvell staff${tail(why)} Nothing was lost — the game is saved and the GM can host it again.`
  core.broadcast(room, { type: 'system', text: sentence })
  core.flushAll()
  let disconnected = 0
  for (const seat of room.seats.values()) {
    core.presence.forget(seat)
    if (sendAway(core, room.id, seat, { reason: sentence, kind: 'ended' })) disconnected++
  }
  core.rooms.delete(id)
  console.log(`  Stopped table ${id} (${disconnected} connected) at ${by}'s request.`)
  return { ok: true, disconnected }
}

function tail(why: string): string {
  if (!why) return '.'
  return /[.!?]$/.test(why) ? `: ${why}` : `: ${why}.`
}

/**
 * Closes the connection that sits in a seat, if there is one. The seat forgets it first, so that the closing
 * finds nobody who could be missed.
 */
export function sendAway(
  core: Pick<Core, 'io'>,
  tableId: TableId,
  seat: Seat,
  kicked: { reason?: string; kind?: 'ended' },
): boolean {
  const socket = seat.socketId === null ? undefined : core.io.sockets.sockets.get(seat.socketId)
  seat.socketId = null
  if (!socket) return false
  socket.emit('kicked', kicked)
  socket.leave(tableId)
  socket.disconnect(true)
  return true
}
