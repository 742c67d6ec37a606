// The walls as one point sees them: sorted into directions and nearest first, so that a line of sight meets
// only the walls of its own direction and stops where the rest stand too far. What it meets is worked out
// with the arithmetic of `rayHit`, so the answer is to the last digit that of testing every wall.
import {
  AT_THE_END,
  type Barrier,
  blocks,
  distance,
  distanceToSegment,
  EPSILON,
  type Point,
} from './vision.ts'

/** Made once for all who look. */
export interface SolidWalls {
  /** The walls that block sight, four numbers each: x1, y1, x2, y2. */
  ends: Float64Array
  /** The map's height in its widths. */
  tall: number
}

export interface Vantage {
  x: number
  y: number
  solid: SolidWalls
  /** Nearest first, `FIELDS` numbers each. */
  walls: Float64Array
  /** Where each direction's part of `met` begins; one more entry marks the end. */
  begins: Uint32Array
  /** Places in `walls`, nearest first within each direction. */
  met: Uint32Array
}

/** Its distance at least; its extent in x and y; its first end from here; its constant in the ray solve. */
const FIELDS = 6

/** A power of two, so that a mask leads round the circle. */
const DIRECTIONS = 256
const AROUND = DIRECTIONS - 1

/** From this near, rounding may turn a wall by any angle, so it is met in every direction. */
const TOUCHING = 1e-3

/** How far rounding may move anything else; wide, since it only decides what needn't be tested. */
const SLACK = 1e-4

/** In the map's longer sides. What a damaged save puts far outside is met in every direction too. */
const FAR_OFF = 4

/** Distances are sorted in steps this fine, with the wall's place in the same number. */
const STEPS = 2 ** 20

export function solidWalls(walls: readonly Barrier[], tall: number): SolidWalls {
  const ends: number[] = []
  for (const wall of walls) {
    const { x1, y1, x2, y2 } = wall
    if (blocks(wall) && Number.isFinite(x1 + y1 + x2 + y2)) ends.push(x1, y1, x2, y2)
  }
  return { ends: Float64Array.from(ends), tall }
}

/** `reach` is how far anybody will look from here; walls beyond it are left out. */
export function vantage(
  { x, y }: Point,
  solid: SolidWalls,
  reach = Number.POSITIVE_INFINITY,
): Vantage {
  const { ends } = solid
  const order = nearestFirst(x, y, solid, reach)
  const walls = new Float64Array(order.length * FIELDS)
  const spans = new Int32Array(order.length * 2)
  const begins = new Uint32Array(DIRECTIONS + 1)
  for (let i = 0; i < order.length; i++) {
    const key = order[i] ?? 0
    const near = Math.floor(key / STEPS) / STEPS
    const from = (key % STEPS) * 4
    const x1 = ends[from] ?? 0
    const y1 = ends[from + 1] ?? 0
    const sx = (ends[from + 2] ?? 0) - x1
    const sy = (ends[from + 3] ?? 0) - y1
    const ax = x1 - x
    const ay = y1 - y
    const at = i * FIELDS
    walls[at] = near
    walls[at + 1] = sx
    walls[at + 2] = sy
    walls[at + 3] = ax
    walls[at + 4] = ay
    walls[at + 5] = ax * sy - ay * sx

    let first = 0
    let last = AROUND
    if (near > TOUCHING) {
      const one = turn(ax, ay)
      const other = turn(ax + sx, ay + sy)
      const low = Math.min(one, other)
      const high = Math.max(one, other)
      // No wall covers half the circle of somebody who isn't standing on it.
      const acrossZero = high - low > 2
      first = direction((acrossZero ? high - 4 : low) - SLACK)
      last = direction((acrossZero ? low : high) + SLACK)
    }
    spans[i * 2] = first
    spans[i * 2 + 1] = last
    for (let d = first; d <= last; d++) {
      const next = (d & AROUND) + 1
      begins[next] = (begins[next] ?? 0) + 1
    }
  }
  for (let d = 1; d <= DIRECTIONS; d++) begins[d] = (begins[d] ?? 0) + (begins[d - 1] ?? 0)

  const met = new Uint32Array(begins[DIRECTIONS] ?? 0)
  const free = begins.slice()
  for (let i = 0; i < order.length; i++) {
    const last = spans[i * 2 + 1] ?? 0
    for (let d = spans[i * 2] ?? 0; d <= last; d++) {
      const slot = free[d & AROUND] ?? 0
      met[slot] = i * FIELDS
      free[d & AROUND] = slot + 1
    }
  }
  return { x, y, solid, walls, begins, met }
}

/** The walls within reach as sorted keys: the distance in whole steps, times `STEPS`, plus the place. */
function nearestFirst(x: number, y: number, solid: SolidWalls, reach: number): Float64Array {
  const keys = new Float64Array(solid.ends.length / 4)
  let count = 0
  for (let i = 0; i < keys.length; i++) {
    const near = distanceToWall(x, y, solid, i * 4)
    if (near - SLACK <= reach) keys[count++] = Math.floor(near * STEPS) * STEPS + i
  }
  return keys.subarray(0, count).sort()
}

function distanceToWall(x: number, y: number, { ends, tall }: SolidWalls, from: number): number {
  const x1 = ends[from] ?? 0
  const y1 = ends[from + 1] ?? 0
  const x2 = ends[from + 2] ?? 0
  const y2 = ends[from + 3] ?? 0
  const farthest = Math.max(Math.abs(x1), Math.abs(y1), Math.abs(x2), Math.abs(y2))
  return farthest > FAR_OFF * Math.max(1, tall) ? 0 : distanceToSegment(x, y, x1, y1, x2, y2)
}

/** A direction as a number from 0 to 4 that grows with its angle; cheaper than the angle. */
function turn(dx: number, dy: number): number {
  const slope = dy / (Math.abs(dx) + Math.abs(dy))
  if (dx < 0) return 2 - slope
  return dy < 0 ? 4 + slope : slope
}

function direction(turned: number): number {
  return Math.floor((turned * DIRECTIONS) / 4)
}

/** How far one sees in a unit direction before a wall, or `limit` when none is nearer. */
export function clearFor(from: Vantage, dx: number, dy: number, limit: number): number {
  const { walls, begins, met } = from
  const towards = direction(turn(dx, dy)) & AROUND
  const end = begins[towards + 1] ?? 0
  let nearest = limit
  for (let i = begins[towards] ?? 0; i < end; i++) {
    const at = met[i] ?? 0
    if ((walls[at] ?? 0) - SLACK > nearest) break
    const determinant = dx * (walls[at + 2] ?? 0) - dy * (walls[at + 1] ?? 0)
    if (Math.abs(determinant) < EPSILON) continue
    const t = (walls[at + 5] ?? 0) / determinant
    if (t < EPSILON || t >= nearest) continue
    const u = ((walls[at + 3] ?? 0) * dy - (walls[at + 4] ?? 0) * dx) / determinant
    if (u >= -EPSILON && u <= 1 + EPSILON) nearest = t
  }
  return nearest
}

/** Whether nothing stands between here and the point. */
export function clearTo(from: Vantage, { x, y }: Point): boolean {
  const d = distance(from.x, from.y, x, y)
  if (d < EPSILON) return true
  const limit = d - AT_THE_END
  return clearFor(from, (x - from.x) / d, (y - from.y) / d, limit) >= limit
}
