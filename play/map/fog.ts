// What a party sees, as it is sent: one polygon for each pair of eyes. A page that plays through the relay is
// thrown out by a message of more than 256 KiB, and on a large map most corners add nothing to the picture.
import type { Polygon } from '../../protocol/index.ts'
import { coarserTo, cornersOf } from './coarser.ts'
import { visibilityPolygon } from './polygon.ts'
import type { Eye } from './sight.ts'
import { distanceToSegment } from './vision.ts'

/** Polygons of more corners than this are sent without repeated ones. */
const WHOLE_POLYGON = 300

/** Of all polygons together; some 16 bytes each. */
const MOST_CORNERS = 4000

/** In shares of the map: a little more than corners are rounded by. */
const TOO_FINE_TO_SEE = 0.0002

/** Keeps the work in proportion to the corners, however long a wall is. */
const MOST_LEFT_OUT = 30

export function fogOf(eyes: readonly Eye[]): Polygon[] {
  const polygons = eyes.map(polygonOf)
  return cornersOf(polygons) <= MOST_CORNERS
    ? polygons
    : coarserTo(MOST_CORNERS, eyes.map(outlineOf))
}

export function polygonOf(eye: Eye): Polygon {
  eye.polygon ??= visibilityPolygon(eye.from, eye.viewer.sight, WHOLE_POLYGON)
  return eye.polygon
}

function outlineOf(eye: Eye): Polygon {
  eye.outline ??= withoutStraights(polygonOf(eye))
  return eye.outline
}

/** Leaves out the corners on a straight line between two others. */
export function withoutStraights(polygon: Polygon): Polygon {
  const kept: Polygon = []
  let at = 0
  for (let corner = polygon[at]; corner; corner = polygon[at]) {
    kept.push(corner)
    let next = at + 1
    while (next - at <= MOST_LEFT_OUT && isStraight(polygon, at, next + 1)) next++
    at = next
  }
  return kept
}

function isStraight(polygon: Polygon, first: number, last: number): boolean {
  const from = polygon[first]
  const to = polygon[last]
  if (!from || !to) return false
  // A plain loop: it runs some ten times for each corner.
  for (let at = last - 1; at > first; at--) {
    const [x, y] = polygon[at] ?? from
    if (distanceToSegment(x, y, from[0], from[1], to[0], to[1]) > TOO_FINE_TO_SEE) return false
  }
  return true
}
