// The map as one seat is sent it, and the only road by which a map leaves the server: a GM gets everything, a
// player what the party's tokens see, and nobody but the GM the numbers behind a creature's health.
import type {
  Feet,
  Fraction,
  HealthBand,
  MapView,
  SeatId,
  TableId,
  Token,
  TokenView,
} from '../../protocol/index.ts'
import { DEFAULT_GRID, type Surface } from '../tables/room.ts'
import { imageUrl } from './images.ts'
import { partySight } from './party-sight.ts'
import type { SightRules } from './sight.ts'

/** What the table knows of a token beside the token's own record. */
export interface TokenFacts {
  healthOf(token: Token): HealthBand | null
  reach(token: Token): Feet | null
  portraitOf(seatId: SeatId): string | null
  hurtOf(seatId: SeatId): Fraction | null
  combatantOf(token: Token): string | null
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

/** The GM's view of one of a table's maps, without what only the table knows of its tokens. */
export function mapView(id: TableId, surface: Surface): MapView {
  return mapViewForGM(id, surface, {
    healthOf: () => null,
    reach: () => null,
    portraitOf: () => null,
    hurtOf: () => null,
    combatantOf: () => null,
  })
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
