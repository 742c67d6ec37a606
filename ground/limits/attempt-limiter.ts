import type { Milliseconds } from '../../protocol/index.ts'
import { steadyNow } from '../clock.ts'

const MINUTE: Milliseconds = 60_000
/** Past this many keys, quiet ones are dropped, so that a flood can't fill the memory. */
const MANY_KEYS = 10_000

interface Entry {
  /** When each counted attempt was made, oldest first. */
  failures: Milliseconds[]
  lockedUntil: Milliseconds
  locks: number
}

/** Slows guessing down, with a backoff: a key's locks double in length and always end by themselves. */
export class AttemptLimiter {
  private readonly entries = new Map<string, Entry>()
  private readonly max: number
  private readonly windowMs: Milliseconds
  private readonly lockMs: Milliseconds
  private readonly maxLockMs: Milliseconds
  private swept: Milliseconds = 0

  constructor({
    max = 5,
    windowMs = 15 * MINUTE,
    lockMs = MINUTE,
    maxLockMs = 15 * MINUTE,
  }: {
    max?: number
    windowMs?: Milliseconds
    lockMs?: Milliseconds
    maxLockMs?: Milliseconds
  } = {}) {
    this.max = max
    this.windowMs = windowMs
    this.lockMs = lockMs
    this.maxLockMs = maxLockMs
  }

  /** How long the key must still wait; 0 is go ahead. */
  wait(key: string): Milliseconds {
    return Math.max(0, (this.entries.get(key)?.lockedUntil ?? 0) - steadyNow())
  }

  fail(key: string): void {
    const now = steadyNow()
    // Not each time, or a flood that lasts would hold up everything else.
    if (this.entries.size > MANY_KEYS && now - this.swept > MINUTE) this.dropQuiet(now)
    const entry = this.entries.get(key) ?? { failures: [], lockedUntil: 0, locks: 0 }
    entry.failures = [...entry.failures.filter((at) => now - at < this.windowMs), now]
    if (entry.failures.length >= this.max) {
      entry.lockedUntil = now + Math.min(this.maxLockMs, this.lockMs * 2 ** entry.locks)
      entry.locks += 1
      entry.failures = []
    }
    this.entries.set(key, entry)
  }

  succeed(key: string): void {
    this.entries.delete(key)
  }

  private dropQuiet(now: Milliseconds): void {
    this.swept = now
    for (const [key, { failures, lockedUntil }] of this.entries) {
      const quiet = failures.every((at) => now - at >= this.windowMs)
      if (lockedUntil < now && quiet) this.entries.delete(key)
    }
  }
}
