// The last step of every roll: a text of dice and arithmetic becomes dice terms and one whole number.
import { FormulaError, parse } from '../formula/parse.ts'
import { own } from '../records.ts'
import { DICE_IN_TEXT } from '../terms.ts'
import type { FormulaNode, Keyed, Scope } from '../types.ts'
import { evaluateNumber } from './formula-value.ts'
import { plainDecimal, roundHalfUp } from './numbers.ts'

export interface RollParts {
  notation: string
  dice: string[]
  modifier: number
}

type RollText = { dice: readonly string[] } & (
  | { ast: FormulaNode; error: null }
  | { ast: null; error: string }
)

/**
 * Every die term counts once, whatever stands beside it: a factor or a minus sign before it applies to
 * the 0 that takes its place. Names in `front` hide those of the scope.
 */
export function compileRoll(
  text: string,
  scope: Scope,
  front: Scope,
  swaps: Keyed<string> | null,
): RollParts | { error: string } {
  const read = readRollText(text)
  if (read.error !== null) return { error: read.error }
  const result = evaluateNumber(read.ast, scope, front)
  if (result.error !== null) return { error: result.error }

  const dice = read.dice.map((term) => (swaps && own(swaps, term)) ?? term)
  const modifier = roundHalfUp(result.value)
  return { notation: notationOf(dice, modifier), dice, modifier }
}

function notationOf(dice: readonly string[], modifier: number): string {
  if (dice.length === 0) return plainDecimal(modifier)
  const joined = dice.join('+')
  if (modifier === 0) return joined
  return `${joined}${modifier < 0 ? '-' : '+'}${plainDecimal(Math.abs(modifier))}`
}

// The same few texts come back for every row of every sheet. Long ones, which only a player's own
// tags can make, aren't worth the memory.
const MAX_KEPT = 2000
const MAX_KEPT_LENGTH = 300
const kept = new Map<string, RollText>()

function readRollText(text: string): RollText {
  const known = kept.get(text)
  if (known) return known
  const read = liftDice(text)
  if (text.length <= MAX_KEPT_LENGTH) {
    if (kept.size >= MAX_KEPT) kept.clear()
    kept.set(text, read)
  }
  return read
}

function liftDice(text: string): RollText {
  const dice: string[] = []
  const arithmetic = text.replace(DICE_IN_TEXT, (term) => {
    dice.push(term.toLowerCase())
    return '0'
  })
  try {
    return { dice, ast: parse(arithmetic), error: null }
  } catch (error) {
    if (error instanceof FormulaError) return { dice, ast: null, error: error.message }
    throw error
  }
}
