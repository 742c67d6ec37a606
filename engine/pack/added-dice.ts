// A roll takes the dice out of its text, adds them all up and works out what is left as one number. So
// "1d20 - 1d4" rolls both and adds them, which nobody who wrote that would expect.
import { FormulaError, parse } from '../formula/parse.ts'
import { DICE_IN_TEXT } from '../terms.ts'
import type { FormulaNode, PathStep } from '../types.ts'
import type { Reporter } from './problems.ts'

/** No name of a pack looks like this. Each die term becomes one of its own length. */
const MARK = /^\$+$/

export function markDice(taken: string): string {
  return '$'.repeat(taken.length)
}

/** `marked` is the formula with its placeholders replaced by text of the same length that can be parsed. */
export function warnOfDiceNotAdded(
  formula: string,
  marked: string,
  label: string,
  path: readonly PathStep[],
  reporter: Reporter,
): void {
  const terms: string[] = []
  const tree = readMarked(marked.replace(DICE_IN_TEXT, markDice))
  if (!tree) return
  collectHeld(tree, true, (at, length) => terms.push(`"${formula.slice(at, at + length)}"`))
  if (terms.length === 0) return
  reporter.warn(
    path,
    `${label} always adds ${terms.join(' and ')}, whatever the formula does with it`,
    'dice can only be added up -- keep them out of choices, functions and any operator but "+"',
  )
}

/** Null for dice that touch a number, "2{damage}". Such a roll fails in words when somebody makes it. */
function readMarked(text: string): FormulaNode | null {
  try {
    return parse(text)
  } catch (error) {
    if (error instanceof FormulaError) return null
    throw error
  }
}

/** Finds the dice that stand anywhere but in a plain sum. */
function collectHeld(
  node: FormulaNode,
  isAdded: boolean,
  found: (position: number, length: number) => void,
): void {
  switch (node.type) {
    case 'number':
      break
    case 'variable':
      if (!isAdded && MARK.test(node.name)) found(node.position, node.name.length)
      break
    case 'unary':
      collectHeld(node.argument, isAdded && node.operator === '+', found)
      break
    case 'binary': {
      const isSum = isAdded && node.operator === '+'
      collectHeld(node.left, isSum || (isAdded && node.operator === '-'), found)
      collectHeld(node.right, isSum, found)
      break
    }
    case 'conditional':
      for (const part of [node.condition, node.whenTrue, node.whenFalse]) {
        collectHeld(part, false, found)
      }
      break
    case 'call':
      for (const argument of node.args) collectHeld(argument, false, found)
  }
}
