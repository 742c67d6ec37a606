// Members who pressed Connect, until Discord sends them back.
import { randomBytes } from 'node:crypto'
import { steadyNow } from '../../ground/clock.ts'
import type { Milliseconds } from '../../protocol/index.ts'

export const PENDING_MS: Milliseconds = 10 * 60_000
/** Of one account, in several browsers or after several presses. The oldest makes way. */
const MOST = 5

export function makePending() {
  /** By the key that Discord brings back, the oldest first. */
  const started = new Map<string, { accountId: string; at: Milliseconds }>()
  const keysOf = new Map<string, string[]>()

  const isOver = (at: Milliseconds) => steadyNow() - at > PENDING_MS

  function drop(key: string): void {
    const { accountId = '' } = started.get(key) ?? {}
    started.delete(key)
    const left = keysOf.get(accountId)?.filter((each) => each !== key) ?? []
    if (left.length > 0) keysOf.set(accountId, left)
    else keysOf.delete(accountId)
  }

  return {
    /** Answers the key. */
    start(accountId: string): string {
      for (const [key, { at }] of started) {
        if (!isOver(at)) break
        drop(key)
      }
      const held = keysOf.get(accountId) ?? []
      if (held[0] !== undefined && held.length >= MOST) drop(held[0])
      const key = randomBytes(24).toString('base64url')
      started.set(key, { accountId, at: steadyNow() })
      keysOf.set(accountId, [...(keysOf.get(accountId) ?? []), key])
      return key
    },

    /** Whose key it is, once. */
    take(key: string): string | null {
      const found = started.get(key)
      drop(key)
      return found && !isOver(found.at) ? found.accountId : null
    },
  }
}
