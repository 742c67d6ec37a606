/** Answers whether one more is allowed now. */
export type Limiter = () => boolean

/** A bucket that starts full and refills while it isn't asked. No timer runs. */
export function makeRateLimiter(burst = 20, perSecond = 2): Limiter {
  let tokens = burst
  let last = Date.now()
  return () => {
    const now = Date.now()
    // The computer's clock may be set back meanwhile.
    const seconds = Math.max(0, now - last) / 1000
    tokens = Math.min(burst, tokens + seconds * perSecond)
    last = now
    if (tokens < 1) return false
    tokens -= 1
    return true
  }
}
