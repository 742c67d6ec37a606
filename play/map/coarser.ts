// Outlines for a crowd that sees far among many short walls. Each wall throws a shadow as thin as a hair for each
// of them, and together these are more than a relay carries, though somebody else sees most of what lies in them.
import type { Polygon } from '../../protocol/index.ts'

/** In shares of the whole map. */
const FIRST_AREA = 1e-6

export function cornersOf(polygons: Polygon[]): number {
  return polygons.reduce((sum, { length }) => sum + length, 0)
}

/** The polygons with at most so many corners together: the thinnest shadows give way first. */
export function coarserTo(corners: number, polygons: Polygon[]): Polygon[] {
  let coarse = polygons
  for (let area = FIRST_AREA; area < 1 && cornersOf(coarse) > corners; area *= 2) {
    coarse = coarse.map((polygon) => withoutSmall(polygon, area))
  }
  return coarse
}

/** Leaves out what changes the outline by less than an area, and never two neighbours at once. */
function withoutSmall(polygon: Polygon, area: number): Polygon {
  const kept: Polygon = []
  let before = polygon.at(-1)
  let leftOut = false
  // A plain loop: this runs over tens of thousands of corners for every step of a token.
  for (let at = 0; at < polygon.length; at++) {
    const corner = polygon[at]
    const after = polygon[at + 1] ?? polygon[0]
    if (!before || !corner || !after) break
    leftOut = !leftOut && triangle(before, corner, after) < area
    if (!leftOut) kept.push(corner)
    before = corner
  }
  return kept
}

type Corner = Polygon[number]

function triangle(a: Corner, b: Corner, c: Corner): number {
  return Math.abs((b[0] - a[0]) * (c[1] - a[1]) - (c[0] - a[0]) * (b[1] - a[1])) / 2
}
