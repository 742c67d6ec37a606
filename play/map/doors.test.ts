import { beforeEach, expect, test } from 'vitest'
import type { Wall } from '../../protocol/index.ts'
import { emptyRoom, type Room, type Seat } from '../tables/room.ts'
import { canReachDoor, pickLock, setDoor, setLock } from './doors.ts'
import { place, sit } from './fixtures/table.ts'
import { addWall } from './walls.ts'

let room: Room
let ann: Seat
let door: Wall

/** Its middle is at 0.5, 0.5. */
beforeEach(() => {
  room = emptyRoom('table')
  ann = sit(room, 'Ann')
  door = draw({ x1: 0.5, y1: 0.47, x2: 0.5, y2: 0.53, door: true })
})

function draw(given: Record<string, unknown>): Wall {
  const drawn = addWall(room, given)
  if (!drawn.ok) throw new Error(drawn.error)
  return drawn.wall
}

const TOO_FAR = { error: 'You are not close enough to that.' }

test('a player reaches a door beside them that they see', () => {
  const reach = () => canReachDoor(room, ann, door.id)
  place(room, 'Goblin', { x: 0.49 })
  expect(reach()).toEqual({ error: 'You need a token on the map to reach that.' })

  const token = place(room, 'Ann', { seatId: ann.id, x: 0.5 - 0.0801 })
  expect(reach()).toEqual(TOO_FAR)
  token.x = 0.42
  expect(reach()).toEqual({ ok: true })

  const between = draw({ x1: 0.45, y1: 0.4, x2: 0.45, y2: 0.6, door: true })
  expect(reach()).toEqual(TOO_FAR)
  setDoor(room, between.id, true)
  expect(reach()).toEqual({ ok: true })
  expect(canReachDoor(room, ann, draw({ x1: 0, y1: 0, x2: 1, y2: 0 }).id)).toEqual({
    error: 'There is no door there.',
  })
})

test('a door on a wall is reached from both sides, however it was drawn', () => {
  draw({ x1: 0.502, y1: 0, x2: 0.502, y2: 1 })
  const token = place(room, 'Ann', { seatId: ann.id })
  for (const x of [0.46, 0.54]) {
    token.x = x
    expect(canReachDoor(room, ann, door.id)).toEqual({ ok: true })
  }
})

test('a locked door is a closed one, until its lock is met or its GM turns the key', () => {
  setDoor(room, door.id, true)
  setLock(room, door.id, true, 18)
  expect(door).toMatchObject({ open: false, locked: true, pickDC: 18 })
  expect(setDoor(room, door.id, true)).toEqual({ error: 'It’s locked.' })
  expect(setDoor(room, door.id, false)).toMatchObject({ ok: true })

  expect(pickLock(room, door.id, 17)).toMatchObject({ ok: true, picked: false })
  expect(door.locked).toBe(true)
  expect(pickLock(room, door.id, 18)).toMatchObject({ ok: true, picked: true })
  expect(door).toMatchObject({ open: false, locked: false, pickDC: null })
  expect(pickLock(room, door.id, 18)).toEqual({ error: 'It isn’t locked.' })

  setLock(room, door.id, true, undefined)
  setLock(room, door.id, false, undefined)
  expect(door).toMatchObject({ open: false, locked: false, pickDC: null })
})

test('a lock is as hard as it is told, within bounds, else as it was, else the usual', () => {
  const difficulty = (given: unknown) => {
    setLock(room, door.id, true, given)
    return door.pickDC
  }
  const given = [undefined, 45, 0, -3, '12.5', { toString: 1 }]
  expect(given.map(difficulty)).toEqual([15, 40, 40, 1, 12.5, 12.5])
  expect(draw({ x1: 0, y1: 0, x2: 0, y2: 1, locked: true, pickDC: 20 })).toMatchObject({
    locked: false,
    pickDC: null,
  })
})
