// What a list says about its rows for the sheet and for rests: how they are grouped, ticked, counted
// and refilled.
import type { Recharge } from '../types.ts'
import { isRecord } from './checks.ts'
import { isColumn, isGiven, type ListContext } from './columns.ts'

type Raw = Record<string, unknown>

/** Rows are grouped by what a column holds, so every value needs a heading that tells a player something. */
export function checkGrouping(list: Raw, { key, path, columns, reporter }: ListContext): void {
  // A select column needs nothing more, because its options serve as headings. A number column
  // passes only with a groupLabels object, of which just the presence is checked.
  const { groupBy } = list
  if (groupBy === undefined || isColumn(columns, groupBy, 'select')) return
  if (!isColumn(columns, groupBy, 'number')) {
    reporter.error(
      [...path, 'groupBy'],
      `list "${key}": groupBy must name a select column (rows are grouped by its options) or a number column with "groupLabels"`,
    )
  } else if (!isRecord(list.groupLabels)) {
    reporter.error(
      [...path, 'groupLabels'],
      `list "${key}": grouping by the number column "${groupBy}" needs "groupLabels" saying what each value is called`,
      'e.g. { "0": "Cantrips", "1": "Level 1" } -- a heading that just says "0" tells a player nothing',
    )
  }
}

export function checkQuickToggle(
  { quickToggle }: Raw,
  { key, path, columns, reporter }: ListContext,
): void {
  if (quickToggle === undefined || isColumn(columns, quickToggle, 'boolean', 'select')) return
  reporter.error(
    [...path, 'quickToggle'],
    `list "${key}": quickToggle must name a boolean or select column`,
  )
}

/**
 * Stops at the first fault and returns null, so a Recharge that comes back names two number
 * columns and a select column. A recharge that isn't an object is read as {} and ends at the same
 * report as one that names no columns.
 */
export function readRecharge(
  { recharge }: Raw,
  { key, path, columns, reporter }: ListContext,
): Recharge | null {
  if (recharge === undefined) return null
  const { column, max, when, short, long }: Raw = isRecord(recharge) ? recharge : {}
  if (!isColumn(columns, column, 'number') || !isColumn(columns, max, 'number')) {
    reporter.error(
      [...path, 'recharge'],
      `list "${key}": recharge needs "column" and "max", both number columns`,
    )
    return null
  }
  if (!isColumn(columns, when, 'select')) {
    reporter.error(
      [...path, 'recharge', 'when'],
      `list "${key}": recharge.when must be a select column (which rest refills the row)`,
    )
    return null
  }
  // short and long are passed on as written when they are arrays; anything else becomes an empty
  // list without a report.
  return {
    column,
    max,
    when,
    short: Array.isArray(short) ? short : [],
    long: Array.isArray(long) ? long : [],
  }
}

/**
 * Reports only and returns nothing. Unlike readRecharge it goes on after a fault, so one counter
 * can give three problems.
 */
export function checkCounter(
  { counter }: Raw,
  { key, path, columns, reporter }: ListContext,
): void {
  if (counter === undefined) return
  const { column, max, when }: Raw = isRecord(counter) ? counter : {}
  if (!isColumn(columns, column, 'number')) {
    reporter.error([...path, 'counter'], `list "${key}": counter.column must be a number column`)
  }
  // max and when are optional: they are judged only if given, whereas column is required as soon
  // as there is a counter.
  if (isGiven(max) && !isColumn(columns, max, 'number')) {
    reporter.error(
      [...path, 'counter', 'max'],
      `list "${key}": counter.max must be a number column`,
    )
  }
  if (isGiven(when) && !isColumn(columns, when, 'boolean')) {
    reporter.error(
      [...path, 'counter', 'when'],
      `list "${key}": counter.when must be a boolean column`,
    )
  }
}
