import { useRef } from 'react'
import { same } from '../character/same.ts'

/**
 * For `table.use`, where the server sends a part anew though nothing in it changed: the value from before stays while
 * the new one holds the same, and nothing is drawn again.
 */
export function useSame<State, T>(selector: (state: State) => T): (state: State) => T {
  const before = useRef<{ value: T } | null>(null)
  return (state) => {
    const value = selector(state)
    if (before.current && same(before.current.value, value)) return before.current.value
    before.current = { value }
    return value
  }
}
