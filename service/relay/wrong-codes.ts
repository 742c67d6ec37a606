// Who may go on typing game codes. Visitors are told apart by the key of their address.
import { steadyNow } from '../../ground/clock.ts'
import type { Milliseconds } from '../../protocol/basics.ts'
import { validCode } from '../../protocol/relay/code.ts'

const WRONG_LIMIT = 12
const WRONG_WINDOW: Milliseconds = 10 * 60_000
/** Codes that are remembered after their game closed. */
const MANY_CODES = 100_000

interface Visitor {
  wrong: Set<string>
  /** Of the first of them. */
  since: Milliseconds
}

export function makeWrongCodes() {
  /** Whoever began last stands last. */
  const visitors = new Map<string, Visitor>()
  const given = new Set<string>()

  const isOver = ({ since }: Visitor) => steadyNow() - since > WRONG_WINDOW

  return {
    /** The window runs from the first wrong code, and no later one makes it longer. */
    tooMany(key: string): boolean {
      const visitor = visitors.get(key)
      return visitor !== undefined && visitor.wrong.size >= WRONG_LIMIT && !isOver(visitor)
    },

    /** Whoever waits for a game that had this code isn't guessing. */
    remember(code: string): void {
      given.add(code)
      const [oldest] = given
      if (given.size > MANY_CODES && oldest) given.delete(oldest)
    },

    /**
     * The same code once more is no new guess: after a restart nobody knows the codes from before, and a full table may
     * come back to one house with its own. What can't be a code counts each time.
     */
    note(key: string, code: string): void {
      if (given.has(code)) return
      const known = visitors.get(key)
      const visitor: Visitor =
        known && !isOver(known) ? known : { wrong: new Set(), since: steadyNow() }
      visitor.wrong.add(validCode(code) ? code : `no code ${visitor.wrong.size}`)
      if (visitor === known) return
      visitors.delete(key)
      visitors.set(key, visitor)
      for (const [other, entry] of visitors) {
        if (!isOver(entry)) return
        visitors.delete(other)
      }
    },
  }
}
