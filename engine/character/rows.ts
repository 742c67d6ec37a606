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
  values: Keyed<unknown>,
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
): Keyed<unknown> {
  const keys = attributeKeys(pack)
  const entry = catalogEntry(pack, list.catalog, own(row, 'ref'))
  const fits = (column: Column, value: unknown): boolean =>
    value !== undefined && fitsColumn(column, value, keys)

  const values = keyed<unknown>()
  for (const column of list.columns) {
    let value = own(row, column.key)
    if (!fits(column, value)) value = entry && own(entry, column.key)
    if (!fits(column, value)) value = column.default
    values[column.key] =
      column.type === 'number' && typeof value === 'number'
        ? clamp(value, column.min, column.max)
        : value
  }
  for (const tag of tags) {
    if (!tag.on || !tag.set) continue
    for (const column of list.columns) {
      const value = own(tag.set, column.key)
      if (fits(column, value)) values[column.key] = value
    }
  }
  return values
}
