// What a whole party sees of a map. To look out of all its eyes is most of what a view costs, and most of what happens
// at a table changes nothing of it, so it is kept until something changes that it depends on.
import type { Light, Polygon, TableId, Token, Wall, WallView } from '../../protocol/index.ts'
import type { Surface } from '../tables/room.ts'
import { fogOf } from './fog.ts'
import { heightOf } from './height.ts'
import { canSeeAny, partyEyes, type SightRules, sceneryOf, seenTokens } from './sight.ts'
import type { Point } from './vision.ts'

/** Each player has their own tokens on top of it. */
export interface PartySight {
  tokens: ReadonlySet<Token>
  walls: WallView[]
  lights: Light[]
  fog: Polygon[] | null
}

interface Kept {
  /** All that it was worked out from. */
  from: string
  sight: PartySight
  /** A token's record may be replaced by one that is just like it, so they are known by their places. */
  places: ReadonlySet<number>
}

const lastSeen = new WeakMap<Surface, Kept>()

export function partySight(id: TableId, surface: Surface, rules: SightRules): PartySight {
  const tall = heightOf(id, surface)
  const from = dependsOn(surface, tall, rules)
  const before = lastSeen.get(surface)
  if (before?.from === from) {
    const tokens = new Set(surface.tokens.filter((_, place) => before.places.has(place)))
    return { ...before.sight, tokens }
  }
  const sight = look(surface, tall, rules)
  const places = new Set(surface.tokens.flatMap((token, at) => (sight.tokens.has(token) ? at : [])))
  lastSeen.set(surface, { from, sight, places })
  return sight
}

function dependsOn(surface: Surface, tall: number, rules: SightRules): string {
  const { walls, lights, lighting, grid, tokens } = surface
  const seen = tokens.map((token) => {
    const { x, y, size, seatId, sight, darkvision } = token
    const looks = seatId !== null && rules.party.has(seatId)
    const eyes = looks ? [sight, darkvision, rules.senses(seatId)] : null
    return [x, y, size, rules.invisibleOf(token), eyes]
  })
  return JSON.stringify([tall, rules.fogOn, lighting, grid, walls, lights, seen])
}

function look(surface: Surface, tall: number, rules: SightRules): PartySight {
  const scenery = sceneryOf(surface, tall)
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

/** A lock's difficulty stays with the GM. */
function publicWall({ id, x1, y1, x2, y2, door, open, locked }: Wall): WallView {
  return { id, x1, y1, x2, y2, door, open, locked }
}
