// Columns of a class table as formulas. A formula can't look a number up in a table, so it asks from the
// top level down: "level >= 17 ? 6 : level >= 9 ? 4 : 2".
import type { ClassFact } from './facts.ts'

/** A formula for values that stand at level 1, 2, 3 and so on. */
export function byLevel(values: readonly number[], level = 'level'): string {
  let formula = String(values[0] ?? 0)
  values.forEach((value, at) => {
    if (at > 0 && value !== values[at - 1])
      formula = `${level} >= ${at + 1} ? ${value} : ${formula}`
  })
  return formula
}

/** One column of a class's table; levels without a value count 0, dice count their number or sides. */
export function column(
  of: ClassFact,
  name: string,
  read: 'value' | 'count' | 'sides' = 'value',
): number[] {
  return of.levels.map((row) => {
    const value = row[name]
    if (typeof value !== 'string') return Number(value ?? 0)
    const [count, sides] = value.split('d')
    return Number(read === 'sides' ? sides : count || 1)
  })
}

/** A formula that differs by class: classes with the same column share one branch, the rest get 0. */
export function byClass(
  classes: readonly ClassFact[],
  values: (of: ClassFact) => number[],
): string {
  const branches = new Map<string, string[]>()
  for (const of of classes) {
    const formula = byLevel(values(of))
    if (formula === '0') continue
    branches.set(formula, [...(branches.get(formula) ?? []), `class.${of.key}`])
  }
  return [...branches].reduceRight(
    (rest, [formula, owners]) => `${owners.join(' || ')} ? (${formula}) : ${rest}`,
    '0',
  )
}
