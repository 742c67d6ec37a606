// Lists: the repeating tables of a sheet, such as weapons, gear and spells.

import { shown, USUAL_MAX_ROWS } from '../terms.ts'
import type { PackList, RowDerived } from '../types.ts'
import { checkEntryKey, isRecord, numberOr, readList, suggest } from './checks.ts'
import { isReadableName, type ListContext, readColumns } from './columns.ts'
import { readFormula } from './formulas.ts'
import { readListRolls, writtenColumns } from './list-rolls.ts'
import type { Reporter } from './problems.ts'
import { type RowNames, rowNamesOver } from './row-names.ts'
import { checkCounter, checkGrouping, checkQuickToggle, readRecharge } from './row-settings.ts'
import { textOr } from './stats.ts'
import { readListTags } from './tags.ts'
import { readTotals } from './totals.ts'

/**
 * The upper bound for `maxRows`: 500 becomes 200, while 0 is raised to 1.
 */
const MOST_ROWS = 200

/**
 * Reads each list on its own and leaves out those without a usable key or columns. Names inside
 * formulas aren't resolved here, because not every value of the pack is known yet; `checkLists`
 * does that afterwards.
 */
export function readLists(
  raw: Record<string, unknown>,
  reporter: Reporter,
  attributeKeys: readonly string[],
): PackList[] {
  const written = readList(raw, reporter, 'lists')
  // Taken from all lists before the loop, so that a roll can refer to a list that comes later.
  const allColumns = writtenColumns(written)
  const lists: PackList[] = []
  const seen = new Set<string>()
  for (const [at, entry] of written.entries()) {
    if (!checkEntryKey(entry, reporter, 'lists', at)) continue
    const { key, casting, catalogProps } = entry
    const path = ['lists', at]
    if (seen.has(key)) {
      reporter.error([...path, 'key'], `duplicate list "${key}"`)
      continue
    }
    // The key counts as taken even if the list is dropped just below for its columns. A second
    // list with that key is then still a duplicate, which agrees with `writtenColumns` keeping the
    // first.
    seen.add(key)
    if (!Array.isArray(entry.columns) || entry.columns.length === 0) {
      reporter.error(path, `list "${key}" needs a "columns" list`)
      continue
    }
    const place = { key, path, attributeKeys, reporter }
    // The last argument says whether the rows carry tags, in which case a column may not be called
    // `tags`.
    const columns = readColumns(entry.columns, place, entry.tags !== undefined)
    // Columns must be read first, since the rolls, totals and row settings below look up the
    // columns they name in this context.
    const list: ListContext = { ...place, columns }
    const rolls = readListRolls(entry.rolls, list, allColumns)
    const rowDerived = readRowDerived(entry.rowDerived, list)
    const provides = readTotals(entry.provides, list)
    // This call, like those for the quick toggle and the counter, is made only for the problems it
    // reports.
    checkGrouping(entry, list)
    checkQuickToggle(entry, list)
    const recharge = readRecharge(entry, list)
    const tags = readListTags(entry.tags, list)
    checkCounter(entry, list)
    // `at` is the index in the file, which differs from the index in this array once a list has
    // been dropped. Later checks build their paths from it.
    lists.push({
      at,
      key,
      name: textOr(entry.name, key),
      catalog: textOr(entry.catalog, null),
      columns: [...columns.values()],
      rolls,
      rowDerived,
      provides,
      casting: isRecord(casting) ? casting : null,
      tags,
      recharge,
      catalogProps: Array.isArray(catalogProps) ? catalogProps.map(shown) : [],
      maxRows: Math.min(MOST_ROWS, Math.max(1, numberOr(entry.maxRows, USUAL_MAX_ROWS))),
    })
  }
  return lists
}

/** Numbers that each row works out for itself. */
function readRowDerived(written: unknown, list: ListContext): RowDerived[] {
  if (!Array.isArray(written)) return []
  const { reporter } = list
  const values: RowDerived[] = []
  for (const [at, entry] of written.entries()) {
    const path = [...list.path, 'rowDerived', at]
    if (!isRecord(entry) || !isReadableName(entry.key) || typeof entry.formula !== 'string') {
      reporter.error(
        path,
        `rowDerived ${at} of list "${list.key}" needs a usable "key" and a "formula"`,
      )
      continue
    }
    const { key } = entry
    const formula = readFormula(entry.formula, {
      reporter,
      path: [...path, 'formula'],
      label: `list "${list.key}" rowDerived "${key}"`,
      caret: true,
    })
    // A formula that couldn't be read has been reported and its row value is left out, so its key
    // isn't among the names of the row either.
    if (formula) values.push({ at, key, name: textOr(entry.name, key), ...formula })
  }
  return values
}

