// The map as one seat is sent it, and the only road by which a map leaves the server: a GM gets everything, a
// player what the party's tokens see, and nobody but the GM the numbers behind a creature's health.
import type {
  Feet,
  Fraction,
  HealthBand,
  Light,
  MapView,
  Polygon,
  SeatId,
  TableId,
  Token,
  TokenView,
  Wall,
  WallView,
} from '../../protocol/index.ts'
import { DEFAULT_GRID, type Room, type Surface } from '../tables/room.ts'
import { fogOf } from './fog.ts'
import { heightOf } from './height.ts'
import { imageUrl } from './images.ts'
import { canSeeAny, partyEyes, type SightRules, sceneryOf, seenTokens } from './sight.ts'
import type { Point } from './vision.ts'

/** What the table knows of a token beside the token's own record. */
export interface TokenFacts {
  healthOf(token: Token): HealthBand | null
  reach(token: Token): Feet | null
  portraitOf(seatId: SeatId): string | null
  hurtOf(seatId: SeatId): Fraction | null
  combatantOf(token: Token): string | null
}

/** What a whole party sees. Each player has their own tokens on top of it. */
interface PartySight {
  tokens: ReadonlySet<Token>
  walls: WallView[]
  lights: Light[]
  fog: Polygon[] | null
}

/** The map as GMs see it: everything on it, covered by nothing. */
export function mapViewForGM(id: TableId, surface: Surface, facts: TokenFacts): MapView {
  return {
    ...baseOf(id, surface),
    tokens: surface.tokens.map((token) => ({ ...token, ...factsOf(token, facts) })),
    walls: surface.walls,
    lights: surface.lights,
    fog: null,
  }
}

/**
 * The map as players see it at one moment. Players who see the same are given the same record, so that it
 * can be sent to all of them at once.
 */
export function mapViewForPlayers(
  id: TableId,
  surface: Surface,
  facts: TokenFacts,
  rules: SightRules,
): (seatId: SeatId) => MapView {
  const sight = partySight(id, surface, rules)
  const copies = new Map<Token, TokenView>()
  const viewWith = (seen: ReadonlySet<Token>): MapView => ({
    ...baseOf(id, surface),
    tokens: surface.tokens.filter((token) => seen.has(token)).map(copyOf),
    walls: sight.walls,
    lights: sight.lights,
    fog: sight.fog,
  })
  const copyOf = (token: Token) => {
    const copy = copies.get(token) ?? tokenForPlayers(token, facts)
    copies.set(token, copy)
    return copy
  }
  const shared = viewWith(sight.tokens)
  return (seatId) => {
    const unseen = surface.tokens.filter(
      (token) => token.seatId === seatId && !sight.tokens.has(token),
    )
    // A player knows where their own token stands, in the dark and invisible too, unless nobody sees a thing.
    const hidden = sight.fog?.length === 0
    return unseen.length === 0 || hidden ? shared : viewWith(new Set([...sight.tokens, ...unseen]))
  }
}

/** The GM's view of the table itself, without what only the table knows of its tokens. */
export function mapView(room: Room): MapView {
  return mapViewForGM(room.id, room, {
    healthOf: () => null,
    reach: () => null,
    portraitOf: () => null,
    hurtOf: () => null,
    combatantOf: () => null,
  })
}

function partySight(id: TableId, surface: Surface, rules: SightRules): PartySight {
  const scenery = sceneryOf(surface, heightOf(id, surface))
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

function baseOf(id: TableId, { map, lighting, grid }: Surface) {
  return {
    map: map && { url: imageUrl(id, map.file), label: map.label, bytes: map.bytes },
    lighting,
    grid: grid ?? DEFAULT_GRID,
  }
}

/** Named one by one, so that nothing a token comes to hold later reaches players by itself. */
function tokenForPlayers(token: Token, facts: TokenFacts): TokenView {
  const { id, label, color, x, y, size, seatId, creatureId, elevation, baseSize, symbol } = token
  return {
    id,
    label,
    color,
    x,
    y,
    size,
    seatId,
    creatureId,
    elevation,
    ...(baseSize === undefined ? {} : { baseSize }),
    symbol,
    ...factsOf(token, facts),
  }
}

/** A lock's difficulty stays with the GM. */
function publicWall({ id, x1, y1, x2, y2, door, open, locked }: Wall): WallView {
  return { id, x1, y1, x2, y2, door, open, locked }
}

function factsOf(token: Token, facts: TokenFacts) {
  const { seatId, art } = token
  return {
    combatantId: facts.combatantOf(token),
    health: facts.healthOf(token),
    hurt: seatId ? facts.hurtOf(seatId) : null,
    reach: facts.reach(token),
    art: art ?? (seatId ? facts.portraitOf(seatId) : null),
  }
}
