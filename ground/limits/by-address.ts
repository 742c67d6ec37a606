// How much strangers may ask of a host's computer. They are told apart by the address they come from, and this
// computer itself is never counted.
import type { IncomingMessage } from 'node:http'
import type { RequestHandler } from 'express'
import { addressKey } from '../http/addresses.ts'
import { isLocal } from '../http/local-request.ts'
import { AttemptLimiter } from './attempt-limiter.ts'
import type { KeyLimiter } from './rate-limiter.ts'

const HOUR = 3_600_000

export function byAddress(allowed: KeyLimiter): (request: IncomingMessage) => boolean {
  return (request) => isLocal(request) || allowed(addressKey(request))
}

/** So many within an hour; then none for the next one. */
export function perHour(max: number): KeyLimiter {
  const limiter = new AttemptLimiter({ max, windowMs: HOUR, lockMs: HOUR, maxLockMs: HOUR })
  return (key) => {
    if (limiter.wait(key) > 0) return false
    limiter.fail(key)
    return true
  }
}

/** For a route, ahead of whatever reads the body. Refused requests count no further. */
export function hourly(max: number, refusal: string): RequestHandler {
  const allowed = byAddress(perHour(max))
  return (request, response, next) => {
    if (allowed(request)) next()
    else response.status(429).json({ error: refusal })
  }
}
