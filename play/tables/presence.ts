// Who is really at a table. A dropped connection isn't a person leaving, so the table is told of a departure
// only after a while.
import type { Core, PresenceKeeper } from '../core.ts'
import type { Room, Seat } from './room.ts'

export const GRACE_MS = Number(process.env.QUORVELL_GRACE_MS) || 150_000

export function makePresence({
  broadcast,
  pushPlayers,
  graceMs = GRACE_MS,
  onAway = () => {},
}: Pick<Core, 'broadcast' | 'pushPlayers'> & {
  graceMs?: number
  onAway?: (room: Room, seat: Seat) => void
}): PresenceKeeper {
  // By the seat itself: one person's token may hold seats at several tables.
  const countdowns = new Map<Seat, NodeJS.Timeout>()

  function cancel(seat: Seat): boolean {
    clearTimeout(countdowns.get(seat))
    return countdowns.delete(seat)
  }

  function graceEnded(room: Room, seat: Seat): void {
    countdowns.delete(seat)
    if (seat.socketId || room.seats.get(seat.token) !== seat) return
    broadcast(room, { type: 'system', text: `${seat.name} lost connection.` })
    pushPlayers(room)
    onAway(room, seat)
  }

  return {
    graceMs,
    stateOf(seat) {
      if (seat.socketId) return 'online'
      return countdowns.has(seat) ? 'reconnecting' : 'away'
    },
    arrived: (seat) => cancel(seat),
    dropped(room, seat, connectionId) {
      if (seat.socketId !== connectionId) return
      seat.socketId = null
      cancel(seat)
      countdowns.set(
        seat,
        setTimeout(() => graceEnded(room, seat), graceMs),
      )
      pushPlayers(room)
    },
    forget: (seat) => void cancel(seat),
    stopAll() {
      for (const timer of countdowns.values()) clearTimeout(timer)
      countdowns.clear()
    },
  }
}

/** They left by choice: away at once, and nothing is said about it. */
export function markOffline(
  core: Pick<Core, 'presence' | 'pushPlayers'>,
  room: Room,
  seat: Seat,
  connectionId: string,
): void {
  if (seat.socketId !== connectionId) return
  seat.socketId = null
  core.presence.forget(seat)
  core.pushPlayers(room)
}
