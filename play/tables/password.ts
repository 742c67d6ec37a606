import { timingSafeEqual } from 'node:crypto'
import { steadyNow } from '../../ground/clock.ts'
import { slowHash } from '../../ground/secrets/hash.ts'
import { MAX_PASSWORD } from '../../protocol/index.ts'
import type { Room } from './room.ts'

export const MAX_WRONG_GUESSES = 5
const GUESS_WINDOW_MS = 60_000
const LOCK_MS = 60_000
const COST = { N: 16_384, r: 8, p: 1, length: 32 }

/**
 * A password as a table keeps it, and as it is compared with one. Hashing takes a while, so what was checked before
 * is checked again after it. `from` is the address key of whoever sent it.
 */
export async function hashPassword(
  password: string,
  salt: Buffer,
  from: string,
): Promise<NonNullable<Room['password']>> {
  return { salt, hash: await slowHash(password.slice(0, MAX_PASSWORD), salt, COST, from) }
}

/** The attempt must have been hashed with the table's own salt. */
export function passwordMatches({ password }: Room, attempt: Room['password']): boolean {
  if (!password) return true
  return attempt !== null && timingSafeEqual(attempt.hash, password.hash)
}

export const isLocked = (room: Room) => steadyNow() < room.lockedUntil

/** Five wrong guesses within a minute close the table to newcomers for a minute. */
export function noteWrongGuess(room: Room): void {
  const at = steadyNow()
  room.wrongGuesses = [...room.wrongGuesses.filter((guess) => at - guess < GUESS_WINDOW_MS), at]
  if (room.wrongGuesses.length < MAX_WRONG_GUESSES) return
  room.lockedUntil = at + LOCK_MS
  room.wrongGuesses = []
}
