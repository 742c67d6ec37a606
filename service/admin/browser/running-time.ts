import type { Milliseconds } from '../../../protocol/basics.ts'

const MINUTE: Milliseconds = 60_000

/** "47 min", "2 h 14 min" */
export function runningTime(since: Milliseconds, now: Milliseconds = Date.now()): string {
  const minutes = Math.round((now - since) / MINUTE)
  return minutes < 60 ? `${minutes} min` : `${Math.floor(minutes / 60)} h ${minutes % 60} min`
}
