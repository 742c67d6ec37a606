import { make } from './elements.ts'

interface Beginning<Key> {
  chosen?: Key
  /** What stands first, while nothing is chosen. */
  nothing?: string
}

/** One of a table's keys, chosen by its label. */
export function choice<Key extends string>(
  table: Readonly<Record<Key, string>>,
  { chosen, nothing }: Beginning<Key> = {},
) {
  const isKey = (value: string): value is Key => Object.hasOwn(table, value)
  const select = make(
    'select',
    { class: 'input' },
    nothing && make('option', { value: '' }, nothing),
    ...Object.entries<string>(table).map(([key, label]) =>
      make('option', { value: key, selected: key === chosen }, label),
    ),
  )
  return { select, chosen: () => (isKey(select.value) ? select.value : null) }
}
