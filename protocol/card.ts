// What is worth saying of an item. The sheet's own card and the one that is shared into the log choose alike.

/** A list as the game system's file has it, as far as its cards go. */
export interface CardList {
  columns: readonly { key: string; name?: string; default?: unknown }[]
  /** Columns that its cards leave out. */
  cardSkip?: readonly string[]
  /** Columns of long text; the description alone when the list names none. */
  detail?: readonly string[]
}

type Values = Readonly<Record<string, unknown>>

/** Columns that say how a row is kept rather than what it is, or that a card shows in another way. */
const NEVER_FACTS: ReadonlySet<string> = new Set([
  'name',
  'state',
  'prepared',
  'active',
  'quantity',
  'ref',
  'index',
  'art',
  'image',
  'description',
  'higher',
])

export function itemFacts(
  { columns, cardSkip = [] }: CardList,
  values: Values,
): { name: string; value: string }[] {
  return columns
    .filter(({ key }) => !NEVER_FACTS.has(key) && !cardSkip.includes(key))
    .filter(({ key, default: usual }) => usual === undefined || values[key] !== usual)
    .map(({ key, name = key }) => ({ name, value: inWords(values[key]) }))
    .filter(({ value }) => value !== '')
}

export function longTexts(
  { columns, detail = ['description'] }: CardList,
  values: Values,
): { name: string; text: string }[] {
  return detail
    .map((key) => ({
      name: columns.find((column) => column.key === key)?.name ?? '',
      text: inWords(values[key]),
    }))
    .filter(({ text }) => text !== '')
}

/** Empty for what says nothing: no value, a dash, a 0, a box that isn't ticked. */
function inWords(value: unknown): string {
  if (value === true) return 'Yes'
  if (typeof value === 'number' && value !== 0) return String(value)
  return typeof value === 'string' && value !== '—' ? value : ''
}
