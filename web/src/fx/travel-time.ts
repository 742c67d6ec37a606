import type { Fx, FxKind } from '../../../protocol/index.ts'

export const projectileSpeeds: Partial<Record<FxKind, number>> = {
  fireball: 0.8,
  arrow: 1.6,
  bullet: 3,
  missile: 1.1,
  bolt: 1.3,
}

/** A map is 30 units wide, and a projectile of speed 1 flies 14 of them a second. */
export const UNITS = 30
const UNITS_PER_SECOND = 14
const SHORTEST = 0.18
const LONGEST = 0.9

/** Seconds until a flying effect lands; 0 for what doesn't fly, or flies where nobody sees. */
export function travelTime(kind: FxKind, from: Fx['from'], to: Fx['to']): number {
  const speed = projectileSpeeds[kind]
  if (!speed || !from || !to) return 0
  const distance = Math.hypot(to.x - from.x, to.y - from.y) * UNITS
  return Math.min(LONGEST, Math.max(SHORTEST, distance / UNITS_PER_SECOND / speed))
}
