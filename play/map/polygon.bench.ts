// What one pair of eyes costs on a full map, beside the plain way of casting every ray against every wall.
import { medianTime, report } from '../../tools/measure.ts'
import { plainPolygon } from './fixtures/plain-polygon.ts'
import { chanceFrom, randomWalls } from './fixtures/random-map.ts'
import { polygonOf } from './fog.ts'
import { eyeOf, sceneryOf } from './sight.ts'
import { MAX_WALLS } from './walls.ts'

const EYES = 20

const chance = chanceFrom(1)
const walls = randomWalls(chance, MAX_WALLS)
const viewers = Array.from({ length: EYES }, () => ({
  x: chance(),
  y: chance(),
  sight: null,
  darkvision: 0,
  seeInvisible: false,
  blind: false,
}))

const plain = medianTime(() => viewers.map(({ x, y }) => plainPolygon(x, y, walls)))
const fast = medianTime(
  () => {
    const scenery = sceneryOf({ walls, lights: [], lighting: false, grid: null }, 1)
    return viewers.map((viewer) => polygonOf(eyeOf(scenery, viewer)))
  },
  { runs: 200, warmUp: 100 },
)
report(`one of ${EYES} pairs of eyes among ${MAX_WALLS} walls, the plain way`, plain / EYES)
report('the same as players are sent it', fast / EYES)
