import { expect, test } from 'vitest'
import { plainCanSee } from './fixtures/plain-polygon.ts'
import { chanceFrom, randomLights, randomWalls } from './fixtures/random-map.ts'
import { withOpenings } from './openings.ts'
import { canSeeAny, eyeOf, sceneryOf } from './sight.ts'
import { wallInWidths } from './vision.ts'

const MAPS = 400
const LOOKS = 40
/** On the usual grid. */
const SQUARE = 1 / 20
/** Heights of the maps in their widths. */
const TALL = [1, 0.5, 1.4, 1, 10]

test('on any map, what is seen is what every wall and every light allow', () => {
  const chance = chanceFrom(5)
  const seen = { yes: 0, no: 0 }
  const wrong: string[] = []
  for (let map = 0; map < MAPS; map++) {
    const walls = randomWalls(chance, Math.floor(chance() * 30))
    const lights = randomLights(chance, map % 3 === 0 ? 0 : 8)
    const viewer = {
      x: chance(),
      y: chance(),
      sight: chance() < 0.3 ? chance() : null,
      darkvision: chance() < 0.5 ? 0 : chance() * 0.5,
      seeInvisible: false,
      blind: false,
    }
    const tall = TALL[map % TALL.length] ?? 1
    const standing = withOpenings(
      walls.map((wall) => wallInWidths(wall, tall)),
      SQUARE,
    )
    const scenery = sceneryOf({ walls, lights, lighting: true, grid: null }, tall)
    const eye = eyeOf(scenery, viewer)
    for (let look = 0; look < LOOKS; look++) {
      // Every fourth at the very end of a wall, where rounding decides.
      const wall = look % 4 === 0 ? walls[look % walls.length] : undefined
      const point = wall ? { x: wall.x1, y: wall.y1 } : { x: chance(), y: chance() }
      const plain = plainCanSee(viewer, point, standing, lights, tall)
      const fast = canSeeAny(scenery, [eye], [point])
      if (fast !== plain) wrong.push(`map ${map}, look ${look}: ${fast}`)
      seen[plain ? 'yes' : 'no']++
    }
  }
  expect(wrong).toEqual([])
  expect(Math.min(seen.yes, seen.no)).toBeGreaterThan(1000)
})
