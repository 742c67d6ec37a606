// A catalog made ready to be searched: hundreds of entries are put in order once, and only looked through at each
// key that is typed.
import { asList, keysOption } from '../options.ts'
import type { PackColumn, PackEntry, PackListFile } from '../pack-file.ts'
import { collator } from './collator.ts'

export interface Found {
  entry: PackEntry
  name: string
  /** The properties that stand beside its name. */
  facts: string
  isVariant: boolean
  /** In lower case, without apostrophes. */
  searched: string
  /** By the key of the filter. */
  filed: ReadonlyMap<string, readonly string[]>
}

export interface CatalogFilter {
  key: string
  name: string
  options: readonly string[]
}

export interface CatalogIndex {
  /** In the order in which the catalog has them first. */
  groups: readonly { name: string; entries: readonly Found[] }[]
  filters: readonly CatalogFilter[]
  variants: number
}

export interface Search {
  query: string
  /** By the key of the filter; nothing chosen is the empty text. */
  chosen: Readonly<Record<string, string>>
  variants: boolean
}

const UNGROUPED = 'Other'

/** Who looks for "Hunter's Mark" leaves its apostrophe out, or has a phone that bends it. */
export const plain = (text: string) => text.toLowerCase().replace(/['’]/g, '')

const isSet = (value: unknown) =>
  value !== undefined && value !== null && value !== '' && value !== false && value !== 0

export function indexCatalog(
  items: readonly PackEntry[],
  { columns, variants }: PackListFile,
  preview: readonly string[],
  wantedFilters?: PackListFile['filters'],
): CatalogIndex {
  const filters = asList(wantedFilters).map((filter) =>
    typeof filter === 'string' ? { key: filter } : filter,
  )
  const factKeys = keysOption(preview)
  const found = items.map((entry): Found => {
    const name = entry.name || entry.key
    const facts = factKeys.map((key) => entry[key]).filter(isSet)
    return {
      entry,
      name,
      facts: facts.join(' · '),
      isVariant: variants !== undefined && isSet(entry[variants.prop]),
      searched: plain([name, ...facts].join(' ')),
      filed: new Map(filters.map(({ key, split }) => [key, valuesOf(entry[key], split)])),
    }
  })
  return {
    groups: groupsOf(found),
    filters: filters
      .map(({ key, name }) => {
        const column = columns.find((each) => each.key === key)
        const label = name ?? column?.name ?? key
        return { key, name: label, options: optionsOf(key, column, found) }
      })
      .filter(({ options }) => options.length > 1),
    variants: found.filter(({ isVariant }) => isVariant).length,
  }
}

function groupsOf(found: readonly Found[]): CatalogIndex['groups'] {
  const groups = new Map<string, Found[]>()
  for (const each of found) {
    const name = each.entry.group || UNGROUPED
    const group = groups.get(name)
    if (group) group.push(each)
    else groups.set(name, [each])
  }
  return [...groups].map(([name, entries]) => ({
    name,
    entries: entries.sort((one, other) => collator.compare(one.name, other.name)),
  }))
}

function valuesOf(value: unknown, split: string | undefined): string[] {
  if (value === undefined || value === null) return []
  const text = String(value)
  const values = split ? text.split(split).map((piece) => piece.trim()) : [text]
  return values.filter((each) => each !== '' && each !== '—')
}

function optionsOf(key: string, column: PackColumn | undefined, found: readonly Found[]) {
  const values = new Set(found.flatMap(({ filed }) => filed.get(key) ?? []))
  return column?.options
    ? column.options.map(String).filter((option) => values.has(option))
    : [...values].sort(collator.compare)
}

/** Of the first choices, those that leave something to choose from. */
export function usableChoices(
  { groups }: CatalogIndex,
  choices: Readonly<Record<string, string>>,
): Record<string, string> {
  const entries = groups.flatMap((group) => group.entries)
  return Object.fromEntries(
    Object.entries(choices).filter(([key, value]) =>
      entries.some(({ filed }) => filed.get(key)?.includes(value)),
    ),
  )
}

export function searchCatalog(
  { groups }: CatalogIndex,
  { query, chosen, variants }: Search,
): CatalogIndex['groups'] {
  const wanted = plain(query.trim())
  const choices = Object.entries(chosen).filter(([, value]) => value !== '')
  return groups
    .map(({ name, entries }) => ({
      name,
      entries: entries.filter(
        ({ searched, filed, isVariant }) =>
          (variants || !isVariant) &&
          searched.includes(wanted) &&
          choices.every(([key, value]) => filed.get(key)?.includes(value)),
      ),
    }))
    .filter(({ entries }) => entries.length > 0)
}
