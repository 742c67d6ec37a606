// The dice of a row's roll as text: how often they count, what a higher level adds, and which of them are of
// a second kind.
import { DICE_EXPRESSION, DICE_IN_TEXT } from '../terms.ts'
import type { DamagePart, Keyed, ListRoll, Scope } from '../types.ts'
import { numberFrom } from './formula-value.ts'
import { plainDecimal, roundDown } from './numbers.ts'
import { textOf } from './text.ts'

/** The most times that casting higher repeats a spell's extra dice. */
const MAX_UPCAST = 9

/** One die term, or a flat number. */
const ONE_TERM = /^(\d*)(?:d(\d+))?$/i

export interface Dice {
  count: number
  sides: number
}

/** Dice that keep only some of themselves stay as they are, and so do flat numbers. */
export function multiplyDice(text: string, times: number): string {
  if (times === 1) return text
  return text.replace(DICE_IN_TEXT, (term, count: string, sides: string, keep?: string) =>
    keep ? term : `${plainDecimal(Number(count || 1) * times)}d${sides}`,
  )
}

/** What the row's dice give way to, or null while the roll names none. */
export function leastDice({ leastDice }: ListRoll, character: Scope, row: Scope): Dice | null {
  if (!leastDice) return null
  const count = roundDown(numberFrom(leastDice.count.ast, 0, character, row))
  const sides = roundDown(numberFrom(leastDice.sides.ast, 0, character, row))
  return count > 0 && sides > 1 ? { count, sides } : null
}

/** The dice that can roll higher. A sum of several terms stays as it is. */
export function atLeast(dice: string, least: Dice | null): string {
  const own = least && ONE_TERM.exec(dice)
  if (!own) return dice
  const [, count, sides] = own
  const highest = Number(count || 1) * Number(sides ?? 1)
  return highest < least.count * least.sides ? `${least.count}d${least.sides}` : dice
}

/** How many levels above its own a spell is cast. */
export function levelsAbove({ scaleDice }: ListRoll, character: Scope, row: Scope): number {
  const levels = scaleDice ? roundDown(numberFrom(scaleDice.ast, 0, character, row)) : 0
  return Math.min(Math.max(levels, 0), MAX_UPCAST)
}

export function scaledDice(
  column: string | null | undefined,
  values: Keyed<unknown>,
  times: number,
): string {
  const dice = column ? diceIn(values, column) : ''
  return dice !== '' && times > 0 ? `+${multiplyDice(dice, times)}` : ''
}

/** The dice of the roll's second kind. They stand last, so that their results can be told apart. */
export function secondDice(
  { also }: ListRoll,
  values: Keyed<unknown>,
  levels: number,
): { added: string; parts: DamagePart[] } {
  const dice = also ? diceIn(values, also.dice) : ''
  if (!also || dice === '') return { added: '', parts: [] }
  const added = `+${dice}${scaledDice(also.more, values, levels)}`
  return { added, parts: partOf(textOf(values[also.type]), added) }
}

/** No part for a flat number: it has no dice that could be told apart. */
export function partOf(type: string, dice: string): DamagePart[] {
  const terms = dice.match(DICE_IN_TEXT)?.length ?? 0
  return terms > 0 ? [{ type, terms }] : []
}

function diceIn(values: Keyed<unknown>, column: string): string {
  const dice = textOf(values[column]).trim()
  return DICE_EXPRESSION.test(dice) ? dice : ''
}
