/*
 * Holds the table of callable functions, each with its argument count and its code; the
 * `satisfies` check makes a name missing from the table, or foreign to `FUNCTION_NAMES`, a type
 * error.
 */
import type { FUNCTION_NAMES } from '../terms.ts'

/**
 * Both bounds are inclusive. The evaluator checks the count before it calls `run`.
 */
export interface FormulaFunction {
  least: number
  most: number
  run(...args: number[]): number
}

/**
 * No argument count exceeds Infinity, so the upper check never fails.
 */
const ANY_NUMBER = Number.POSITIVE_INFINITY

/** Everything a formula can call. The first argument of `if` reaches it as 1 or 0. */
export const FUNCTIONS: ReadonlyMap<string, FormulaFunction> = new Map(
  Object.entries({
    floor: { least: 1, most: 1, run: Math.floor },
    ceil: { least: 1, most: 1, run: Math.ceil },
    round: { least: 1, most: 1, run: Math.round },
    abs: { least: 1, most: 1, run: Math.abs },
    sign: { least: 1, most: 1, run: Math.sign },
    sqrt: { least: 1, most: 1, run: Math.sqrt },
    min: { least: 1, most: ANY_NUMBER, run: Math.min },
    max: { least: 1, most: ANY_NUMBER, run: Math.max },
    pow: { least: 2, most: 2, run: Math.pow },
    clamp: { least: 3, most: 3, run: (x, low, high) => Math.min(Math.max(x, low), high) },
    if: { least: 3, most: 3, run: (test, yes, no) => (test ? yes : no) },
  } satisfies Record<(typeof FUNCTION_NAMES)[number], FormulaFunction>),
)
