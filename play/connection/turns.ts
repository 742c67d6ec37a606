import type { Milliseconds } from '../../protocol/index.ts'

/** How long one connection is heard before everybody else is. */
const TURN: Milliseconds = 5

/** Others wait for a promise that it gives. It has to catch its own faults. */
type Act = () => void | Promise<void>

export interface Turns {
  /** Does it now, or after all that was asked for before. */
  take(act: Act): void
  isFree(): boolean
  /** Forgets what still waits. */
  drop(): void
}

/**
 * Does what one connection asks for, in its order and a turn at a time: who sends more than fits into a turn waits
 * for the rest of it, and nobody else does.
 */
export function makeTurns(): Turns {
  const waiting: Act[] = []
  let spent: Milliseconds = 0
  let isCounting = false
  let isBusy = false

  function work(): void {
    while (waiting.length > 0 && spent < TURN && !isBusy) {
      const start = performance.now()
      const done = waiting.shift()?.()
      spent += performance.now() - start
      if (!done) continue
      isBusy = true
      done.then(() => {
        isBusy = false
        count()
        work()
      })
    }
  }

  function count(): void {
    if (isCounting) return
    isCounting = true
    setImmediate(() => {
      isCounting = false
      spent = 0
      if (waiting.length === 0 || isBusy) return
      count()
      work()
    })
  }

  return {
    take(act) {
      waiting.push(act)
      count()
      work()
    },
    isFree: () => waiting.length === 0,
    drop: () => void waiting.splice(0),
  }
}
