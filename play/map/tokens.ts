// What stands on a map. Every operation takes the surface that it changes: the table itself, or a stored map.
import { randomUUID } from 'node:crypto'
import { clamp, fraction, number, text, type Untrusted } from '../../ground/input/read.ts'
import { fitting, isColor, isNumber, matching } from '../../ground/input/shape.ts'
import {
  type Answer,
  MAX_TOKEN_SIZE,
  NEW_TOKEN_SIZES,
  refuse,
  type Token,
} from '../../protocol/index.ts'
import { tokenLabel } from '../tables/combatants.ts'
import type { Seat, Surface } from '../tables/room.ts'

export const MAX_TOKENS = 200
const MAX_ID = 64
/** Above or below the floor, in the game's own unit of distance. */
const MAX_ELEVATION = 9999
/** In widths of the map. */
const MAX_SIGHT = 2
const DEFAULT_COLOR = '#d4a932'

const isSymbol = matching(/^[a-z][a-z0-9-]{0,23}$/)
/** The pictures that we name are far shorter. */
const isArt = matching(/^token-[a-z0-9-]{1,100}\.(?:png|jpg|gif|webp)$/)

type Tokens = Pick<Surface, 'tokens'>

export function addToken(surface: Tokens, given: Untrusted): Answer<{ token: Token }> {
  if (surface.tokens.length >= MAX_TOKENS) {
    return refuse('That’s as many tokens as one map will take.')
  }
  const size = NEW_TOKEN_SIZES.find((squares) => squares === given.size) ?? 1
  const token: Token = {
    id: randomUUID(),
    label: tokenLabel(given.label),
    color: fitting(given.color, isColor) ?? DEFAULT_COLOR,
    x: fraction(given.x),
    y: fraction(given.y),
    size,
    seatId: idOrNone(given.seatId),
    creatureId: idOrNone(given.creatureId),
    combatantId: idOrNone(given.combatantId),
    elevation: Math.round(
      clamp(fitting(given.elevation, isNumber) ?? 0, -MAX_ELEVATION, MAX_ELEVATION),
    ),
    baseSize: size,
    hp: fitting(given.hp, isNumber),
    maxHp: fitting(given.maxHp, isNumber),
    sight: reach(given.sight),
    darkvision: reach(given.darkvision) ?? 0,
    symbol: fitting(given.symbol, isSymbol),
    art: fitting(given.art, isArt),
  }
  surface.tokens.push(token)
  return { ok: true, token }
}

export function moveToken(
  surface: Tokens,
  id: string,
  x: unknown,
  y: unknown,
): Answer<{ token: Token }> {
  const token = findToken(surface, id)
  if (!token) return refuse('That token isn’t on the map any more.')
  token.x = fraction(x)
  token.y = fraction(y)
  return { ok: true, token }
}

/** Takes a token off the map and answers it. */
export function removeToken(surface: Tokens, id: string): Token | null {
  const at = surface.tokens.findIndex((token) => token.id === id)
  return at < 0 ? null : (surface.tokens.splice(at, 1)[0] ?? null)
}

/** A GM moves everything, a player what belongs to their own seat. */
export function mayMove(surface: Tokens, seat: Seat, id: string): boolean {
  return seat.isGM || findToken(surface, id)?.seatId === seat.id
}

/** `allowed` are the sizes that something has given a player; null for a GM, who needs no spell. */
export function setTokenSize(
  surface: Tokens,
  id: string,
  size: unknown,
  allowed: readonly number[] | null,
): Answer<{ token: Token }> {
  const token = findToken(surface, id)
  if (!token) return refuse('That token isn’t on this map.')
  const squares = Math.round(number(size) ?? 0)
  if (squares < 1 || squares > MAX_TOKEN_SIZE) {
    return refuse('A token is between one and eight squares across.')
  }
  if (allowed && !allowed.includes(squares)) {
    return refuse('Nothing is making you that size. A spell or a potion has to do it — ask the GM.')
  }
  // Tokens of older saves don't know their natural size yet.
  token.baseSize ??= token.size || 1
  token.size = squares
  if (allowed && squares !== token.baseSize) token.sizeLent = true
  else delete token.sizeLent
  return { ok: true, token }
}

export function setTokenElevation(
  surface: Tokens,
  id: string,
  feet: unknown,
): Answer<{ token: Token }> {
  const token = findToken(surface, id)
  if (!token) return refuse('That token isn’t on this map.')
  const height = number(feet)
  if (height === null || Math.abs(Math.round(height)) > MAX_ELEVATION) {
    return refuse('That isn’t a height.')
  }
  token.elevation = Math.round(height)
  return { ok: true, token }
}

function findToken(surface: Tokens, id: string): Token | undefined {
  return surface.tokens.find((token) => token.id === id)
}

function reach(value: unknown): number | null {
  const read = fitting(value, isNumber)
  return read === null ? null : clamp(read, 0, MAX_SIGHT)
}

function idOrNone(value: unknown): string | null {
  return text(value, MAX_ID) || null
}
