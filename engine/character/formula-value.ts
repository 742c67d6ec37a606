// Evaluates a pack's formulas for a character. A name the character lacks counts as 0.
import { collectVariables, evaluate } from '../formula/evaluate.ts'
import { FormulaError } from '../formula/parse.ts'
import { own } from '../records.ts'
import type { FormulaNode, Scope } from '../types.ts'

export type FormulaResult = { value: number; error: null } | { value: null; error: string }

/**
 * The number a formula comes to (true is 1, false is 0), or the sentence it failed with. Names in
 * `front` hide those of the scope behind them.
 */
export function evaluateNumber(ast: FormulaNode, scope: Scope, front?: Scope): FormulaResult {
  try {
    const names = front ? namesRead(ast, front, scope) : scope
    const value = Number(evaluate(ast, names, { onMissing: 'zero' }))
    // An overflow would spread: a maximum without end, a bar that is never full.
    if (!Number.isFinite(value)) {
      return { value: null, error: "the result is a number that isn't usable" }
    }
    return { value: value + 0, error: null }
  } catch (error) {
    if (error instanceof FormulaError) return { value: null, error: error.message }
    throw error
  }
}

export function numberFrom(
  ast: FormulaNode,
  fallback: number,
  scope: Scope,
  front?: Scope,
): number {
  return evaluateNumber(ast, scope, front).value ?? fallback
}

/** False when the formula fails. */
export function isTrueFor(ast: FormulaNode, scope: Scope, front?: Scope): boolean {
  return numberFrom(ast, 0, scope, front) !== 0
}

const rootsOf = new WeakMap<FormulaNode, readonly string[]>()

/** Just what the formula reads: a character has hundreds of names, and a sheet hundreds of row formulas. */
function namesRead(ast: FormulaNode, front: Scope, back: Scope): Scope {
  let roots = rootsOf.get(ast)
  if (!roots) {
    roots = [...new Set([...collectVariables(ast)].map((name) => name.split('.', 1)[0] ?? name))]
    rootsOf.set(ast, roots)
  }
  const names: Scope = Object.create(null)
  for (const root of roots) names[root] = Object.hasOwn(front, root) ? front[root] : own(back, root)
  return names
}
