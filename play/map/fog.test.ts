import { expect, test } from 'vitest'
import type { Polygon } from '../../protocol/index.ts'
import { chanceFrom, randomWalls } from './fixtures/random-map.ts'
import { fogOf, polygonOf, withoutStraights } from './fog.ts'
import { eyeOf, sceneryOf } from './sight.ts'
import { distanceToSegment } from './vision.ts'

test('a usual party’s polygons are sent as they are, a crowd’s with the same outline in fewer corners', () => {
  const chance = chanceFrom(9)
  const ground = { walls: randomWalls(chance, 200), lights: [], lighting: false, grid: null }
  const scenery = sceneryOf(ground, 1)
  const eyes = Array.from({ length: 5 }, () => {
    const viewer = { x: chance(), y: chance(), sight: null, darkvision: 0 }
    return eyeOf(scenery, { ...viewer, seeInvisible: false, blind: false })
  })
  const whole = eyes.map(polygonOf)
  expect(fogOf(eyes)).toEqual(whole)

  const outlines = whole.map(withoutStraights)
  expect(outlines.flat().length).toBeLessThan(whole.flat().length / 4)
  const lost = whole.flatMap((polygon, i) =>
    polygon.filter(([x, y]) =>
      outlines[i]?.every((from, at, outline) => {
        const to = outline[at + 1] ?? outline[0] ?? from
        return distanceToSegment(x, y, ...from, ...to) > 0.0002
      }),
    ),
  )
  expect(lost).toEqual([])
})

test('a crowd in the open is sent coarser polygons, which show nearly the same', () => {
  const chance = chanceFrom(5)
  const walls = Array.from({ length: 400 }, () => {
    const [x1, y1] = [chance(), chance()]
    return { x1, y1, x2: x1 + 0.01 * chance(), y2: y1 + 0.01 * chance() }
  })
  const scenery = sceneryOf({ walls, lights: [], lighting: false, grid: null }, 1)
  const eyes = Array.from({ length: 20 }, () => {
    const viewer = { x: chance(), y: chance(), sight: null, darkvision: 0 }
    return eyeOf(scenery, { ...viewer, seeInvisible: false, blind: false })
  })
  const fog = fogOf(eyes)
  expect(fog.flat().length).toBeLessThanOrEqual(4000)
  const whole = eyes.map(polygonOf)
  const points = Array.from({ length: 2000 }, () => [chance(), chance()] as const)
  const changed = points.filter((point) => sees(whole, point) !== sees(fog, point))
  expect(changed.length).toBeLessThan(points.length / 100)
})

function sees(polygons: Polygon[], [x, y]: readonly [number, number]): boolean {
  return polygons.some((polygon) => {
    let inside = false
    polygon.forEach(([x1, y1], at) => {
      const [x2, y2] = polygon.at(at - 1) ?? [x1, y1]
      if (y1 > y !== y2 > y && x < x1 + ((x2 - x1) * (y - y1)) / (y2 - y1)) inside = !inside
    })
    return inside
  })
}
