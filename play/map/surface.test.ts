import { beforeEach, expect, test } from 'vitest'
import { emptyRoom, type Room } from '../tables/room.ts'
import { place } from './fixtures/table.ts'
import { setGrid } from './grid.ts'
import { MAX_LIGHTS, setLights } from './lights.ts'
import { addToken, MAX_TOKENS, setTokenElevation, setTokenSize } from './tokens.ts'
import { addWall, MAX_WALLS, moveWall } from './walls.ts'

let room: Room
beforeEach(() => {
  room = emptyRoom('table')
})

/** What a page with a fault, or a person with a grudge, may send. */
const HOSTILE = { toString: 1 }

test('a new token has what a token can have, whatever a page sends', () => {
  expect(
    addToken(room, {
      label: '<b>A name that is far too long</b>',
      color: 'red',
      x: '0.3',
      y: 7,
      size: 5,
      elevation: 10_000,
      hp: '7',
      sight: 3,
      darkvision: HOSTILE,
      symbol: '../skull',
      art: 'token-1/../../x.png',
    }),
  ).toMatchObject({
    ok: true,
    token: {
      label: 'bA name that is far to',
      color: '#d4a932',
      x: 0.5,
      y: 1,
      size: 1,
      baseSize: 1,
      elevation: 9999,
      hp: null,
      sight: 2,
      darkvision: 0,
      symbol: null,
      art: null,
    },
  })
  const art = `token-${'a'.repeat(1000)}.png`
  const token = { label: '?', art: null }
  expect(addToken(room, { label: HOSTILE, art })).toMatchObject({ token })
})

test('a map takes so many tokens, walls and lights, and no more', () => {
  const wall = { x1: 0, y1: 0, x2: 1, y2: 1 }
  while (room.tokens.length < MAX_TOKENS) addToken(room, {})
  while (room.walls.length < MAX_WALLS) addWall(room, wall)
  const lights = Array.from({ length: MAX_LIGHTS }, () => ({}))
  expect(setLights(room, { lights })).toEqual({ ok: true })
  expect([
    addToken(room, {}),
    addWall(room, wall),
    setLights(room, { on: true, lights: [...lights, {}] }),
  ]).toEqual([
    { error: 'That’s as many tokens as one map will take.' },
    { error: 'That map has as many walls as it will take.' },
    { error: 'That is more lights than one map needs.' },
  ])
  expect([room.lights.length, room.lighting]).toEqual([MAX_LIGHTS, true])
})

test('a player’s token takes only the sizes that something gives it, and knows its own', () => {
  const { id } = place(room, 'Ann', { size: 2 })
  Reflect.deleteProperty(room.tokens[0] ?? {}, 'baseSize')
  expect(setTokenSize(room, id, 3, [1, 2])).toEqual({
    error: 'Nothing is making you that size. A spell or a potion has to do it — ask the GM.',
  })
  expect(setTokenSize(room, id, 9, null)).toEqual({
    error: 'A token is between one and eight squares across.',
  })
  expect(setTokenSize(room, id, '4.5', null)).toMatchObject({ token: { size: 5, baseSize: 2 } })
  expect(setTokenElevation(room, id, '30')).toMatchObject({ token: { elevation: 30 } })
  expect(setTokenElevation(room, id, 10_000)).toEqual({ error: 'That isn’t a height.' })
})

test('a wall is dragged by an end or as a whole, and never so short that it is lost', () => {
  expect(addWall(room, { x1: 0.5, y1: 0.5, x2: 0.503, y2: 0.5 })).toEqual({
    error: 'That wall is too short to be a wall.',
  })
  const drawn = addWall(room, { x1: 0.5, y1: 0.5, x2: 0.9, y2: 0.5 })
  if (!drawn.ok) throw new Error(drawn.error)
  const { id } = drawn.wall
  expect(moveWall(room, id, { dx: 0.2, dy: 'up' })).toMatchObject({
    wall: { x1: 0.7, y1: 0.5, x2: 1, y2: 0.5 },
  })
  expect(moveWall(room, id, { end: 2, x: 0.7045, y: 0.5 })).toMatchObject({ ok: true })
  expect(moveWall(room, id, { end: 2, x: 0.7035, y: 0.5 })).toEqual({
    error: 'A wall that short would be invisible. Drag it further.',
  })
  expect(drawn.wall).toMatchObject({ x1: 0.7, x2: 0.7045 })
})

test('lights and grid keep what isn’t given, and hold the rest to its bounds', () => {
  setLights(room, { lights: [null, { id: 'lamp', radius: 3 }, { x: 0.1, radius: 0 }] })
  expect(room.lights).toEqual([
    { id: 'lamp', x: 0.5, y: 0.5, radius: 1.5 },
    { id: expect.any(String), x: 0.1, y: 0.5, radius: 0.15 },
  ])
  setLights(room, { on: true })
  expect([room.lighting, room.lights.length]).toEqual([true, 2])

  expect(setGrid(room, { squares: 1, feet: '10', rows: 1 })).toEqual({
    squares: 2,
    feet: 10,
    show: true,
    rows: 2,
  })
  expect(setGrid(room, { squares: 0, show: 1 })).toMatchObject({ squares: 2, show: false, rows: 2 })
  expect(setGrid(room, { squares: 250, rows: null })).toEqual({
    squares: 200,
    feet: 10,
    show: false,
  })
})
