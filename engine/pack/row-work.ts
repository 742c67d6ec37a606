// What a list costs a sheet that is full: each row shows its entry and its tags, and makes every roll.
import type { ColumnCondition, Pack, PackList } from '../types.ts'
import { type CatalogSize, SHORT_TEXT, sizeOf, TEXT_STEP } from './budget.ts'
import { own } from './checks.ts'
import type { Reporter } from './problems.ts'

/**
 * Charges each list for one row's steps times its maxRows, so a row of 50 steps with maxRows 200
 * costs 10000. The answer of spend isn't used, so a refusal for one list doesn't keep the next
 * from being charged.
 */
export function spendOnRows(
  { lists, catalogs }: Pick<Pack, 'lists' | 'catalogs'>,
  reporter: Reporter,
): void {
  // No catalog, or one that the pack doesn't have, is sized like an empty catalog.
  const sizeIn = (catalog: string | null) => sizeOf((catalog && own(catalogs, catalog)) || [])
  for (const list of lists) {
    const { at, key, catalog, tags, maxRows } = list
    const steps = stepsOfRow(list, sizeIn(catalog), sizeIn(tags?.catalog ?? null))
    reporter.spend(maxRows * steps, ['lists', at], `list "${key}"`)
  }
}

function stepsOfRow(list: PackList, entries: CatalogSize, tagEntries: CatalogSize): number {
  const tags = list.tags?.max ?? 0
  let steps = entries.largest + tags * tagEntries.largest + (list.tags?.replaces.length ?? 0)
  // Filled while walking the columns and read by the rolls further down, so the columns have to
  // come first.
  const diceIn = new Map<string, number>()
  for (const { key, default: usual } of list.columns) {
    const length = typeof usual === 'string' ? usual.length : 0
    steps += 1 + tags + length / TEXT_STEP
    const longest = Math.max(entries.texts.get(key) ?? 0, tagEntries.texts.get(key) ?? 0)
    // A cell counts as the longest text it may start with: the column's default or a text from
    // either catalog, but never less than SHORT_TEXT.
    diceIn.set(key, Math.max(SHORT_TEXT, length, longest))
  }
  for (const { is, where } of list.provides) {
    steps += 1 + tags + (is?.length ?? 0) + valuesIn(where)
  }
  for (const { formula } of list.rowDerived) steps += 1 + formula.length / TEXT_STEP
  for (const { formula, placeholders, scaleDice, also, leastDice, damage } of list.rolls) {
    // Roll formulas count in full, not divided by TEXT_STEP as those of rowDerived are.
    steps += formula.length
    if (leastDice) steps += leastDice.count.formula.length + leastDice.sides.formula.length
    const added = [scaleDice?.column, also?.dice, also?.more]
    for (const column of [...placeholders, ...added]) steps += diceIn.get(column ?? '') ?? 0
    if (damage) steps += tags * (tagEntries.texts.get('dice') ?? 0)
  }
  return steps
}

function valuesIn(conditions: readonly ColumnCondition[] | null): number {
  return (conditions ?? []).reduce((sum, { values }) => sum + values.length, 0)
}
