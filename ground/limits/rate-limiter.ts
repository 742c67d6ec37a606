import type { Milliseconds } from '../../protocol/index.ts'
import { steadyNow } from '../clock.ts'

/** Answers whether one more is allowed now. */
export type Limiter = () => boolean

/** The same, asked for one key among many, such as an address key. */
export type KeyLimiter = (key: string) => boolean

const MANY_KEYS = 20_000
const MINUTE: Milliseconds = 60_000
const HOUR: Milliseconds = 60 * MINUTE

/** A token bucket, which starts full and refills while it isn't asked. No timer runs. */
export function makeRateLimiter(burst = 20, perSecond = 2): Limiter {
  let tokens = burst
  let last = steadyNow()
  return () => {
    const now = steadyNow()
    tokens = Math.min(burst, tokens + ((now - last) / 1000) * perSecond)
    last = now
    if (tokens < 1) return false
    tokens -= 1
    return true
  }
}

/** A bucket for each key. Past many of them, those that were quiet for an hour are dropped. */
export function makeKeyLimiter(burst: number, perSecond: number): KeyLimiter {
  const limits = new Map<string, { allowed: Limiter; last: Milliseconds }>()
  let swept = 0
  return (key) => {
    const now = steadyNow()
    const { allowed } = limits.get(key) ?? { allowed: makeRateLimiter(burst, perSecond) }
    limits.set(key, { allowed, last: now })
    if (limits.size > MANY_KEYS && now - swept > MINUTE) {
      swept = now
      for (const [other, { last }] of limits) if (now - last > HOUR) limits.delete(other)
    }
    return allowed()
  }
}
