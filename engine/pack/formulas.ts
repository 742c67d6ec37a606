// Formulas that stand somewhere in a block, and how a message names what a pack's author wrote there.
import { collectVariables } from '../formula/evaluate.ts'
import { FormulaError, parse } from '../formula/parse.ts'
import { shown } from '../terms.ts'
import type { Formula, PathStep } from '../types.ts'
import { formulaHint } from './checks.ts'
import type { Reporter } from './problems.ts'

export interface FormulaPlace {
  reporter: Reporter
  path: readonly PathStep[]
  /** Whose formula it is, as a message begins. */
  label: string
  /** Whether the hint shows the formula with a caret under the fault. */
  caret: boolean
}

/**
 * Reads a formula; null when it has a fault, which is reported. A number counts as the text that says
 * it. `arithmetic` is the part of the text that the formula language can read, when it holds dice too.
 */
export function readFormula(
  written: unknown,
  { reporter, path, label, caret }: FormulaPlace,
  arithmetic?: string,
): Formula | null {
  const formula = shown(written)
  try {
    const ast = parse(arithmetic ?? formula)
    return { formula, ast, variables: [...collectVariables(ast)] }
  } catch (error) {
    if (!(error instanceof FormulaError)) throw error
    const hint = caret ? formulaHint(formula, error) : undefined
    reporter.error(path, `${label}: ${error.message}`, hint)
    return null
  }
}

/** A name out of the pack, for a message; one that is missing is said to be none. */
export function named(value: unknown): string {
  return value === undefined ? '(none)' : shown(value)
}
