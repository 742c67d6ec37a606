import { same } from '../../../engine/same.ts'

/**
 * A selector that answers the very value from before while what it finds holds the same. Every moved token brings a
 * whole new room, and nobody who reads something else of it needs to be drawn again.
 */
export function kept<State, T>(select: (state: State) => T): (state: State) => T {
  let last: { value: T } | null = null
  return (state) => {
    const value = select(state)
    if (!last || !same(last.value, value)) last = { value }
    return last.value
  }
}
