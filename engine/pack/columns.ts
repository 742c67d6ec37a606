// The columns of a list, and what the readers of its other parts ask about them.
import { UNREADABLE_NAMES } from '../formula/evaluate.ts'
import { COLUMN_TYPES, checkColumnValue, KEY_PATTERN, shown } from '../terms.ts'
import type { Column, ColumnCondition, ColumnType, PackList, PathStep } from '../types.ts'
import { columnFallback, isRecord, keyed, numberOr } from './checks.ts'
import type { Reporter } from './problems.ts'
import { textOr } from './stats.ts'

/** A list whose columns are read, handed to the readers of everything that refers to them. */
export interface ListContext {
  key: string
  path: readonly PathStep[]
  columns: ReadonlyMap<string, Column>
  attributeKeys: readonly string[]
  reporter: Reporter
}

/** What a row holds beside its columns. */
const ROW_MEMBERS: readonly unknown[] = ['key', 'ref', 'group']

export function readColumns(
  written: readonly unknown[],
  { key: listKey, path, attributeKeys, reporter }: Omit<ListContext, 'columns'>,
  takesTags: boolean,
): Map<string, Column> {
  const columns = new Map<string, Column>()
  const seen = new Set<string>()
  for (const [at, entry] of written.entries()) {
    const place = [...path, 'columns', at]
    if (!isRecord(entry) || !isReadableName(entry.key)) {
      reporter.error(
        place,
        `column ${at} of list "${listKey}" needs a usable "key"`,
        'letters, numbers and underscore, not starting with a number',
      )
      continue
    }
    const { key, type = 'text' } = entry
    if (seen.has(key)) {
      reporter.error([...place, 'key'], `list "${listKey}" has two columns called "${key}"`)
      continue
    }
    seen.add(key)
    if (ROW_MEMBERS.includes(key) || (takesTags && key === 'tags')) {
      reporter.error([...place, 'key'], `"${key}" is reserved inside a list`, `try "${key}Name"`)
      continue
    }
    if (!isColumnType(type)) {
      reporter.error(
        [...place, 'type'],
        `column "${key}" has type "${shown(type)}"`,
        `allowed: ${COLUMN_TYPES.join(', ')}`,
      )
      continue
    }
    const options = Array.isArray(entry.options) ? [...entry.options] : null
    if (type === 'select' && !options?.length) {
      reporter.error(place, `select column "${key}" needs an "options" list`)
      continue
    }
    const column: Column = {
      at,
      key,
      name: textOr(entry.name, key),
      type,
      min: numberOr(entry.min, null),
      max: numberOr(entry.max, null),
      options,
      long: entry.long === true,
      replaces: readReplaced(entry.replaces),
      default:
        entry.default === undefined
          ? columnFallback({ type, options }, attributeKeys)
          : entry.default,
    }
    const fault = checkColumnValue(column, column.default, attributeKeys)
    if (fault) reporter.error([...place, 'default'], `column "${key}" default: ${fault}`)
    columns.set(key, column)
  }
  return columns
}

/** The same for a list that is read. */
export function contextOf(
  { at, key, columns }: PackList,
  attributeKeys: readonly string[],
  reporter: Reporter,
): ListContext {
  const byKey = new Map(columns.map((column) => [column.key, column]))
  return { key, path: ['lists', at], columns: byKey, attributeKeys, reporter }
}

/** Whether a pack names a column of the list that holds one of these types. */
export function isColumn(
  columns: ReadonlyMap<string, Column>,
  key: unknown,
  ...types: readonly ColumnType[]
): key is string {
  const column = typeof key === 'string' ? columns.get(key) : undefined
  return column !== undefined && types.includes(column.type)
}

/** A key that a formula can read a value by. */
export function isReadableName(key: unknown): key is string {
  return typeof key === 'string' && KEY_PATTERN.test(key) && !UNREADABLE_NAMES.has(key)
}

/** Whether a pack says anything there. */
export function isGiven(value: unknown): boolean {
  return value !== undefined && value !== null
}

/** `{ "state": "Worn", "kind": ["Bow", "Sling"] }` as conditions, each with a list of values. */
export function columnConditions(where: Readonly<Record<string, unknown>>): ColumnCondition[] {
  return Object.entries(where).map(([column, values]) => ({
    column,
    values: Array.isArray(values) ? values : [values],
  }))
}

function readReplaced(replaces: unknown): Column['replaces'] {
  if (!isRecord(replaces) || typeof replaces.column !== 'string') return null
  const { column, values } = replaces
  return { column, values: isRecord(values) ? values : keyed() }
}

function isColumnType(type: unknown): type is ColumnType {
  return COLUMN_TYPES.some((known) => known === type)
}
