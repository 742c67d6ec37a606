import type { MapEffect } from '../../../protocol/index.ts'
import { CastRing } from './CastRing.ts'
import { fxPalette, lookOf } from './fxPalette.ts'
import { ImpactFlash } from './ImpactFlash.ts'
import { Projectile } from './Projectile.ts'
import type { Measure, Piece, Point } from './piece.ts'
import { StillMark } from './StillMark.ts'
import { SwingArc } from './SwingArc.ts'
import { travelTime } from './travelTime.ts'

const VOLLEY = [0, 0.09, 0.18]

interface Manner {
  light: boolean
  /** Nothing may move. */
  still: boolean
}

/** All that is drawn of an attack on a map of this size: nothing if this seat can't see where it begins. */
export function piecesOf(
  effect: MapEffect,
  size: { w: number; h: number },
  { light, still }: Manner,
): Piece[] {
  const { kind, variant } = effect
  const place = (end: MapEffect['from']): Point | null =>
    end && { x: end.x * size.w, y: end.y * size.h }
  const from = place(effect.from)
  const to = place(effect.to)
  if (!from) return []
  const measure: Measure = { unit: Math.max(size.w, size.h) / 30, light }
  const look = lookOf(effect)
  if (still) return [new StillMark(look, from, to ?? from, measure.unit)]
  if (kind === 'swing') return [new SwingArc(from, to, measure)]
  if (kind === 'cast') return [new CastRing(from, measure)]
  // What flies where this seat can't see bursts where it began.
  if (!to) return [new ImpactFlash(look, from, measure, kind === 'fireball')]

  const flight = { kind, variant, from, to, travel: travelTime(kind, effect.from, effect.to) }
  if (kind === 'missile') {
    return VOLLEY.map((delay) => new Projectile({ ...flight, delay, wobble: 0.9 }, measure))
  }
  const shot = new Projectile(flight, measure)
  if (kind !== 'bullet') return [shot]
  const muzzle = { ...measure, unit: measure.unit * 0.45 }
  return [shot, new ImpactFlash(fxPalette.bullet, from, muzzle)]
}
