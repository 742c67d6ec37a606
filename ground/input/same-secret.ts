import { timingSafeEqual } from 'node:crypto'

/** Whether a secret was given right, in the same time whatever is wrong with it. */
export function sameSecret(given: unknown, secret: string): boolean {
  const tried = Buffer.from(typeof given === 'string' ? given : '')
  const right = Buffer.from(secret)
  return secret !== '' && tried.length === right.length && timingSafeEqual(tried, right)
}
