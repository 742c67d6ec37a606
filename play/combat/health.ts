// How hurt a creature looks, and how far it reaches. Players get these words and colours in place of
// a monster's numbers.

import { number } from '../../ground/input/read.ts'
import type { HealthBand, HealthStep } from '../../protocol/index.ts'
import { numberOf } from './formula.ts'
import type { CombatRules } from './types.ts'

export function healthBand(rules: CombatRules | null, hp: number, maxHp: number): HealthBand {
  const scope = { hp, maxHp }
  const band = rules?.health?.find(({ when }) => numberOf(when, scope) !== 0)
  if (band) return { name: band.name, color: band.color }
  if (hp <= 0) return { name: 'Down', color: '#8b8794' }
  if (rules && numberOf(rules.bloodied, scope) !== 0) return { name: 'Bloodied', color: '#e2635d' }
  if (hp < maxHp) return { name: 'Hurt', color: '#e0c33c' }
  return { name: 'Unhurt', color: '#55c07e' }
}

export function healthWord(rules: CombatRules | null, hp: number, maxHp: number): string {
  return healthBand(rules, hp, maxHp).name
}

/**
 * Feet, or null where the game doesn't speak of reach. `own` is what the creature's stat block says, 0 where
 * it says nothing.
 */
export function reachOf(rules: CombatRules | null, size: unknown, own = 0): number | null {
  if (!rules?.reach) return null
  const feet = numberOf(rules.reach, { size: number(size) || 1, reach: own })
  return feet > 0 ? feet : null
}

/** Up to here every hit point is looked at; a sheet may claim billions of them. */
const EXACT_UP_TO = 4000
/** Parts that a longer scale is sampled in. */
const SAMPLES = 256
/** Bands looked for between two samples that differ. */
const MAX_BETWEEN = 16

/** Counts only for the very rules it was made from: a reloaded game system has new ones. */
const scales = new Map<string, { rules: CombatRules; scale: HealthStep[] }>()
const MAX_SCALES = 500

/** The band of every whole value from 0 to the maximum. Without a cache key nothing is remembered. */
export function healthScale(
  rules: CombatRules | null,
  max: number,
  cacheKey: string | null,
): HealthStep[] | null {
  if (!rules || !(max > 0)) return null
  if (cacheKey === null) return buildScale(rules, max)
  const key = `${cacheKey}:${max}`
  const known = scales.get(key)
  if (known?.rules === rules) return known.scale
  const scale = buildScale(rules, max)
  if (scales.size > MAX_SCALES) scales.clear()
  scales.set(key, { rules, scale })
  return scale
}

function buildScale(rules: CombatRules, max: number): HealthStep[] {
  const bandAt = (hp: number) => healthBand(rules, hp, max)
  let step: HealthStep = { from: 0, upTo: 0, ...bandAt(0) }
  const scale = [step]
  for (const sample of samplesUpTo(Math.min(Math.floor(max), Number.MAX_SAFE_INTEGER))) {
    const band = bandAt(sample)
    for (let found = 0; !isSame(band, step); found++) {
      const from = found < MAX_BETWEEN ? nextBand(bandAt, step, sample) : sample
      step.upTo = from - 1
      step = { from, upTo: from, ...bandAt(from) }
      scale.push(step)
    }
    step.upTo = sample
  }
  return scale
}

/** Rising, from 1 to the last value: all of them, or beyond the exact part those near either end. */
function samplesUpTo(last: number): number[] {
  const samples = new Set<number>()
  for (let hp = 1; hp <= Math.min(last, EXACT_UP_TO); hp++) samples.add(hp)
  if (last > EXACT_UP_TO) {
    for (let part = 1; part <= SAMPLES; part++) samples.add(Math.floor((last / SAMPLES) * part))
    for (let away = 1; away < last; away *= 2) samples.add(away).add(last - away)
    samples.add(last)
  }
  return [...samples].sort((a, b) => a - b)
}

/** Where the step's band ends on the way to a sample that has another one. */
function nextBand(bandAt: (hp: number) => HealthBand, step: HealthStep, sample: number): number {
  let inside = step.upTo
  let outside = sample
  while (outside - inside > 1) {
    const middle = Math.floor((inside + outside) / 2)
    if (isSame(bandAt(middle), step)) inside = middle
    else outside = middle
  }
  return outside
}

function isSame(a: HealthBand, b: HealthBand): boolean {
  return a.name === b.name && a.color === b.color
}
