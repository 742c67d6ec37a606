// The rows of a list as the sheet shows them. A row stores only what differs from its catalog entry,
// so that mending the entry mends every character's row.
import { keyed, own } from '../records.ts'
import { fitsColumn } from '../terms.ts'
import type {
  Column,
  ColumnCondition,
  Keyed,
  Pack,
  PackList,
  SheetRow,
  SheetTag,
} from '../types.ts'
import { clamp } from './numbers.ts'
import { attributeKeys, catalogEntry } from './pack-index.ts'
import { type Stored, storedRows, type Unread } from './stored.ts'
import { rowTags } from './tags.ts'

export type RowValues = Omit<SheetRow, 'rolls'>

export function resolveRows(pack: Pack, list: PackList, stored: Stored): RowValues[] {
  return storedRows(stored, list).map((row, index) => {
    const ref = own(row, 'ref')
    const tags = rowTags(pack, list, row)
    return {
      index,
      ref: typeof ref === 'string' ? ref : null,
      values: rowValues(pack, list, row, tags),
      tags,
    }
  })
}

/** Whether a row holds one of the wanted values in every column asked about. */
export function meetsAll(
  values: Readonly<Keyed<unknown>>,
  conditions: readonly ColumnCondition[] | null,
): boolean {
  return (conditions ?? []).every((condition) =>
    condition.values.includes(own(values, condition.column)),
  )
}

function rowValues(
  pack: Pack,
  list: PackList,
  row: Unread,
  tags: readonly SheetTag[],
): Readonly<Keyed<unknown>> {
  const unchanged = entryValues(pack, list, own(row, 'ref'))
  let changed: Keyed<unknown> | null = null
  const change = (column: Column, value: unknown): void => {
    changed ??= Object.assign(keyed<unknown>(), unchanged)
    changed[column.key] = value
  }
  for (const column of list.columns) {
    const value = own(row, column.key)
    if (fits(pack, column, value)) change(column, withinLimits(column, value))
  }
  for (const { on, set } of tags) {
    if (!on || !set) continue
    for (const column of list.columns) {
      const value = own(set, column.key)
      if (fits(pack, column, value)) change(column, value)
    }
  }
  return changed ?? unchanged
}

const valuesByRef = new WeakMap<PackList, Map<unknown, Readonly<Keyed<unknown>>>>()

/** What every row shows that changes nothing about its entry. Worked out once, and shared by those rows. */
function entryValues(pack: Pack, list: PackList, ref: unknown): Readonly<Keyed<unknown>> {
  const entry = catalogEntry(pack, list.catalog, ref)
  let known = valuesByRef.get(list)
  if (!known) {
    known = new Map()
    valuesByRef.set(list, known)
  }
  let values = known.get(entry?.key)
  if (!values) {
    const built = keyed<unknown>()
    for (const column of list.columns) {
      const value = entry && own(entry, column.key)
      built[column.key] = withinLimits(column, fits(pack, column, value) ? value : column.default)
    }
    values = Object.freeze(built)
    known.set(entry?.key, values)
  }
  return values
}

function fits(pack: Pack, column: Column, value: unknown): boolean {
  return value !== undefined && fitsColumn(column, value, attributeKeys(pack))
}

function withinLimits(column: Column, value: unknown): unknown {
  return column.type === 'number' && typeof value === 'number'
    ? clamp(value, column.min, column.max)
    : value
}
