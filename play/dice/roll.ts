import { randomInt } from 'node:crypto'
import { text } from '../../ground/input/read.ts'
import type { DiceGroup, DiceTerm, Die, RollResult } from '../../protocol/index.ts'

/** Dice in one term. */
export const MAX_DICE = 100
/** Sides of one die. */
export const MAX_SIDES = 1000
/** Characters of a formula, white space not counted. */
const MAX_LENGTH = 100

const TERM = String.raw`(?:\d*d\d+(?:k[hl]\d+)?|\d+)`
const FORMULA = new RegExp(`^[+-]?${TERM}(?:[+-]${TERM})*$`)
const PARTS = /([+-]?)(?:(\d*)d(\d+)(?:(k[hl])(\d+))?|(\d+))/g

/**
 * The one place where dice fall. Answers the whole result or an error, never a part of one. The errors
 * are no sentences: callers put them inside their own.
 */
export function rollFormula(input: unknown): RollResult | { error: string } {
  const received = text(input)
  const formula = received.toLowerCase().replace(/\s+/g, '')
  if (formula === '') return { error: 'empty formula' }
  if (formula.length > MAX_LENGTH) return { error: 'formula too long' }
  if (!FORMULA.test(formula)) return { error: `could not understand "${received}"` }

  const dice: DiceGroup[] = []
  let total = 0
  for (const [, minus, count, sides, keep, kept, flat] of formula.matchAll(PARTS)) {
    const sign = minus === '-' ? -1 : 1
    const group =
      sides === undefined
        ? flatTerm(sign * Number(flat))
        : diceTerm(sign, Number(count || 1), Number(sides), keep, kept)
    if ('error' in group) return group
    total += group.subtotal
    dice.push(group)
  }
  return { formula, dice, total }
}

/** The few words of an error, as a sentence to whoever wanted the roll. */
export function cantRoll(error: string): string {
  return `Can’t roll that: ${error}`
}

function flatTerm(flat: number): DiceGroup {
  return { notation: 'modifier', flat, subtotal: flat }
}

function diceTerm(
  sign: 1 | -1,
  count: number,
  sides: number,
  keep = '',
  kept = '',
): DiceTerm | { error: string } {
  if (count < 1 || count > MAX_DICE) return { error: `dice count must be 1-${MAX_DICE}` }
  if (sides < 2 || sides > MAX_SIDES) return { error: `die must have 2-${MAX_SIDES} sides` }
  if (keep && Number(kept) < 1) return { error: 'keep count must be at least 1' }

  const rolls: Die[] = Array.from({ length: count }, () => ({
    value: randomInt(1, sides + 1),
    dropped: false,
  }))
  if (keep) {
    const bestFirst = rolls.toSorted((a, b) =>
      keep === 'kh' ? b.value - a.value : a.value - b.value,
    )
    for (const die of bestFirst.slice(Number(kept))) die.dropped = true
  }
  const sum = rolls.reduce((so, die) => so + (die.dropped ? 0 : die.value), 0)
  return { notation: `${count}d${sides}${keep}${kept}`, sides, sign, rolls, subtotal: sign * sum }
}
