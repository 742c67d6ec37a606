// Who may go on typing game codes. Visitors are told apart by the key of their address.
import { steadyNow } from '../../ground/clock.ts'
import type { Milliseconds } from '../../protocol/basics.ts'
import { validCode } from '../../protocol/relay/code.ts'

const WRONG_LIMIT = 12
const WRONG_WINDOW: Milliseconds = 10 * 60_000
/**
 * After a start nobody knows which codes there were before. Their players all come back with them, try again, and may
 * live in one house, so for a while so many of them count as one wrong code.
 */
const COUNT_AS_ONE = 20
const START: Milliseconds = 30 * 60_000
/** Codes that are remembered after their game closed. */
const MANY_CODES = 100_000

export function makeWrongCodes() {
  /** Whoever began last stands last. */
  const visitors = new Map<string, { count: number; since: Milliseconds }>()
  const given = new Set<string>()
  const started = steadyNow()

  const isOver = ({ since }: { since: Milliseconds }) => steadyNow() - since > WRONG_WINDOW

  return {
    /** The window runs from the first wrong code, and no later one makes it longer. */
    tooMany(key: string): boolean {
      const visitor = visitors.get(key)
      return (
        visitor !== undefined && visitor.count >= WRONG_LIMIT * COUNT_AS_ONE && !isOver(visitor)
      )
    },

    /** Whoever waits for a game that had this code isn't guessing. */
    remember(code: string): void {
      given.add(code)
      const [oldest] = given
      if (given.size > MANY_CODES && oldest) given.delete(oldest)
    },

    note(key: string, code: string): void {
      if (given.has(code)) return
      const isFromBefore = validCode(code) && steadyNow() - started < START
      const count = isFromBefore ? 1 : COUNT_AS_ONE
      const visitor = visitors.get(key)
      if (visitor && !isOver(visitor)) {
        visitor.count += count
        return
      }
      visitors.delete(key)
      visitors.set(key, { count, since: steadyNow() })
      for (const [other, entry] of visitors) {
        if (!isOver(entry)) return
        visitors.delete(other)
      }
    },
  }
}
