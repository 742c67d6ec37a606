// How often one account may do something. Kept in memory, so a restart forgives.
import { steadyNow } from '../../ground/clock.ts'
import type { Milliseconds } from '../../protocol/index.ts'

/** So many within a stretch of time that moves along. */
export function limiter(max: number, within: Milliseconds) {
  /** Whoever was counted last stands last. */
  const counted = new Map<string, Milliseconds[]>()
  return {
    /** Counts one more, unless there were too many. */
    take(key: string): boolean {
      const now = steadyNow()
      const recent = (counted.get(key) ?? []).filter((at) => now - at < within)
      const free = recent.length < max
      counted.delete(key)
      counted.set(key, free ? [...recent, now] : recent)
      for (const [other, times] of counted) {
        if (times.some((at) => now - at < within)) break
        counted.delete(other)
      }
      return free
    },
    /** For what came to nothing. */
    giveBack(key: string): void {
      counted.get(key)?.pop()
    },
  }
}
