import { type PointerEvent, useEffect, useRef } from 'react'
import { distance, type Point } from '../viewport.ts'

/** A little longer than a browser takes that has a context click for fingers. */
const HOLD_MS = 700
/** In pixels. */
const TRAVEL = 5

const pointOf = ({ clientX: x, clientY: y }: PointerEvent): Point => ({ x, y })

/** A finger that rests is the right button. An iPad has no context click for it. */
export function useHold(onHold: () => void) {
  const press = useRef({ at: { x: 0, y: 0 }, timer: 0, held: false })
  const end = () => clearTimeout(press.current.timer)
  useEffect(() => () => clearTimeout(press.current.timer), [])
  return {
    end,
    /** Whether the last press was a long one. Its end is no click. */
    wasHeld: () => press.current.held,
    begin(event: PointerEvent) {
      end()
      const hold = () => {
        press.current.held = true
        onHold()
      }
      const timer = event.pointerType === 'mouse' ? 0 : window.setTimeout(hold, HOLD_MS)
      press.current = { at: pointOf(event), timer, held: false }
      // Another finger zooms.
      addEventListener('pointerdown', end, { capture: true, once: true })
    },
    move(event: PointerEvent) {
      if (distance(press.current.at, pointOf(event)) > TRAVEL) end()
    },
  }
}
