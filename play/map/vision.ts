// What blocks a line of sight. Pure geometry in widths of the map, both ways alike; it knows no table, seat or
// game. Tables keep their places as shares of the map's width and height: whoever measures turns them first.
import type { Segment, Wall } from '../../protocol/index.ts'

export interface Point {
  x: number
  y: number
}

/** `tall` is the map's height in its widths. */
export function pointInWidths<Place extends Point>(place: Place, tall: number): Place {
  return { ...place, y: place.y * tall }
}

export function wallInWidths<Wall extends Segment>(wall: Wall, tall: number): Wall {
  return { ...wall, y1: wall.y1 * tall, y2: wall.y2 * tall }
}

/** How a creature sees, wherever it stands. */
export interface Eyes {
  /** How far it sees at all, in widths of the map; null is without limit. */
  sight: number | null
  /** How far it sees without light, likewise. */
  darkvision: number
  seeInvisible: boolean
  blind: boolean
}

export type Viewer = Point & Eyes

/** A segment and whether sight passes it. Plain walls never let it through. */
export type Barrier = Segment & { door?: boolean; open?: boolean }

/** Tolerance of the ray solve, so that a ray through a corner meets both walls of it. */
export const EPSILON = 1e-9

/** What stands this near the end of a line doesn't stand in its way. */
export const AT_THE_END = 1e-6

export function blocks(wall: Barrier): boolean {
  return !(wall.door && wall.open)
}

/** The distance along a ray of unit direction to a wall, or null when it misses. */
export function rayHit(
  ox: number,
  oy: number,
  dx: number,
  dy: number,
  wall: Segment,
): number | null {
  const sx = wall.x2 - wall.x1
  const sy = wall.y2 - wall.y1
  const determinant = dx * sy - dy * sx
  if (Math.abs(determinant) < EPSILON) return null
  const t = ((wall.x1 - ox) * sy - (wall.y1 - oy) * sx) / determinant
  const u = ((wall.x1 - ox) * dy - (wall.y1 - oy) * dx) / determinant
  return t < EPSILON || u < -EPSILON || u > 1 + EPSILON ? null : t
}

export function distance(ax: number, ay: number, bx: number, by: number): number {
  const dx = bx - ax
  const dy = by - ay
  return Math.sqrt(dx * dx + dy * dy)
}

/** From a point to the nearest one of a segment. */
export function distanceToSegment(
  x: number,
  y: number,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
): number {
  const sx = x2 - x1
  const sy = y2 - y1
  const length = sx * sx + sy * sy
  const along = length > 0 ? ((x - x1) * sx + (y - y1) * sy) / length : 0
  const nearest = Math.min(Math.max(along, 0), 1)
  return distance(x, y, x1 + nearest * sx, y1 + nearest * sy)
}

/** A plain wall is no door, whatever its id. */
export function findDoor(walls: readonly Wall[] | null | undefined, id: string): Wall | null {
  return walls?.find((wall) => wall.id === id && wall.door) ?? null
}
