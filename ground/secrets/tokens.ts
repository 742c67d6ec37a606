// Secrets that are handed out, by mail or in a cookie. The service keeps only what they hash to, so that nobody
// who reads its files can use one.
import { createHash, randomBytes } from 'node:crypto'

const TOKEN_BYTES = 32

/** Unpadded base64url; 43 characters unless told otherwise. */
export function newToken(bytes = TOKEN_BYTES): string {
  return randomBytes(bytes).toString('base64url')
}

/** SHA-256 in lower-case hexadecimal. */
export function tokenHash(token: string): string {
  return createHash('sha256').update(token).digest('hex')
}
