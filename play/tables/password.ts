import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'
import { MAX_PASSWORD } from '../../protocol/index.ts'
import type { Room } from './room.ts'

export const MAX_WRONG_GUESSES = 5
const GUESS_WINDOW_MS = 60_000
const LOCK_MS = 60_000

/** Kept synchronous: between a check and the change it allows, no other event may run. */
function hashOf(password: string, salt: Buffer): Buffer {
  return scryptSync(password.slice(0, MAX_PASSWORD), salt, 32, { N: 16_384, r: 8, p: 1 })
}

/** Sets the table's password; anything but text that says something takes it away. */
export function setPassword(room: Room, password: unknown): void {
  if (typeof password !== 'string' || password === '') {
    room.password = null
    return
  }
  const salt = randomBytes(16)
  room.password = { salt, hash: hashOf(password, salt) }
}

export function passwordMatches(room: Room, attempt: unknown): boolean {
  if (!room.password) return true
  if (typeof attempt !== 'string' || attempt === '') return false
  return timingSafeEqual(hashOf(attempt, room.password.salt), room.password.hash)
}

/** By a clock that nobody can set, or a computer whose time is put right would keep newcomers out for hours. */
const now = () => performance.now()

export const isLocked = (room: Room) => now() < room.lockedUntil

/** Five wrong guesses within a minute close the table to newcomers for a minute. */
export function noteWrongGuess(room: Room): void {
  const at = now()
  room.wrongGuesses = [...room.wrongGuesses.filter((guess) => at - guess < GUESS_WINDOW_MS), at]
  if (room.wrongGuesses.length < MAX_WRONG_GUESSES) return
  room.lockedUntil = at + LOCK_MS
  room.wrongGuesses = []
}
