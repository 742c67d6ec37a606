import type { Polygon } from '../../protocol/index.ts'
import { clearFor, type Vantage } from './vantage.ts'
import { rayHit } from './vision.ts'

/** A corner gets a ray just past it on either side as well, so that sight goes on beyond it. */
const PAST_THE_CORNER = 0.00001

const OFF_THE_MAP = 2

/** More than the ray solve is ever off by. */
const ROUNDING = 1e-4

const EDGES = [
  { x1: 0, y1: 0, x2: 1, y2: 0 },
  { x1: 1, y1: 0, x2: 1, y2: 1 },
  { x1: 1, y1: 1, x2: 0, y2: 1 },
  { x1: 0, y1: 1, x2: 0, y2: 0 },
]

const EDGE_ENDS = Float64Array.from(EDGES.flatMap(({ x1, y1, x2, y2 }) => [x1, y1, x2, y2]))

/**
 * What can be seen of the map from a point, one corner for each ray. A polygon of more than `wholeUpTo`
 * corners leaves out those equal to the one before them.
 */
export function visibilityPolygon(
  from: Vantage,
  radius: number | null = null,
  wholeUpTo = Number.POSITIVE_INFINITY,
): Polygon {
  const rays = raysFrom(from)
  const whole = rays.length <= wholeUpTo
  const polygon: Polygon = []
  let angle = Number.NaN
  let x = Number.NaN
  let y = Number.NaN
  for (const ray of rays) {
    let moved = false
    // Where walls meet, the rays to their corners are the same.
    if (ray !== angle) {
      angle = ray
      const dx = Math.cos(ray)
      const dy = Math.sin(ray)
      const far = lengthOfSight(from, dx, dy, radius ?? Number.POSITIVE_INFINITY)
      const nextX = fourDecimals(from.x + dx * far)
      const nextY = fourDecimals(from.y + dy * far)
      moved = nextX !== x || nextY !== y
      x = nextX
      y = nextY
    }
    if (whole || moved) polygon.push([x, y])
  }
  return polygon
}

/** Three rays to each end of each solid wall and of the map's edges, by angle. */
function raysFrom({ x, y, solid }: Vantage): Float64Array {
  const corners = new Float64Array((solid.length + EDGE_ENDS.length) / 2)
  for (let i = 0; i < corners.length; i++) {
    const ends = i * 2 < solid.length ? solid : EDGE_ENDS
    const at = ends === solid ? i * 2 : i * 2 - solid.length
    corners[i] = Math.atan2((ends[at + 1] ?? 0) - y, (ends[at] ?? 0) - x)
  }
  corners.sort()
  // Turned alike, sorted corners stay sorted: merging three runs is quicker than sorting all rays.
  const rays = new Float64Array(corners.length * 3)
  let before = 0
  let exact = 0
  let past = 0
  for (let i = 0; i < rays.length; i++) {
    const a = (corners[before] ?? Number.POSITIVE_INFINITY) - PAST_THE_CORNER
    const b = corners[exact] ?? Number.POSITIVE_INFINITY
    const c = (corners[past] ?? Number.POSITIVE_INFINITY) + PAST_THE_CORNER
    rays[i] = Math.min(a, b, c)
    if (a <= b && a <= c) before++
    else if (b <= c) exact++
    else past++
  }
  return rays
}

function lengthOfSight(from: Vantage, dx: number, dy: number, radius: number): number {
  let far = clearFor(from, dx, dy, radius)
  const { x, y } = from
  // Indoors, hardly a ray gets as far as the nearest edge of the map.
  if (far > Math.min(x, y, 1 - x, 1 - y) - ROUNDING) {
    for (const edge of EDGES) {
      const hit = rayHit(x, y, dx, dy, edge)
      if (hit !== null && hit < far) far = hit
    }
  }
  return far === Number.POSITIVE_INFINITY ? OFF_THE_MAP : far
}

function fourDecimals(value: number): number {
  return Math.round(value * 10000) / 10000
}
