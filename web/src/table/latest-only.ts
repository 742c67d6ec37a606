import type { Milliseconds } from '../../../protocol/index.ts'

/**
 * For what is asked again and again while only the last time counts. One request is on its way at a time, at most one
 * in every so often, and the latest value always goes out in the end.
 */
export function latestOnly<T = void>(
  ask: (value: T) => Promise<unknown>,
  every: Milliseconds = 0,
): { (value: T): void; stop(): void } {
  let next: { value: T } | null = null
  let busy = false
  async function run() {
    busy = true
    while (next) {
      const { value } = next
      next = null
      await Promise.all([ask(value), new Promise((resolve) => setTimeout(resolve, every))])
    }
    busy = false
  }
  const latest = (value: T) => {
    next = { value }
    if (!busy) run()
  }
  return Object.assign(latest, {
    stop() {
      next = null
    },
  })
}
