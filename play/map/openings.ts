// A door is often drawn on a wall that was there before. Open, it opens the stretch of wall it lies on as well;
// the wall itself stays whole, for when the door closes or goes.
import { clamp } from '../../ground/input/read.ts'
import type { Segment } from '../../protocol/index.ts'
import { type Barrier, blocks, distance, distanceToSegment, EPSILON } from './vision.ts'

/** A door drawn by hand lies this near its wall, in squares. Two walls of one corridor stand further apart. */
const NEAR = 0.25

/** How much of its length a door keeps along its wall: with less it stands across it. */
const ALONG = 0.9

/** As shares of a wall's length. */
interface Opening {
  from: number
  to: number
}

/** The walls as they stand with their doors as they are, in widths of the map, like a square's side. */
export function withOpenings(walls: readonly Barrier[], square: number): readonly Barrier[] {
  const open = walls.filter((wall) => !blocks(wall))
  if (open.length === 0) return walls
  return walls.flatMap((wall) => (wall.door ? wall : standingParts(wall, open, NEAR * square)))
}

function standingParts(wall: Barrier, doors: readonly Segment[], near: number): Barrier[] {
  const openings: Opening[] = []
  for (const door of doors) {
    // Nearly all are somewhere else, which is quickly told.
    const opening = areApart(wall, door, near) ? null : openingIn(wall, door, near)
    if (opening) openings.push(opening)
  }
  if (openings.length === 0) return [wall]
  openings.sort((a, b) => a.from - b.from)
  const parts: Barrier[] = []
  let at = 0
  for (const { from, to } of openings) {
    if (from > at) parts.push(partOf(wall, at, from))
    at = Math.max(at, to)
  }
  if (at < 1) parts.push(partOf(wall, at, 1))
  return parts
}

function areApart(a: Segment, b: Segment, near: number): boolean {
  return (
    Math.min(a.x1, a.x2) > Math.max(b.x1, b.x2) + near ||
    Math.min(b.x1, b.x2) > Math.max(a.x1, a.x2) + near ||
    Math.min(a.y1, a.y2) > Math.max(b.y1, b.y2) + near ||
    Math.min(b.y1, b.y2) > Math.max(a.y1, a.y2) + near
  )
}

function openingIn(wall: Segment, door: Segment, near: number): Opening | null {
  const { x1, y1, x2, y2 } = wall
  const length = distance(x1, y1, x2, y2)
  const share = (x: number, y: number) =>
    ((x - x1) * (x2 - x1) + (y - y1) * (y2 - y1)) / length ** 2
  const ends = [share(door.x1, door.y1), share(door.x2, door.y2)]
  const [first, last] = [Math.min(...ends), Math.max(...ends)]
  const doorLength = distance(door.x1, door.y1, door.x2, door.y2)
  if (!((last - first) * length >= ALONG * doorLength)) return null
  const from = clamp(first, 0, 1)
  const to = clamp(last, 0, 1)
  // A door beside a wall, end to end, lies on none of it.
  if ((to - from) * length < EPSILON) return null
  const lies = [from, to].every((at) => {
    const [x, y] = pointOf(wall, at)
    return distanceToSegment(x, y, door.x1, door.y1, door.x2, door.y2) <= near
  })
  return lies ? { from, to } : null
}

function partOf(wall: Segment, from: number, to: number): Segment {
  const [x1, y1] = pointOf(wall, from)
  const [x2, y2] = pointOf(wall, to)
  return { x1, y1, x2, y2 }
}

function pointOf({ x1, y1, x2, y2 }: Segment, share: number): [number, number] {
  return share === 1 ? [x2, y2] : [x1 + (x2 - x1) * share, y1 + (y2 - y1) * share]
}
