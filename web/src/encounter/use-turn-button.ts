import { type RefObject, useLayoutEffect, useRef } from 'react'
import type { Milliseconds } from '../../../protocol/index.ts'
import { useAtClose } from '../ui/use-at-close.ts'

/** Until somebody sees that the turn has gone on without them. */
const SEEN_AFTER: Milliseconds = 500
/** Between the two presses of a double one. */
const DOUBLE: Milliseconds = 300

/**
 * For a button that ends a turn, if there is one to end. A player and the GM often end the same one, and some people
 * press twice. The second press would pass somebody over, so mouse and finger press nothing for a moment.
 */
export function useTurnButton(
  turn: string | undefined,
  end: () => unknown,
): { ref: RefObject<HTMLButtonElement | null>; onClick: () => unknown } {
  const ref = useRef<HTMLButtonElement>(null)
  const before = useRef<string>(undefined)
  const isEndedHere = useRef(false)
  useLayoutEffect(() => {
    const rest = isEndedHere.current ? DOUBLE : SEEN_AFTER
    if (before.current && before.current !== turn) {
      ref.current?.animate({ pointerEvents: ['none', 'none'] }, rest)
    }
    before.current = turn
    isEndedHere.current = false
  }, [turn])
  useAtClose(() => {
    before.current = undefined
  })
  const onClick = () => {
    isEndedHere.current = true
    return end()
  }
  return { ref, onClick }
}
