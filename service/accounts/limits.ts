import { AttemptLimiter } from '../../ground/limits/attempt-limiter.ts'

const HOUR = 60 * 60_000

/** So many in an hour, and then none for the next one. */
const hourly = (max: number) =>
  new AttemptLimiter({ max, windowMs: HOUR, lockMs: HOUR, maxLockMs: HOUR })

export type Limits = ReturnType<typeof makeLimits>

/** All in memory. The first two count what failed, the others whatever reaches them. */
export function makeLimits() {
  return {
    /** Whatever costs the password, by account or by typed login. */
    perAccount: new AttemptLimiter(),
    /** Sign-ins by where they come from. */
    perAddress: new AttemptLimiter({ max: 30 }),
    signups: hourly(5),
    resends: hourly(3),
    resets: hourly(5),
    codeSends: hourly(5),
    /** Mailed sign-in links, by where they are asked for and by account. */
    linksByAddress: hourly(5),
    linksByAccount: hourly(3),
    addressChanges: hourly(5),
  }
}
