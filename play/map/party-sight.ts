// What a whole party sees of a map.
import type { Light, Polygon, TableId, Token, Wall, WallView } from '../../protocol/index.ts'
import type { Surface } from '../tables/room.ts'
import { fogOf } from './fog.ts'
import { heightOf } from './height.ts'
import {
  canSeeAny,
  partyEyes,
  type Scenery,
  type SightRules,
  sceneryOf,
  seenTokens,
} from './sight.ts'
import type { Point } from './vision.ts'

/** Each player has their own tokens on top of it. */
export interface PartySight {
  tokens: ReadonlySet<Token>
  walls: WallView[]
  lights: Light[]
  fog: Polygon[] | null
}

export function partySight(id: TableId, surface: Surface, rules: SightRules): PartySight {
  const scenery = sceneryFor(id, surface)
  const eyes = partyEyes(scenery, surface.tokens, rules)
  const lights = surface.lighting ? surface.lights : []
  const inView = (points: Point[]) => !rules.fogOn || canSeeAny(scenery, eyes, points)
  return {
    tokens: new Set(seenTokens(scenery, eyes, surface.tokens, rules)),
    // A wall that reaches into view is drawn whole.
    walls: surface.walls
      .filter(({ x1, y1, x2, y2 }) =>
        inView([
          { x: x1, y: y1 },
          { x: x2, y: y2 },
        ]),
      )
      .map(publicWall),
    lights: lights.filter((light) => inView([light])),
    fog: rules.fogOn ? fogOf(eyes) : null,
  }
}

const lastSeen = new WeakMap<Surface, { from: string; scenery: Scenery }>()

/** To look out of all eyes is most of what a view costs, so what was seen is kept until a wall or a light changes. */
function sceneryFor(id: TableId, surface: Surface): Scenery {
  const { walls, lights, lighting, grid } = surface
  const tall = heightOf(id, surface)
  const from = JSON.stringify([tall, lighting, grid, walls, lights])
  const before = lastSeen.get(surface)
  if (before?.from === from) return before.scenery
  const scenery = sceneryOf(surface, tall)
  lastSeen.set(surface, { from, scenery })
  return scenery
}

/** A lock's difficulty stays with the GM. */
function publicWall({ id, x1, y1, x2, y2, door, open, locked }: Wall): WallView {
  return { id, x1, y1, x2, y2, door, open, locked }
}
