import { expect, test } from 'vitest'
import { plainPolygon } from './fixtures/plain-polygon.ts'
import { chanceFrom, randomWalls } from './fixtures/random-map.ts'
import { visibilityPolygon } from './polygon.ts'
import { solidWalls, vantage } from './vantage.ts'
import { type Barrier, pointInWidths, wallInWidths } from './vision.ts'

const MAPS = 2000
/** A busy machine takes its time. */
const TIMEOUT = 60_000

function standingAt(x: number, y: number, walls: Barrier[], sight: number | null = null, tall = 1) {
  const barriers = walls.map((wall) => wallInWidths(wall, tall))
  return vantage(pointInWidths({ x, y }, tall), solidWalls(barriers, tall), sight ?? undefined)
}

const polygonAt = (...[x, y, walls, sight, tall]: Parameters<typeof standingAt>) =>
  visibilityPolygon(standingAt(x, y, walls, sight, tall), sight)

const times = (count: number, point: [number, number]) => Array.from({ length: count }, () => point)

test('sight ends at the map’s edges, at a limit, and goes on past the ends of a wall', () => {
  expect(polygonAt(0.5, 0.5, [])).toEqual([
    ...times(6, [0, 0]),
    ...times(6, [1, 0]),
    ...times(6, [1, 1]),
    ...times(6, [0, 1]),
  ])
  expect(polygonAt(0.5, 0.5, [], 0.2)).toEqual([
    ...times(6, [0.3586, 0.3586]),
    ...times(6, [0.6414, 0.3586]),
    ...times(6, [0.6414, 0.6414]),
    ...times(6, [0.3586, 0.6414]),
  ])
  expect(polygonAt(0.5, 0.5, [{ x1: 0.3, y1: 0.3, x2: 0.7, y2: 0.3 }])).toEqual([
    ...times(3, [0, 0]),
    ...times(6, [0.3, 0.3]),
    ...times(6, [0.7, 0.3]),
    ...times(3, [1, 0]),
    ...times(6, [1, 1]),
    ...times(6, [0, 1]),
  ])
})

test(
  'on any map, every point is that of casting each ray against every wall',
  () => {
    const chance = chanceFrom(7)
    for (let map = 0; map < MAPS; map++) {
      const walls = randomWalls(chance, Math.floor(chance() * 24))
      const standing = walls[Math.floor(chance() * walls.length)]
      // Every third looks from a grid line or corner, every ninth from the very end of a wall.
      let [x, y] = [chance(), chance()]
      if (map % 3 === 0) [x, y] = [Math.round(x * 20) / 20, Math.round(y * 20) / 20]
      if (map % 9 === 0 && standing) [x, y] = [standing.x1, standing.y1]
      const radius = chance() < 0.3 ? chance() : null
      // As high as they are wide, wide, high, or a corridor.
      const tall = [1, 0.5, 1.4, 1, 10][map % 5]
      const fast = polygonAt(x, y, walls, radius, tall)
      const plain = plainPolygon(x, y, walls, radius, tall)
      // As text, which is how it is sent, and far quicker to compare.
      expect(JSON.stringify(fast), `map ${map}`).toBe(JSON.stringify(plain))
    }
  },
  TIMEOUT,
)

test('a long polygon leaves out the points equal to the one before them, and no others', () => {
  const walls = randomWalls(chanceFrom(3), 60)
  const from = standingAt(0.52, 0.47, walls)
  const whole = visibilityPolygon(from)
  const told = whole.filter(([x, y], i) => x !== whole[i - 1]?.[0] || y !== whole[i - 1]?.[1])
  expect(told.length).toBeLessThan(whole.length)
  expect(visibilityPolygon(from, null, 300)).toEqual(told)
  expect(visibilityPolygon(from, null, whole.length)).toEqual(whole)
})
