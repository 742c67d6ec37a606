// Mouse, pen and fingers on the map. One thing is being done at a time; on the bare map one finger moves the map, and
// two zoom it wherever they lie.
import {
  clickToken,
  type Desk,
  type Gesture,
  layLine,
  mayMove,
  moveToken,
  type Piece,
  placeStairs,
  stretchWall,
  type Touched,
  type WallEnd,
} from './gestures.ts'
import { distance, type Point } from './viewport.ts'

type Facts = 'button' | 'clientX' | 'clientY' | 'isPrimary' | 'pointerId' | 'pointerType'

/** As much of an event as is needed. */
export interface Press extends Pick<PointerEvent, Facts | 'stopPropagation'> {
  currentTarget: Piece & Pick<HTMLElement, 'setPointerCapture'>
}

export interface Pointer {
  /** Hears of every press before whatever lies under it. */
  press(event: Press): void
  pressMap(event: Press): void
  pressToken(event: Press, token: Touched): void
  pressGrip(event: Press, end: WallEnd): void
  move(event: Press): void
  release(event: Press): void
  cancel(): void
}

/** A press on a piece, for as long as it hasn't travelled. If it ends so it was a click, which moves nothing. */
interface Tap {
  id: number
  from: Point
  token?: Touched
}

/** In pixels. */
const TRAVEL = 5

const pointOf = ({ clientX, clientY }: Press): Point => ({ x: clientX, y: clientY })
const isMain = ({ pointerType, button }: Press) => pointerType !== 'mouse' || button === 0

export function createPointer(now: () => Desk): Pointer {
  let live: { id: number; gesture: Gesture } | null = null
  let tap: Tap | null = null
  /** The first finger, also where it presses something that acts by itself, such as a door. */
  let first: { id: number; at: Point } | null = null
  /** Those that move the map, with where each was last. */
  const fingers = new Map<number, Point>()

  function cancel(): void {
    live?.gesture.cancel()
    live = null
    tap = null
    first = null
    fingers.clear()
  }

  function begin(event: Press, gesture: Gesture): void {
    event.currentTarget.setPointerCapture(event.pointerId)
    live = { id: event.pointerId, gesture }
  }

  function takeMap(event: Press): void {
    event.currentTarget.setPointerCapture(event.pointerId)
    fingers.set(event.pointerId, pointOf(event))
  }

  return {
    press(event) {
      // A first finger ends whatever never heard of its own end.
      if (event.isPrimary) cancel()
      if (!first && fingers.size === 0) {
        first = { id: event.pointerId, at: pointOf(event) }
        return
      }
      event.stopPropagation()
      if (first && fingers.size === 0) {
        // What the first finger had begun was to be a pinch.
        const { id, at } = first
        cancel()
        now().pick(null)
        fingers.set(id, at)
      }
      tap = null
      if (fingers.size < 2) takeMap(event)
    },
    pressMap(event) {
      const desk = now()
      if (isMain(event)) {
        const at = desk.camera.pointAt(pointOf(event))
        if (desk.placing) return placeStairs(desk, at)
        if (desk.isGM && desk.tool !== 'select') return begin(event, layLine(desk, at))
      }
      desk.pick(null)
      if (isMain(event)) takeMap(event)
    },
    pressToken(event, token) {
      if (!isMain(event)) return
      const desk = now()
      tap = { id: event.pointerId, from: pointOf(event), token }
      // Otherwise the press goes on to the map under it.
      if (!mayMove(desk, token)) return
      event.stopPropagation()
      // A player's bar would cover the map after every step.
      if (desk.isGM) desk.pick(token.id)
      begin(event, moveToken(desk, event.currentTarget, token.id))
    },
    pressGrip(event, end) {
      if (!isMain(event)) return
      event.stopPropagation()
      tap = { id: event.pointerId, from: pointOf(event) }
      begin(event, stretchWall(now(), event.currentTarget, end))
    },
    move(event) {
      const at = pointOf(event)
      if (tap?.id === event.pointerId && distance(tap.from, at) >= TRAVEL) tap = null
      if (first?.id === event.pointerId) first.at = at
      if (live?.id === event.pointerId) {
        if (!tap) live.gesture.move(now().camera.pointAt(at))
      } else if (fingers.has(event.pointerId)) {
        const before = [...fingers.values()]
        fingers.set(event.pointerId, at)
        now().camera.follow(before, [...fingers.values()])
      }
    },
    release(event) {
      const clicked = tap
      tap = null
      if (first?.id === event.pointerId) first = null
      fingers.delete(event.pointerId)
      if (live?.id === event.pointerId) {
        const { gesture } = live
        live = null
        if (clicked) gesture.cancel()
        else gesture.end(now().camera.pointAt(pointOf(event)))
      }
      if (!clicked?.token) return
      const isDoor = event.pointerType !== 'mouse' && now().pressDoor(pointOf(event))
      if (!isDoor) clickToken(now(), clicked.token)
    },
    cancel,
  }
}
