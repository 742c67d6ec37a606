// Opening, locking and picking. A locked door is always a closed one.

import { clamp, number } from '../../ground/input/read.ts'
import { type Answer, refuse, type Wall } from '../../protocol/index.ts'
import type { Room, Seat, Surface } from '../tables/room.ts'
import { heightOf } from './height.ts'
import { sceneryOf } from './sight.ts'
import { clearTo, vantage } from './vantage.ts'
import { distance, EPSILON, findDoor, pointInWidths, wallInWidths } from './vision.ts'

/** How near a token must stand to a door's middle, in widths of the map: some one and a half squares on a usual one. */
export const REACH = 0.08
const USUAL_DIFFICULTY = 15
const HARDEST = 40

const NO_DOOR = refuse('There is no door there.')

type Walls = Pick<Surface, 'walls'>

export function setDoor(surface: Walls, id: string, open: boolean): Answer<{ door: Wall }> {
  const door = findDoor(surface.walls, id)
  if (!door) return NO_DOOR
  if (door.locked && open) return refuse('It’s locked.')
  door.open = open
  return { ok: true, door }
}

/** The GM's key: no roll. */
export function setLock(
  surface: Walls,
  id: string,
  locked: boolean,
  pickDC: unknown,
): Answer<{ door: Wall }> {
  const door = findDoor(surface.walls, id)
  if (!door) return NO_DOOR
  door.locked = locked
  door.pickDC = locked ? lockDifficulty(pickDC, door.pickDC) : null
  if (locked) door.open = false
  return { ok: true, door }
}

/** Compares a roll with the lock. One that fails is an answer too; the door stays closed either way. */
export function pickLock(
  surface: Walls,
  id: string,
  total: number,
): Answer<{ picked: boolean; door: Wall }> {
  const door = findDoor(surface.walls, id)
  if (!door) return NO_DOOR
  if (!door.locked) return refuse('It isn’t locked.')
  const picked = total >= (door.pickDC ?? USUAL_DIFFICULTY)
  if (picked) {
    door.locked = false
    door.pickDC = null
  }
  return { ok: true, picked, door }
}

/** What a lock is given, else what it had, else the usual. */
export function lockDifficulty(given: unknown, present: number | null = null): number {
  return clamp(number(given) || present || USUAL_DIFFICULTY, 1, HARDEST)
}

/** A player reaches a door with a token of theirs that stands by it and sees it. */
export function canReachDoor(room: Room, seat: Seat, id: string): Answer {
  const door = findDoor(room.walls, id)
  if (!door) return NO_DOOR
  const own = room.tokens.filter((token) => token.seatId === seat.id)
  if (own.length === 0) return refuse('You need a token on the map to reach that.')
  const tall = heightOf(room.id, room)
  const { x1, y1, x2, y2 } = wallInWidths(door, tall)
  const middle = { x: (x1 + x2) / 2, y: (y1 + y2) / 2 }
  // Neither the door nor the wall it lies on hides it.
  const walls = room.walls.map((wall) => (wall === door ? { ...door, open: true } : wall))
  const { solid } = sceneryOf({ ...room, walls }, tall)
  const reachable = own.some((token) => {
    const at = pointInWidths(token, tall)
    // Fractions don't add up exactly: 0.5 - 0.42 is a little more than 0.08.
    return (
      distance(at.x, at.y, middle.x, middle.y) <= REACH + EPSILON &&
      clearTo(vantage(at, solid, REACH), middle)
    )
  })
  return reachable ? { ok: true } : refuse('You are not close enough to that.')
}
