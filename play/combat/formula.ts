import { evaluateFormula, FormulaError } from '../../engine/index.ts'
import type { FormulaNode, Scope } from '../../engine/types.ts'

/** What a combat formula comes to. A name it isn't given reads as 0, and so does one that fails. */
export function numberOf(node: FormulaNode, scope: Scope): number {
  try {
    const value = Number(evaluateFormula(node, scope, { onMissing: 'zero' }))
    return Number.isFinite(value) ? value : 0
  } catch (fault) {
    if (fault instanceof FormulaError) return 0
    throw fault
  }
}
