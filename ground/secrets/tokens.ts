// Secrets that are handed out, by mail or in a cookie. The service keeps only what they hash to, so that nobody
// who reads its files can use one.
import { createHash, randomBytes, timingSafeEqual } from 'node:crypto'

const TOKEN_BYTES = 32
/** No token of ours is longer, so nothing longer is worth hashing. */
const LONGEST = 100

/** Unpadded base64url; 43 characters unless told otherwise. */
export function newToken(bytes = TOKEN_BYTES): string {
  return randomBytes(bytes).toString('base64url')
}

/** SHA-256 in lower-case hexadecimal. */
export function tokenHash(token: string): string {
  return createHash('sha256').update(token).digest('hex')
}

/** Whether a stored hash is the hash of this token. */
export function sameHash(stored: unknown, token: unknown): boolean {
  if (typeof stored !== 'string' || typeof token !== 'string') return false
  if (!token || token.length > LONGEST) return false
  const [held, given] = [Buffer.from(stored), Buffer.from(tokenHash(token))]
  return held.length === given.length && timingSafeEqual(held, given)
}
