// Mouse, pen and fingers on the map. One thing is being done at a time; on the bare map one finger moves the map and
// two zoom it.
import {
  type Desk,
  type Gesture,
  layLine,
  moveToken,
  type Piece,
  placeStairs,
  stretchWall,
  type Touched,
  touchToken,
  type WallEnd,
} from './gestures.ts'
import { distance, type Point } from './viewport.ts'

type Facts = 'button' | 'clientX' | 'clientY' | 'isPrimary' | 'pointerId' | 'pointerType'

/** As much of an event as is needed. */
export interface Press extends Pick<PointerEvent, Facts | 'stopPropagation'> {
  currentTarget: Piece & Pick<HTMLElement, 'setPointerCapture'>
}

export interface Pointer {
  pressMap(event: Press): void
  pressToken(event: Press, token: Touched): void
  pressGrip(event: Press, end: WallEnd): void
  move(event: Press): void
  release(event: Press): void
  cancel(): void
}

interface Live {
  id: number
  gesture: Gesture
  from: Point
  /** A press that doesn't travel is a click, which moves nothing. */
  travelled: boolean
}

/** In pixels. */
const TRAVEL = 5

const pointOf = ({ clientX, clientY }: Press): Point => ({ x: clientX, y: clientY })
const isMain = ({ pointerType, button }: Press) => pointerType !== 'mouse' || button === 0

export function createPointer(now: () => Desk): Pointer {
  let live: Live | null = null
  /** Those on the bare map, with where each was last. */
  const fingers = new Map<number, Point>()

  function cancel(): void {
    live?.gesture.cancel()
    live = null
    fingers.clear()
  }

  function begin(event: Press, gesture: Gesture, travelled = false): void {
    event.currentTarget.setPointerCapture(event.pointerId)
    live = { id: event.pointerId, gesture, from: pointOf(event), travelled }
  }

  /** Whether something may begin here. A first finger ends whatever never heard of its own end. */
  function free(event: Press): boolean {
    if (event.isPrimary) cancel()
    return isMain(event) && !live && fingers.size === 0
  }

  return {
    pressMap(event) {
      const desk = now()
      if (free(event)) {
        const at = desk.camera.pointAt(pointOf(event))
        if (desk.placing) return placeStairs(desk, at)
        if (desk.isGM && desk.tool !== 'select') return begin(event, layLine(desk, at), true)
      }
      if (live) return
      desk.pick(null)
      if (!isMain(event) || fingers.size === 2) return
      event.currentTarget.setPointerCapture(event.pointerId)
      fingers.set(event.pointerId, pointOf(event))
    },
    pressToken(event, token) {
      // Otherwise the press goes on to the map under it.
      if (!free(event) || !touchToken(now(), token)) return
      event.stopPropagation()
      begin(event, moveToken(now(), event.currentTarget, token.id))
    },
    pressGrip(event, end) {
      if (!free(event)) return
      event.stopPropagation()
      begin(event, stretchWall(now(), event.currentTarget, end))
    },
    move(event) {
      const at = pointOf(event)
      if (live?.id === event.pointerId) {
        live.travelled ||= distance(live.from, at) >= TRAVEL
        if (live.travelled) live.gesture.move(now().camera.pointAt(at))
      } else if (fingers.has(event.pointerId)) {
        const before = [...fingers.values()]
        fingers.set(event.pointerId, at)
        now().camera.follow(before, [...fingers.values()])
      }
    },
    release(event) {
      fingers.delete(event.pointerId)
      if (live?.id !== event.pointerId) return
      const { gesture, travelled } = live
      live = null
      if (travelled) gesture.end(now().camera.pointAt(pointOf(event)))
      else gesture.cancel()
    },
    cancel,
  }
}
