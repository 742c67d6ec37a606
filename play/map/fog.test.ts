import { expect, test } from 'vitest'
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
