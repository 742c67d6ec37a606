import type { Polygon, Segment } from '../../protocol/index.ts'
import { clearFor, type Vantage } from './vantage.ts'
import { rayHit } from './vision.ts'

/** A corner gets a ray just past it on either side as well, so that sight goes on beyond it. */
const PAST_THE_CORNER = 0.00001

/** In the map's longer sides. */
const OFF_THE_MAP = 2

/** More than the ray solve is ever off by. */
const ROUNDING = 1e-4

function edgesOf(tall: number): Segment[] {
  return [
    { x1: 0, y1: 0, x2: 1, y2: 0 },
    { x1: 1, y1: 0, x2: 1, y2: tall },
    { x1: 1, y1: tall, x2: 0, y2: tall },
    { x1: 0, y1: tall, x2: 0, y2: 0 },
  ]
}

/**
 * What can be seen of the map from a point, one corner for each ray, in shares of its width and height. A
 * polygon of more than `wholeUpTo` corners leaves out those equal to the one before them.
 */
export function visibilityPolygon(
  from: Vantage,
  radius: number | null = null,
  wholeUpTo = Number.POSITIVE_INFINITY,
): Polygon {
  const { tall } = from.solid
  const edges = edgesOf(tall)
  const rays = raysFrom(from, edges)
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
      const far = lengthOfSight(from, dx, dy, radius ?? Number.POSITIVE_INFINITY, edges)
      const nextX = fourDecimals(from.x + dx * far)
      const nextY = fourDecimals((from.y + dy * far) / tall)
      moved = nextX !== x || nextY !== y
      x = nextX
      y = nextY
    }
    if (whole || moved) polygon.push([x, y])
  }
  return polygon
}

/** Three rays to each end of each solid wall and of the map's edges, by angle. */
function raysFrom({ x, y, solid: { ends } }: Vantage, edges: Segment[]): Float64Array {
  const corners = new Float64Array(ends.length / 2 + edges.length * 2)
  let count = 0
  for (let at = 0; at < ends.length; at += 2) {
    corners[count++] = Math.atan2((ends[at + 1] ?? 0) - y, (ends[at] ?? 0) - x)
  }
  for (const { x1, y1, x2, y2 } of edges) {
    corners[count++] = Math.atan2(y1 - y, x1 - x)
    corners[count++] = Math.atan2(y2 - y, x2 - x)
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

function lengthOfSight(
  from: Vantage,
  dx: number,
  dy: number,
  radius: number,
  edges: Segment[],
): number {
  let far = clearFor(from, dx, dy, radius)
  const { x, y } = from
  const { tall } = from.solid
  // Indoors, hardly a ray gets as far as the nearest edge of the map.
  if (far > Math.min(x, y, 1 - x, tall - y) - ROUNDING) {
    for (const edge of edges) {
      const hit = rayHit(x, y, dx, dy, edge)
      if (hit !== null && hit < far) far = hit
    }
  }
  return far === Number.POSITIVE_INFINITY ? OFF_THE_MAP * Math.max(1, tall) : far
}

function fourDecimals(value: number): number {
  return Math.round(value * 10000) / 10000
}
