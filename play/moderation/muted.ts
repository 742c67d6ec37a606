import type { Room, Seat } from '../tables/room.ts'
import { muteState, whenPhrase } from './lists.ts'

/** A muted player plays on: only what they say goes nowhere. */
export function maySpeak(room: Room, seat: Seat): boolean {
  return muteState(room, seat.token) === null
}

/** What a muted player is told each time. */
export function mutedNotice(room: Room, seat: Seat): string {
  const until = muteState(room, seat.token)?.until
  if (!until) return 'You are muted at this table.'
  const when = whenPhrase(until)
  // "tomorrow" is no length of time.
  return when.startsWith('in ')
    ? `You are muted for another ${when.slice(3)}.`
    : `You are muted until ${when}.`
}