/** The names that a roll of the list can see from its own row. */
export function listRowVariables({ columns, rowDerived, casting }: PackList): string[] {
  const names: string[] = []
  for (const { key, type } of columns) {
    // Text, select and dice columns add no name. An attribute column `ability` adds `abilityMod`
    // and `abilityValue`, but not `ability` itself.
    if (type === 'number' || type === 'boolean') names.push(key)
    if (type === 'attribute') names.push(`${key}Mod`, `${key}Value`)
  }
  for (const { key } of rowDerived) names.push(key)
  if (casting) names.push('castLevel')
  return names
}

/** Checks what the parts of the lists name, once every value of the pack is known. */
export function checkLists(
  lists: readonly PackList[],
  known: ReadonlySet<string>,
  reporter: Reporter,
): void {
  // One object serves all lists: the pack's values stay, and the row names are exchanged for each
  // list.
  const readable = rowNamesOver(known)
  for (const list of lists) {
    // Must be set before the checks below, or formulas would be judged by the columns of the
    // previous list.
    readable.rows = [new Set(listRowVariables(list))]
    warnOfHiddenValues(list, known, readable, reporter)
    checkRowDerived(list, known, readable, reporter)
    for (const roll of list.rolls) {
      // Pairs each set of names with the member to blame. `leastDice` is there twice because its
      // count and its sides are separate formulas under one member.
      const formulas: [string, readonly string[]][] = [
        ['formula', roll.variables],
        ['diceMultiplier', roll.multiplierVariables],
        ['scaleDice', roll.scaleDice?.variables ?? []],
        ['leastDice', roll.leastDice?.count.variables ?? []],
        ['leastDice', roll.leastDice?.sides.variables ?? []],
      ]
      for (const [member, names] of formulas) {
        for (const name of names) {
          if (readable.has(name)) continue
          reporter.error(
            ['lists', list.at, 'rolls', roll.at, member],
            `list "${list.key}" roll "${roll.key}" refers to "${name}", which is neither a pack value nor a column`,
            suggest(name, readable, reporter),
          )
        }
      }
    }
  }
}

/**
 * A column "level" would quietly give every roll of its list the row's number instead of the
 * character's level.
 */
function warnOfHiddenValues(
  { at: listAt, columns }: PackList,
  known: ReadonlySet<string>,
  readable: RowNames,
  reporter: Reporter,
): void {
  for (const { at, key } of columns) {
    // Asking for a row name as well keeps a text column `level` from being warned about, since
    // formulas can't read it. `find` stops at the first match, so a column gets at most one
    // warning.
    const hidden = [key, `${key}Mod`, `${key}Value`].find(
      (name) => readable.isRowName(name) && known.has(name),
    )
    if (hidden === undefined) continue
    reporter.warn(
      ['lists', listAt, 'columns', at, 'key'],
      `column "${key}" hides the character's own "${hidden}" inside this list's rolls`,
      `rename the column, e.g. "${key}Row"`,
    )
  }
}

/** Row values are worked out in order, so each may read only those before it. */
function checkRowDerived(
  { at: listAt, key: listKey, rowDerived }: PackList,
  known: ReadonlySet<string>,
  readable: RowNames,
  reporter: Reporter,
): void {
  // Starts with every row value and loses each one after its own formula is checked. A value is
  // thus still pending while its own formula is looked at and can't refer to itself, unless the
  // pack has a value of that name.
  const pending = new Set(rowDerived.map(({ key }) => key))
  for (const { at, key, variables } of rowDerived) {
    for (const name of variables) {
      // `readable` holds all row values of the list, so it alone would let a forward reference
      // pass. With `a` as `b + 1` above `b`, `b` is still pending when `a` is checked and gets
      // reported. A name that the pack itself defines is let through.
      const isLater = pending.has(name) && !known.has(name)
      if (readable.has(name) && !isLater) continue
      reporter.error(
        ['lists', listAt, 'rowDerived', at, 'formula'],
        `list "${listKey}" rowDerived "${key}" refers to "${name}", which is neither a pack value, a column, nor an earlier rowDerived`,
        isLater
          ? 'row values are worked out in order, so each can only read those above it'
          : suggest(name, readable, reporter),
      )
    }
    pending.delete(key)
  }
}
