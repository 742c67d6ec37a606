// Columns that a list had when a character was saved and has no longer. What the player had in them
// lives on: as a value of the column that took over, or as a tag.
import { own } from '../records.ts'
import type { Column, ListTags } from '../types.ts'
import type { Unread } from './stored.ts'
import { textOf } from './text.ts'

/** How a row says that it has none. */
const NONE = '—'
const EMPTY: readonly unknown[] = [undefined, null, '', 0, false, NONE]

const PLACEHOLDER = /\{([A-Za-z_]\w*)\}/g
const ONE_PLACEHOLDER = /^\{([A-Za-z_]\w*)\}$/

/** The old column's value as this column writes it; undefined when there is none. */
export function replacedValue(column: Column, row: Unread): unknown {
  if (!column.replaces) return undefined
  const old = own(row, column.replaces.column)
  return old === undefined ? undefined : own(column.replaces.values, textOf(old))
}

/** The tags that stand for a row's retired columns. */
export function replacedTags(tags: ListTags, row: Unread): unknown[] {
  return tags.replaces.flatMap(({ column, tag, refs }): unknown[] => {
    const old = own(row, column)
    if (EMPTY.includes(old)) return []
    const ref = own(refs, textOf(old))
    if (ref !== undefined) return [{ ref }]
    return [
      Object.fromEntries(Object.entries(tag).map(([key, value]) => [key, filled(value, row)])),
    ]
  })
}

function filled(template: unknown, row: Unread): unknown {
  if (typeof template !== 'string') return template
  const valueIn = (name: string): unknown => {
    const value = own(row, name) ?? ''
    return value === NONE ? '' : value
  }
  const whole = ONE_PLACEHOLDER.exec(template)?.[1]
  if (whole !== undefined) return valueIn(whole)
  return template.replace(PLACEHOLDER, (_all, name: string) => textOf(valueIn(name)))
}
