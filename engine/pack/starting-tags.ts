// The tags that rows made from a catalog entry start with: each must be an entry of the tag catalog.
import type { CatalogEntry, Keyed, PackList } from '../types.ts'
import { isRecord, own, suggest } from './checks.ts'
import { named } from './formulas.ts'
import type { Reporter } from './problems.ts'

/** What a tag costs to check, in steps of the pack's budget: one that doesn't exist becomes a problem. */
const CHECK = 20

/** A catalog entry that starts with tags, and its place in its catalog in the file. */
export interface TaggedEntry {
  at: number
  key: string
  tags: unknown
}

export function checkStartingTags(
  lists: readonly PackList[],
  catalogs: Keyed<CatalogEntry[]>,
  taggedEntries: ReadonlyMap<string, readonly TaggedEntry[]>,
  reporter: Reporter,
): void {
  const tagKeys = new Map<string, Set<string>>()
  const checked = new Set<string>()
  for (const { at, key, catalog, tags } of lists) {
    if (!tags) continue
    const tagEntries = own(catalogs, tags.catalog)
    if (!tagEntries) {
      reporter.error(
        ['lists', at, 'tags', 'catalog'],
        `list "${key}" takes its tags from catalog "${tags.catalog}", which this pack doesn't define`,
      )
      continue
    }
    const pair = JSON.stringify([catalog, tags.catalog])
    if (catalog === null || checked.has(pair)) continue
    checked.add(pair)

    const known = tagKeys.get(tags.catalog) ?? new Set(tagEntries.map((entry) => entry.key))
    tagKeys.set(tags.catalog, known)
    for (const entry of taggedEntries.get(catalog) ?? []) {
      const steps = CHECK * (1 + (Array.isArray(entry.tags) ? entry.tags.length : 0))
      if (!reporter.spend(steps, ['lists', at, 'tags'], `list "${key}"`)) return
      checkEntry(entry, catalog, tags.catalog, known, reporter)
    }
  }
}

function checkEntry(
  { at, key, tags }: TaggedEntry,
  catalog: string,
  tagCatalog: string,
  known: ReadonlySet<string>,
  reporter: Reporter,
): void {
  const path = ['catalogs', catalog, at, 'tags']
  if (!Array.isArray(tags)) {
    reporter.error(path, `"${key}".tags must be a list of tag keys`)
    return
  }
  for (const [index, tag] of tags.entries()) {
    const ref: unknown = isRecord(tag) ? own(tag, 'ref') : tag
    if (typeof ref === 'string' && known.has(ref)) continue
    reporter.error(
      [...path, index],
      `"${key}" has tag "${named(ref)}", which catalog "${tagCatalog}" doesn't define`,
      suggest(named(ref), known, reporter),
    )
  }
}
