// Who sees what on one map at one moment. What all who look have in common, the solid walls and what the
// lights shine on, is worked out once.
import { isDeepStrictEqual } from 'node:util'
import type { Light, Polygon, SeatId, Token } from '../../protocol/index.ts'
import type { Surface } from '../tables/room.ts'
import { withOpenings } from './openings.ts'
import { squaresAcross } from './senses.ts'
import { MAX_TOKENS } from './tokens.ts'
import { clearTo, type SolidWalls, solidWalls, type Vantage, vantage } from './vantage.ts'
import {
  type Barrier,
  distance,
  type Eyes,
  type Point,
  pointInWidths,
  type Viewer,
  wallInWidths,
} from './vision.ts'

/** What the game and the table say of seeing. */
export interface SightRules {
  senses(seatId: SeatId): Eyes | null
  invisibleOf(token: Token): boolean
  /** The seats whose tokens are looked out of. */
  party: ReadonlySet<SeatId>
  fogOn: boolean
}

/** Where it stands in widths of the map. */
interface Lamp extends Light {
  /** Worked out when something might be lit by it. */
  from: Vantage | null
}

export interface Scenery {
  solid: SolidWalls
  /** None where it is bright everywhere; a dark map without any lights is seen as if lit. */
  lamps: Lamp[]
  /** In widths of the map. */
  square: number
  /** The party's when it last looked: most stay where they are while one of them steps. */
  eyes: Eye[]
}

/** Where it is in widths of the map. */
export interface Eye {
  viewer: Viewer
  from: Vantage
  /** What it sees, whole and in few corners, each worked out when it was first needed. */
  polygon?: Polygon
  outline?: Polygon
}

/** A place to be looked at, in widths of the map. Whether light falls on it doesn't depend on who looks. */
interface Spot extends Point {
  lit: boolean | null
}

type Ground = Pick<Surface, 'lights' | 'lighting' | 'grid'> & { walls: readonly Barrier[] }

/** `tall` is the map's height in its widths. */
export function sceneryOf({ walls, lights, lighting, grid }: Ground, tall: number): Scenery {
  const square = 1 / squaresAcross(grid)
  const barriers = walls.map((wall) => wallInWidths(wall, tall))
  return {
    solid: solidWalls(withOpenings(barriers, square), tall),
    lamps: lighting ? lights.map((light) => ({ ...pointInWidths(light, tall), from: null })) : [],
    square,
    eyes: [],
  }
}

/** A token as a viewer: with the senses its game gives it, else with its own. */
export function viewerFor({ x, y, sight, darkvision }: Token, senses: Eyes | null): Viewer {
  return { x, y, ...(senses ?? { sight, darkvision, seeInvisible: false, blind: false }) }
}

export function eyeOf({ solid }: Scenery, looking: Viewer, before?: Eye): Eye {
  const viewer = pointInWidths(looking, solid.tall)
  if (before && isDeepStrictEqual(before.viewer, viewer)) return before
  return { viewer, from: vantage(viewer, solid, viewer.sight ?? undefined) }
}

/**
 * The party's tokens that aren't blind, as many as a map takes. Stairs may bring more to it, and to look out of all of
 * them takes seconds.
 */
export function partyEyes(scenery: Scenery, tokens: readonly Token[], rules: SightRules): Eye[] {
  const eyes: Eye[] = []
  for (const token of tokens) {
    if (eyes.length === MAX_TOKENS) break
    if (!token.seatId || !rules.party.has(token.seatId)) continue
    const viewer = viewerFor(token, rules.senses(token.seatId))
    if (!viewer.blind) eyes.push(eyeOf(scenery, viewer, scenery.eyes[eyes.length]))
  }
  scenery.eyes = eyes
  return eyes
}

/** Of the tokens asked about, those that these eyes see. Invisible ones stay hidden without fog too. */
export function seenTokens(
  scenery: Scenery,
  eyes: readonly Eye[],
  asked: readonly Token[],
  rules: SightRules,
): Token[] {
  const seeInvisible = eyes.some(({ viewer }) => viewer.seeInvisible)
  return asked.filter(
    (token) =>
      (seeInvisible || !rules.invisibleOf(token)) &&
      (!rules.fogOn || canSeeToken(scenery, eyes, token)),
  )
}

/**
 * Of the tokens asked about, those that a player's view holds, which looks at no others. A player knows where
 * their own stand, in the dark and invisible too, unless the whole party is blind.
 */
export function tokensShown(
  scenery: Scenery,
  tokens: readonly Token[],
  asked: readonly Token[],
  rules: SightRules,
): (seatId: SeatId) => Token[] {
  const eyes = partyEyes(scenery, tokens, rules)
  if (rules.fogOn && eyes.length === 0) return () => []
  const seen = seenTokens(scenery, eyes, asked, rules)
  return (seatId) => asked.filter((token) => token.seatId === seatId || seen.includes(token))
}

/** A token is seen when any part of it is: its middle or one of the four ends of its width. */
export function canSeeToken(scenery: Scenery, eyes: readonly Eye[], token: Token): boolean {
  const { x, y } = token
  const half = (Math.max(0.5, token.size || 1) * scenery.square) / 2
  const halfDown = half / scenery.solid.tall
  return canSeeAny(scenery, eyes, [
    { x, y },
    { x: x - half, y },
    { x: x + half, y },
    { x, y: y - halfDown },
    { x, y: y + halfDown },
  ])
}

export function canSeeAny(
  scenery: Scenery,
  eyes: readonly Eye[],
  points: readonly Point[],
): boolean {
  const { tall } = scenery.solid
  return points.some(({ x, y }) => {
    const spot: Spot = { x, y: y * tall, lit: null }
    return eyes.some((eye) => canSee(scenery, eye, spot))
  })
}

/** Within sight, nothing solid in the way, and light on it or eyes that need none. */
function canSee({ solid, lamps }: Scenery, { viewer, from }: Eye, spot: Spot): boolean {
  const d = distance(viewer.x, viewer.y, spot.x, spot.y)
  if (viewer.sight !== null && d > viewer.sight) return false
  if (!clearTo(from, spot)) return false
  if (viewer.darkvision >= d || lamps.length === 0) return true
  spot.lit ??= lamps.some((lamp) => {
    if (distance(lamp.x, lamp.y, spot.x, spot.y) > lamp.radius) return false
    lamp.from ??= vantage(lamp, solid, lamp.radius)
    return clearTo(lamp.from, spot)
  })
  return spot.lit
}
