// The time, where the computer's own may be wrong: anybody may set it, and after a start the network often puts it
// right by hours.
import type { Milliseconds } from '../protocol/index.ts'

/** The monotonic clock: since the process began, and nobody can set it. For whatever is measured and never stored. */
export const steadyNow = (): Milliseconds => performance.now()

/** How long a clock must have run without a jump until something ends for good by it. */
const SETTLED: Milliseconds = 3_600_000
/** Smaller steps than this put every clock right now and then. */
const JUMP: Milliseconds = 60_000

/**
 * For whoever ends something for good, such as a sign-in: a moment that has surely passed. That is now, or 1970
 * while the clock can't be believed yet.
 */
export function makePatientClock(): () => Milliseconds {
  let since = steadyNow()
  let offset = Date.now() - since
  return () => {
    const [now, steady] = [Date.now(), steadyNow()]
    if (Math.abs(now - steady - offset) > JUMP) since = steady
    offset = now - steady
    return steady - since < SETTLED ? 0 : now
  }
}
