import type { Room, Seat } from './room.ts'

/** Puts something off until all that has arrived by now is done. */
export type Later = (act: () => void) => void

/**
 * Debounces a push, which is sent once for all that was changed meanwhile: a page that sends a thousand changes at once
 * costs everybody one view of them.
 */
export function onceATick<T>(
  push: (about: T) => void,
  later: (act: () => void, about: T) => void,
): (about: T) => void {
  const waiting = new Set<T>()
  return (about) => {
    if (waiting.has(about)) return
    waiting.add(about)
    later(() => {
      waiting.delete(about)
      try {
        push(about)
      } catch (fault) {
        // Nobody is left above who could catch it, and the other tables go on.
        console.error('  A push failed:', fault)
      }
    }, about)
  }
}

/** A usual party learns of a change in one tick. */
const SEATS_A_TICK = 8

/**
 * Makes a push about single people of a table. A sheet takes a while to work out and to write, so those of a crowd go
 * out a few a tick, and everybody else is heard in between.
 */
export function fewATick(
  push: (room: Room, seat: Seat) => void,
  gathered: (push: (room: Room) => void) => (room: Room) => void,
  atOnce = SEATS_A_TICK,
): (room: Room, seat: Seat) => void {
  const waiting = new Map<Room, Set<Seat>>()
  const pushSome = gathered((room) => {
    const seats = waiting.get(room) ?? new Set()
    try {
      for (const seat of [...seats].slice(0, atOnce)) {
        seats.delete(seat)
        // Whoever was removed meanwhile is no news any more.
        if (room.seats.get(seat.token) === seat) push(room, seat)
      }
    } finally {
      if (seats.size > 0) pushSome(room)
      else waiting.delete(room)
    }
  })
  return (room, seat) => {
    const seats = waiting.get(room) ?? new Set()
    waiting.set(room, seats.add(seat))
    pushSome(room)
  }
}
