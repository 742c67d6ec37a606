import { expect, test } from 'vitest'
import type { Segment } from '../../protocol/index.ts'
import { withOpenings } from './openings.ts'
import { type Barrier, blocks } from './vision.ts'

const SQUARE = 0.05
const line = (x1: number, y1: number, x2: number, y2: number): Segment => ({ x1, y1, x2, y2 })
const door = (...ends: Parameters<typeof line>): Barrier => ({
  ...line(...ends),
  door: true,
  open: true,
})

const WALL = line(0.2, 0.5, 0.8, 0.5)

test.each<[string, Barrier[], string[]]>([
  ['on a wall', [WALL, door(0.5, 0.5, 0.4, 0.5)], ['0.2,0.5 0.4,0.5', '0.5,0.5 0.8,0.5']],
  ['closed', [WALL, { ...door(0.5, 0.5, 0.4, 0.5), open: false }], ['0.2,0.5 0.8,0.5', 'door']],
  ['drawn by hand', [WALL, door(0.4, 0.51, 0.5, 0.495)], ['0.2,0.5 0.4,0.5', '0.5,0.5 0.8,0.5']],
  ['past a wall’s end', [WALL, door(0.7, 0.5, 0.9, 0.5)], ['0.2,0.5 0.7,0.5']],
  ['as long as its wall', [WALL, door(0.2, 0.5, 0.8, 0.5)], []],
  [
    'where two walls meet',
    [WALL, line(0.8, 0.5, 0.8, 0.9), line(0.8, 0.5, 1, 0.5), door(0.7, 0.5, 0.9, 0.5)],
    ['0.2,0.5 0.7,0.5', '0.8,0.5 0.8,0.9', '0.9,0.5 1,0.5'],
  ],
  [
    'over another',
    [WALL, door(0.3, 0.5, 0.5, 0.5), door(0.4, 0.5, 0.6, 0.5)],
    ['0.2,0.5 0.3,0.5', '0.6,0.5 0.8,0.5'],
  ],
  ['beside a wall, end to end', [WALL, door(0.8, 0.5, 0.9, 0.5)], ['0.2,0.5 0.8,0.5']],
  ['on the next wall', [WALL, door(0.4, 0.55, 0.5, 0.55)], ['0.2,0.5 0.8,0.5']],
  ['across a wall', [WALL, door(0.4, 0.49, 0.41, 0.51)], ['0.2,0.5 0.8,0.5']],
  ['on a locked one', [{ ...WALL, door: true }, door(0.4, 0.5, 0.5, 0.5)], ['door']],
])('a door %s opens only the wall it lies on', (_where, walls, standing) => {
  const before = structuredClone(walls)
  const round = (value: number) => Math.round(value * 1000) / 1000
  const left = withOpenings(walls, SQUARE).filter(blocks)
  expect(
    left.map(({ x1, y1, x2, y2, door }) =>
      door ? 'door' : `${round(x1)},${round(y1)} ${round(x2)},${round(y2)}`,
    ),
  ).toEqual(standing)
  expect(walls).toEqual(before)
})
