import { randomUUID } from 'node:crypto'
import { fraction, type Untrusted } from '../../ground/input/read.ts'
import { type Answer, refuse, type Segment, type Wall } from '../../protocol/index.ts'
import type { Surface } from '../tables/room.ts'
import { lockDifficulty } from './doors.ts'
import { distance } from './vision.ts'

export const MAX_WALLS = 400
/** In widths of the map. */
const SHORTEST_NEW = 0.005
const SHORTEST_MOVED = 0.004

type Walls = Pick<Surface, 'walls'>

/** Draws a wall, or a door, which starts closed. `tall` is the map's height in its widths. */
export function addWall(surface: Walls, given: Untrusted, tall = 1): Answer<{ wall: Wall }> {
  if (surface.walls.length >= MAX_WALLS) {
    return refuse('That map has as many walls as it will take.')
  }
  const ends: Segment = {
    x1: fraction(given.x1),
    y1: fraction(given.y1),
    x2: fraction(given.x2),
    y2: fraction(given.y2),
  }
  if (lengthOf(ends, tall) < SHORTEST_NEW) return refuse('That wall is too short to be a wall.')
  const door = given.door === true
  const locked = door && given.locked === true
  const wall: Wall = {
    id: randomUUID(),
    ...ends,
    door,
    open: false,
    locked,
    pickDC: locked ? lockDifficulty(given.pickDC) : null,
  }
  surface.walls.push(wall)
  return { ok: true, wall }
}

/** Drags one end to a point, or slides the whole wall; against the map's edge it is squashed. */
export function moveWall(
  surface: Walls,
  id: string,
  move: Untrusted,
  tall = 1,
): Answer<{ wall: Wall }> {
  const wall = surface.walls.find((one) => one.id === id)
  if (!wall) return refuse('That wall isn’t on this map.')
  const ends = movedEnds(wall, move)
  if (lengthOf(ends, tall) < SHORTEST_MOVED) {
    return refuse('A wall that short would be invisible. Drag it further.')
  }
  Object.assign(wall, ends)
  return { ok: true, wall }
}

function movedEnds({ x1, y1, x2, y2 }: Segment, { end, x, y, dx, dy }: Untrusted): Segment {
  if (end === 1) return { x1: fraction(x), y1: fraction(y), x2, y2 }
  if (end === 2) return { x1, y1, x2: fraction(x), y2: fraction(y) }
  const right = Number.isFinite(dx) ? Number(dx) : 0
  const down = Number.isFinite(dy) ? Number(dy) : 0
  return {
    x1: fraction(x1 + right),
    y1: fraction(y1 + down),
    x2: fraction(x2 + right),
    y2: fraction(y2 + down),
  }
}

/** Whether there was such a wall or door. */
export function removeWall(surface: Walls, id: string): boolean {
  const at = surface.walls.findIndex((wall) => wall.id === id)
  if (at >= 0) surface.walls.splice(at, 1)
  return at >= 0
}

function lengthOf({ x1, y1, x2, y2 }: Segment, tall: number): number {
  return distance(x1, y1 * tall, x2, y2 * tall)
}
