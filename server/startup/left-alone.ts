import type { Milliseconds } from '../../protocol/index.ts'

/** Whoever reloads a page, or opens the app anew, is back by then. */
const LOOK_AGAIN_MS: Milliseconds = 60_000

/**
 * An app that crashed can't end the server that it started, and the next copy of it never stops one that isn't its
 * own. So the game goes on for everybody who is still there, and ends after the last of them.
 */
export function endAfterTheLast(connections: () => number, end: () => void): void {
  let wasEmpty = false
  const looking = setInterval(() => {
    const isEmpty = connections() === 0
    if (isEmpty && wasEmpty) {
      clearInterval(looking)
      end()
    }
    wasEmpty = isEmpty
  }, LOOK_AGAIN_MS).unref()
}
