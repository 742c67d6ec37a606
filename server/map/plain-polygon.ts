// For tests and benchmarks only: sight worked out the plain way, every ray against every wall. The judge of
// the fast way, which must give the same answers to the last digit.
import type { Light, Polygon } from '../../protocol/index.ts'
import {
  type Barrier,
  blocked,
  blocks,
  distance,
  type Point,
  rayHit,
  type Viewer,
} from './vision.ts'

const CORNER_OFFSET = 0.00001
const OFF_THE_MAP = 2

const EDGES: Barrier[] = [
  { x1: 0, y1: 0, x2: 1, y2: 0 },
  { x1: 1, y1: 0, x2: 1, y2: 1 },
  { x1: 1, y1: 1, x2: 0, y2: 1 },
  { x1: 0, y1: 1, x2: 0, y2: 0 },
]

export function plainPolygon(
  x: number,
  y: number,
  walls: readonly Barrier[],
  radius: number | null = null,
): Polygon {
  const solid = [...walls.filter(blocks), ...EDGES]
  const angles: number[] = []
  for (const { x1, y1, x2, y2 } of solid) {
    for (const base of [Math.atan2(y1 - y, x1 - x), Math.atan2(y2 - y, x2 - x)]) {
      angles.push(base - CORNER_OFFSET, base, base + CORNER_OFFSET)
    }
  }
  angles.sort((a, b) => a - b)
  return angles.map((angle) => {
    const dx = Math.cos(angle)
    const dy = Math.sin(angle)
    const hit = nearestHit(x, y, dx, dy, solid, radius ?? Number.POSITIVE_INFINITY)
    const nearest = hit === Number.POSITIVE_INFINITY ? OFF_THE_MAP : hit
    return [fourDecimals(x + dx * nearest), fourDecimals(y + dy * nearest)]
  })
}

function nearestHit(
  x: number,
  y: number,
  dx: number,
  dy: number,
  walls: readonly Barrier[],
  limit: number,
): number {
  let nearest = limit
  for (const wall of walls) {
    const hit = rayHit(x, y, dx, dy, wall)
    if (hit !== null && hit < nearest) nearest = hit
  }
  return nearest
}

function fourDecimals(value: number): number {
  return Math.round(value * 10000) / 10000
}

export function plainCanSee(
  viewer: Viewer,
  point: Point,
  walls: readonly Barrier[],
  lights: readonly Pick<Light, 'x' | 'y' | 'radius'>[],
): boolean {
  const d = distance(viewer.x, viewer.y, point.x, point.y)
  if (viewer.sight !== null && d > viewer.sight) return false
  if (blocked(viewer.x, viewer.y, point.x, point.y, walls)) return false
  if (viewer.darkvision >= d || lights.length === 0) return true
  return lights.some(
    (light) =>
      distance(light.x, light.y, point.x, point.y) <= light.radius &&
      !blocked(light.x, light.y, point.x, point.y, walls),
  )
}
