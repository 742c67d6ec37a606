// Which rows a section shows, in what order and under which headings.

import { collator } from '../catalog/collator.ts'
import { asList, keysOption } from '../options.ts'
import type { PackColumn, PackListFile } from '../pack-file.ts'

type Values = Readonly<Record<string, unknown>>

/** Whether a thing has one of the wanted values in every property that a section's `only` names. */
export function isWanted(only: unknown, values: Values): boolean {
  return Object.entries(only ?? {}).every(([key, wanted]) => asList(wanted).includes(values[key]))
}

/** The first key decides; where two rows are equal in it, the next one does. */
export function sortRows<Row extends { values: Values }>(
  rows: readonly Row[],
  keys: readonly string[] = [],
): readonly Row[] {
  if (keys.length === 0) return rows
  return rows.toSorted((one, other) => {
    for (const key of keys) {
      const order = compare(one.values[key], other.values[key])
      if (order !== 0) return order
    }
    return 0
  })
}

function compare(one: unknown, other: unknown): number {
  if (typeof one === 'number' && typeof other === 'number') return one - other
  return collator.compare(String(one ?? ''), String(other ?? ''))
}

export interface RowGroup<Row> {
  name: string
  rows: Row[]
}

/** Rows of no known group stand in the one for all others, or nowhere where the list has none. */
export function groupRows<Row extends { values: Values }>(
  list: PackListFile,
  column: PackColumn,
  rows: readonly Row[],
): RowGroup<Row>[] {
  const groups = groupsOf<Row>(list, column)
  const others: Row[] = []
  for (const row of rows) (groups.get(row.values[column.key])?.rows ?? others).push(row)
  const found = [...groups.values()]
  if (list.groupOther) {
    const last = found.find(({ name }) => name === list.groupOther)
    if (last) last.rows.push(...others)
    else found.push({ name: list.groupOther, rows: others })
  }
  return found.filter((group) => group.rows.length > 0)
}

function groupsOf<Row>(list: PackListFile, { type, options = [] }: PackColumn) {
  const named: [unknown, string][] =
    type === 'number'
      ? Object.entries(list.groupLabels ?? {})
          .map(([value, name]): [number, string] => [Number(value), name])
          .sort(([one], [other]) => one - other)
      : options.map((option) => [option, option])
  const groups = new Map<unknown, RowGroup<Row>>()
  for (const [value, name] of named) groups.set(value, { name, rows: [] })
  return groups
}

/** All that a section does with a list's rows before it shows them. */
export function arrangeRows<Row extends { values: Values }>(
  rows: readonly Row[],
  list: PackListFile,
  only: unknown,
  groupBy: PackColumn | undefined,
): RowGroup<Row>[] {
  const wanted = rows.filter(({ values }) => isWanted(only, values))
  const sorted = sortRows(wanted, keysOption(list.sortBy))
  if (groupBy) return groupRows(list, groupBy, sorted)
  return sorted.length > 0 ? [{ name: '', rows: [...sorted] }] : []
}
