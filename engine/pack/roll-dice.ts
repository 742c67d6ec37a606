// What a row's roll may do with dice beside its formula: more of them for a spell cast higher, others of a
// second kind, and a least that they never roll below.
import type { ListRoll } from '../types.ts'
import { isRecord } from './checks.ts'
import { isColumn, isGiven, type ListContext } from './columns.ts'
import { readFormula } from './formulas.ts'

type Raw = Record<string, unknown>
type Path = readonly (string | number)[]

/** The dice a spell gains for each level it is cast above its own. */
export function readScaleDice(
  written: unknown,
  roll: string,
  rollPath: Path,
  { columns, reporter }: ListContext,
): ListRoll['scaleDice'] {
  if (written === undefined) return null
  const path = [...rollPath, 'scaleDice']
  const { column, times = 0 }: Raw = isRecord(written) ? written : {}
  if (!isColumn(columns, column, 'dice')) {
    reporter.error(path, `roll "${roll}": scaleDice.column must be a dice column`)
    return null
  }
  const formula = readFormula(times, {
    reporter,
    path: [...path, 'times'],
    label: `roll "${roll}" scaleDice`,
    caret: false,
  })
  return (
    formula && { column, times: formula.formula, ast: formula.ast, variables: formula.variables }
  )
}

/** Dice of a second kind of damage, which a resistance to the first doesn't touch. */
export function readAlso(
  written: unknown,
  roll: string,
  rollPath: Path,
  { columns, reporter }: ListContext,
): ListRoll['also'] {
  if (written === undefined) return null
  const path = [...rollPath, 'also']
  const { dice, type, more }: Raw = isRecord(written) ? written : {}
  if (!isColumn(columns, dice, 'dice') || !isColumn(columns, type, 'select', 'text')) {
    reporter.error(
      path,
      `roll "${roll}": also needs "dice", a dice column, and "type", a select or text column`,
    )
    return null
  }
  if (isGiven(more) && !isColumn(columns, more, 'dice')) {
    reporter.error([...path, 'more'], `roll "${roll}": also.more must be a dice column`)
    return null
  }
  return { dice, type, more: isColumn(columns, more, 'dice') ? more : null }
}

/** Dice that grow with a character: no formula could change the sides of those in a column. */
export function readLeastDice(
  written: unknown,
  roll: string,
  rollPath: Path,
  { reporter }: ListContext,
): ListRoll['leastDice'] {
  if (written === undefined) return null
  const path = [...rollPath, 'leastDice']
  const { count: many = 1, sides: faces = 0 }: Raw = isRecord(written) ? written : {}
  const read = (member: string, formula: unknown) =>
    readFormula(formula, {
      reporter,
      path: [...path, member],
      label: `roll "${roll}" leastDice`,
      caret: false,
    })
  const count = read('count', many)
  const sides = read('sides', faces)
  return count && sides && { count, sides }
}
