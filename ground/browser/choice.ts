import { make } from './elements.ts'

interface Beginning<Key> {
  chosen?: Key | null
  /** What stands first, while nothing is chosen. */
  nothing?: string | undefined
}

type Table<Key extends string, Value> = Readonly<Partial<Record<Key, Value>>>

/** One of a table's keys, chosen by its label. */
export function choice<Key extends string>(
  table: Table<Key, string>,
  { chosen, nothing }: Beginning<Key> = {},
) {
  const keys = keysOf(table)
  const select = make(
    'select',
    { class: 'input' },
    nothing && make('option', { value: '' }, nothing),
    ...keys.map((key) => make('option', { value: key, selected: key === chosen }, table[key])),
  )
  return { select, chosen: () => keys.find((key) => key === select.value) ?? null }
}

export function keysOf<Key extends string>(table: Table<Key, unknown>): Key[] {
  return Object.keys(table).filter((key): key is Key => Object.hasOwn(table, key))
}
