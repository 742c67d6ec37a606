import { setTimeout as pause } from 'node:timers/promises'
import { DiscordError, type Rest } from '../rest.ts'

/** In seconds. Whoever pressed the button for a setup waits that long, and not for a quarter of an hour. */
const LONGEST_WAIT = 15
const TRIES = 5

/** The same requests with retries, for somebody who has time: when Discord asks to come again in a moment, they do. */
export function patient(rest: Rest): Rest {
  async function waitOut<T>(ask: () => Promise<T>, left = TRIES): Promise<T> {
    try {
      return await ask()
    } catch (fault) {
      const wait = fault instanceof DiscordError && fault.status === 429 ? fault.retryAfter : null
      if (!wait || wait > LONGEST_WAIT || left <= 1) throw fault
      await pause(1000 * wait)
      return waitOut(ask, left - 1)
    }
  }
  return {
    get: (...sent) => waitOut(() => rest.get(...sent)),
    post: (...sent) => waitOut(() => rest.post(...sent)),
    put: (...sent) => waitOut(() => rest.put(...sent)),
    patch: (...sent) => waitOut(() => rest.patch(...sent)),
    del: (...sent) => waitOut(() => rest.del(...sent)),
  }
}
