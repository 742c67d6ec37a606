// Congestion control: how many pieces of its files a host is asked for at once. Too few leave a part of its way up
// unused; and behind the others waits whatever else its table has to say.
import type { Milliseconds } from '../../protocol/basics.ts'

export interface Pace {
  atOnce: number
  /** The least time that a piece needs for there and back, with nothing before it. */
  quickest: Milliseconds
}

/** How long a piece may wait behind others. */
const MOST_WAIT: Milliseconds = 100
const MOST_AT_ONCE = 100

export const startPace = (): Pace => ({ atOnce: 1, quickest: Number.POSITIVE_INFINITY })

/** Takes in how long a piece took that was asked for as the last of so many. */
export function learn(pace: Pace, took: Milliseconds, ofSoMany: number): void {
  // Alone, it waited for none: if it takes longer than it once did, the way may have become longer.
  const known = ofSoMany === 1 ? pace.quickest * 1.1 : pace.quickest
  pace.quickest = Math.min(Math.max(took, 1), known)
  const right = ofSoMany * Math.min(2, (pace.quickest + MOST_WAIT) / took)
  pace.atOnce = Math.min(MOST_AT_ONCE, Math.max(1, (pace.atOnce + right) / 2))
}
