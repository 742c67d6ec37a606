// What a creature's senses are. A game system says so in the `vision` of any catalog entry: a species, a
// spell, a condition. Which entries apply to whom is worked out by the table.

import { isRecord, number } from '../../ground/input/read.ts'
import type { Feet, Fraction, Grid } from '../../protocol/index.ts'
import { DEFAULT_GRID } from '../tables/room.ts'
import type { Eyes } from './vision.ts'

export interface Senses {
  /** How far it sees without light. */
  darkvision: Feet
  /** How far it sees without light, the invisible included. */
  truesight: Feet
  seeInvisible: boolean
  blind: boolean
  invisible: boolean
}

export function visionOf(entry: Record<string, unknown> | null | undefined): Senses | null {
  const vision = entry?.vision
  if (!isRecord(vision)) return null
  return {
    darkvision: Math.max(number(vision.darkvision) ?? 0, 0),
    truesight: Math.max(number(vision.truesight) ?? 0, 0),
    seeInvisible: vision.seeInvisible === true,
    blind: vision.blind === true,
    invisible: vision.invisible === true,
  }
}

/** All of them together. No entry takes away what another gives. */
export function sensesFrom(entries: readonly Record<string, unknown>[]): Senses {
  const senses: Senses = {
    darkvision: 0,
    truesight: 0,
    seeInvisible: false,
    blind: false,
    invisible: false,
  }
  for (const entry of entries) {
    const vision = visionOf(entry)
    if (!vision) continue
    senses.darkvision = Math.max(senses.darkvision, vision.darkvision)
    senses.truesight = Math.max(senses.truesight, vision.truesight)
    senses.seeInvisible ||= vision.seeInvisible || vision.truesight > 0
    senses.blind ||= vision.blind
    senses.invisible ||= vision.invisible
  }
  return senses
}

/** In widths of the map, down as well as across. */
export function feetToFraction(feet: Feet, grid: Grid | null): Fraction {
  const square = number(grid?.feet) || DEFAULT_GRID.feet
  return feet / (square * squaresAcross(grid))
}

/** Also where a damaged save has no number. */
export function squaresAcross(grid: Grid | null): number {
  return number(grid?.squares) || DEFAULT_GRID.squares
}

export function viewerFrom(senses: Senses, grid: Grid | null): Eyes {
  return {
    sight: senses.blind ? 0 : null,
    darkvision: feetToFraction(Math.max(senses.darkvision, senses.truesight), grid),
    seeInvisible: senses.seeInvisible,
    blind: senses.blind,
  }
}
