// Stairs join the maps of a library. They always belong to the shown scene, whatever a GM is working on.
import { randomUUID } from 'node:crypto'
import { clamp, fraction, plainText, text, type Untrusted } from '../../ground/input/read.ts'
import {
  type Answer,
  MAX_SIGN,
  refuse,
  type Stair,
  type StairDirection,
  type StairView,
  type Token,
} from '../../protocol/index.ts'
import type { Room, Scene } from '../tables/room.ts'
import { heightOf } from './height.ts'
import { findScene, shownScene, showScene } from './scenes.ts'
import { sceneryOf } from './sight.ts'
import { removeToken } from './tokens.ts'
import { clearFor, vantage } from './vantage.ts'
import { distance, type Point, pointInWidths } from './vision.ts'

export const MAX_STAIRS = 24

/** How far from each other a party lands, in widths of the map. */
const LANDING_RING = 0.035

const NO_STAIRS = refuse('There are no stairs there.')

export function addStair(room: Room, given: Untrusted): Answer<{ stair: Stair }> {
  const shown = shownScene(room)
  const to = findScene(room, text(given.toSceneId))
  if (!to) return refuse('Stairs have to lead to a map in this table’s library.')
  if (to === shown) return refuse('Stairs can’t lead to the map they are on.')
  if (shown.stairs.length >= MAX_STAIRS) return refuse(`That is ${MAX_STAIRS} stairs on one map.`)
  const stair: Stair = {
    id: randomUUID(),
    x: fraction(given.x),
    y: fraction(given.y),
    toSceneId: to.id,
    direction: directionOf(given.direction),
    label: plainText(given.label, MAX_SIGN).trim() || 'Stairs',
  }
  shown.stairs.push(stair)
  return { ok: true, stair }
}

function directionOf(given: unknown): StairDirection {
  return given === 'up' || given === 'down' ? given : 'across'
}

export function removeStair(room: Room, id: string): Answer {
  const { stairs } = shownScene(room)
  const at = stairs.findIndex((stair) => stair.id === id)
  if (at < 0) return NO_STAIRS
  stairs.splice(at, 1)
  return { ok: true }
}

/** Takes the party through, and the table with it. The GM's creatures stay where they are. */
export function useStair(room: Room, id: string): Answer<{ scene: Scene; brought: number }> {
  const left = shownScene(room)
  const stair = findStair(left, id)
  if (!stair) return NO_STAIRS
  const party = room.tokens.filter((token) => token.seatId)
  const staying = room.tokens.filter((token) => !token.seatId)
  const to = findScene(room, stair.toSceneId)
  if (!to) return refuse('That map isn’t in this table’s library.')

  // They leave first, or the map left behind would be stored with them on it.
  room.tokens = staying
  showScene(room, to.id)
  const landing = landingOf(to, left, stair)
  const tall = heightOf(room.id, room)
  const from = vantage(pointInWidths(landing, tall), sceneryOf(room, tall).solid, LANDING_RING)
  party.forEach((token, i) => {
    const angle = (i / party.length) * 2 * Math.PI
    const [x, y] = [Math.cos(angle), Math.sin(angle)]
    const free = party.length > 1 ? clearFor(from, x, y, LANDING_RING) : 0
    // In a narrow stairwell they stand closer, or they would see what lies behind its walls.
    const away = free < LANDING_RING ? free / 2 : free
    land(token, { x: landing.x + x * away, y: landing.y + (y * away) / tall })
  })
  arrive(room, party)
  return { ok: true, scene: to, brought: party.length }
}

/** Sends one token through while the table stays. It lands even on a map that is full. */
export function sendToken(
  room: Room,
  tokenId: string,
  stairId: string,
): Answer<{ token: Token; to: string; direction: StairDirection }> {
  const shown = shownScene(room)
  const stair = findStair(shown, stairId)
  if (!stair) return NO_STAIRS
  const token = room.tokens.find(({ id }) => id === tokenId)
  if (!token) return refuse('That token isn’t on this map.')
  const to = findScene(room, stair.toSceneId)
  if (!to || to === shown) return refuse('Those stairs don’t lead anywhere any more.')
  removeToken(room, tokenId)
  land(token, landingOf(to, shown, stair))
  arrive(to, [token])
  return { ok: true, token, to: to.label, direction: directionOf(stair.direction) }
}

/** Players see a sign, never where it leads. */
export function stairsFor(room: Room, forGM: boolean): StairView[] {
  const { stairs } = shownScene(room)
  if (forGM) return stairs
  return stairs.map(({ id, x, y, label, direction }) => ({
    id,
    x,
    y,
    label,
    direction: directionOf(direction),
  }))
}

function findStair(scene: Scene, id: string): Stair | undefined {
  return scene.stairs.find((stair) => stair.id === id)
}

/**
 * The other end: the first stairs that lead back, else the same place on the other map. Where several staircases join
 * the same floors, it is the nearest.
 */
function landingOf(to: Scene, from: Scene, stair: Stair): Point {
  const back = to.stairs.filter(({ toSceneId }) => toSceneId === from.id)
  const away = ({ x, y }: Point) => distance(x, y, stair.x, stair.y)
  const ways = from.stairs.filter(({ toSceneId }) => toSceneId === to.id)
  if (ways.length > 1) back.sort((one, other) => away(one) - away(other))
  return back[0] ?? stair
}

/** A hero takes the place of their token that was prepared there or left behind. Their other tokens stay. */
function arrive({ tokens }: Pick<Room, 'tokens'>, arriving: Token[]): void {
  const isArriving = (one: Token) =>
    arriving.some(({ seatId, label }) => seatId === one.seatId && label === one.label)
  const others = tokens.filter((one) => !one.seatId || !isArriving(one))
  tokens.splice(0, tokens.length, ...others, ...arriving)
}

function land(token: Token, { x, y }: Point): void {
  token.x = clamp(x, 0, 1)
  token.y = clamp(y, 0, 1)
}
