import type { PackDerived } from '../types.ts'

/**
 * The keys of the derived stats, each after every derived stat it reads; or the first loop found,
 * which begins and ends with the same key. No recursion: a chain of stats may be as long as a pack.
 */
export function orderDerived(derived: readonly Pick<PackDerived, 'key' | 'variables'>[]): {
  order: string[]
  cycle: string[] | null
} {
  const reads = new Map(derived.map(({ key, variables }) => [key, variables]))
  const order = new Set<string>()
  // The way from a stat to the one being looked at, with the names each still has to follow.
  const path = new Set<string>()
  const steps: { key: string; names: Iterator<string> }[] = []
  const enter = (key: string) => {
    path.add(key)
    steps.push({ key, names: (reads.get(key) ?? []).values() })
  }

  for (const { key } of derived) {
    if (!order.has(key)) enter(key)
    for (let step = steps.at(-1); step; step = steps.at(-1)) {
      const next = step.names.next()
      if (next.done) {
        order.add(step.key)
        path.delete(step.key)
        steps.pop()
      } else if (path.has(next.value)) {
        const keys = [...path]
        return { order: [], cycle: [...keys.slice(keys.indexOf(next.value)), next.value] }
      } else if (reads.has(next.value) && !order.has(next.value)) {
        enter(next.value)
      }
    }
  }
  return { order: [...order], cycle: null }
}
