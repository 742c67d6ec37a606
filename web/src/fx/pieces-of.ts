import { FX_KINDS, type Fx } from '../../../protocol/index.ts'
import { CastRing } from './cast-ring.ts'
import { fxPalette, lookOf } from './fx-palette.ts'
import { ImpactFlash } from './impact-flash.ts'
import type { Measure, Piece, Point } from './piece.ts'
import { Projectile } from './projectile.ts'
import { StillMark } from './still-mark.ts'
import { SwingArc } from './swing-arc.ts'
import { travelTime, UNITS } from './travel-time.ts'

/** In pixels. Tokens keep their size however large the map is, so a blade must still go round one, and not far off. */
const SMALLEST_UNIT = 20
const LARGEST_UNIT = 40
/** How many units of the map a blade reaches. */
const REACH = 3.2

const VOLLEY = [0, 0.09, 0.18]

interface Manner {
  light: boolean
  /** Nothing may move. */
  still: boolean
}

/** All that is drawn of an attack on a map of this size: nothing if this seat can't see where it begins. */
export function piecesOf(
  effect: Fx,
  size: { w: number; h: number },
  { light, still }: Manner,
): Piece[] {
  const { variant } = effect
  // A game may be hosted by a newer version than this page.
  const kind = FX_KINDS.includes(effect.kind) ? effect.kind : 'bolt'
  const place = (end: Fx['from']): Point | null => end && { x: end.x * size.w, y: end.y * size.h }
  const from = place(effect.from)
  const to = place(effect.to)
  if (!from) return []
  const mapUnit = Math.max(size.w, size.h) / UNITS
  const unit = Math.min(LARGEST_UNIT, Math.max(SMALLEST_UNIT, mapUnit))
  const measure: Measure = { unit, light }
  const look = lookOf({ kind, variant })
  if (still) return [new StillMark(look, from, to ?? from, unit)]
  if (kind === 'swing') {
    const meets = to !== null && Math.hypot(to.x - from.x, to.y - from.y) < REACH * mapUnit
    return [new SwingArc(from, to, meets, measure)]
  }
  if (kind === 'cast') return [new CastRing(from, measure)]
  // What flies where this seat can't see bursts where it began.
  if (!to) return [new ImpactFlash(look, from, measure, kind === 'fireball')]

  const flight = { kind, variant, from, to, travel: travelTime(kind, effect.from, effect.to) }
  if (kind === 'missile') {
    return VOLLEY.map((delay) => new Projectile({ ...flight, delay, wobble: 0.9 }, measure))
  }
  const shot = new Projectile(flight, measure)
  if (kind !== 'bullet') return [shot]
  const muzzle = { ...measure, unit: unit * 0.45 }
  return [shot, new ImpactFlash(fxPalette.bullet, from, muzzle)]
}
