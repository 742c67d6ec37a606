/** Answers whether one more is allowed now. */
export type Limiter = () => boolean

/** A bucket that starts full and refills while it isn't asked. No timer runs. */
export function makeRateLimiter(burst = 20, perSecond = 2): Limiter {
  let tokens = burst
  let last = Date.now()
  return () => {
    const now = Date.now()
    tokens = Math.min(burst, tokens + ((now - last) / 1000) * perSecond)
    last = now
    if (tokens < 1) return false
    tokens -= 1
    return true
  }
}
