import { useRef } from 'react'
import type { Milliseconds } from '../../../../protocol/index.ts'
import { useTyped } from '../../ui/use-typed.ts'

const PAUSE: Milliseconds = 100

/**
 * The text of a box while somebody types in it. Each letter stands there at once; the game takes it in at the next
 * pause, and before anything else is pressed, so that no letter waits for a large game.
 */
export function useTyping(stored: string, write: (text: string) => void) {
  const { text, type, leave } = useTyped(stored)
  const waiting = useRef<{ take: () => void; timer: NodeJS.Timeout }>(undefined)

  function takeNow(): void {
    clearTimeout(waiting.current?.timer)
    waiting.current?.take()
    waiting.current = undefined
  }

  return {
    text,
    type(typed: string): void {
      type(typed)
      clearTimeout(waiting.current?.timer)
      waiting.current = { take: () => write(typed), timer: setTimeout(takeNow, PAUSE) }
    },
    leave(): void {
      takeNow()
      leave()
    },
  }
}
