// Catalogs: ready-made entries that a player picks from instead of typing. A character stores only an
// entry's key, so mending an entry mends every character that uses it.
import { checkColumnValue, KEY_PATTERN } from '../terms.ts'
import type { CatalogEntry, Keyed, PackField, PackList, PathStep } from '../types.ts'
import { isRecord, keyed, own, suggest } from './checks.ts'
import { contextOf } from './columns.ts'
import type { Reporter } from './problems.ts'
import { checkStartingTags, type TaggedEntry } from './starting-tags.ts'
import { checkTag } from './tags.ts'

type Raw = Record<string, unknown>

/** The entries are those of the file, whole: other parts of the program read members of their own. */
export function readCatalogs(
  raw: Raw,
  reporter: Reporter,
  lists: readonly PackList[],
  attributeKeys: readonly string[],
  fields: readonly PackField[],
): Keyed<CatalogEntry[]> {
  const written = raw.catalogs
  for (const { at, key, catalog } of lists) {
    if (catalog === null || (isRecord(written) && Array.isArray(own(written, catalog)))) continue
    reporter.error(
      ['lists', at, 'catalog'],
      `list "${key}" uses catalog "${catalog}", which this pack doesn't define`,
    )
  }
  const catalogs = keyed<CatalogEntry[]>()
  if (written === undefined) return catalogs
  if (!isRecord(written)) {
    reporter.error(['catalogs'], '"catalogs" must be an object of named lists')
    return catalogs
  }

  const rowLists = firstByCatalog(lists, ({ catalog }) => catalog)
  const tagLists = firstByCatalog(lists, ({ tags }) => tags?.catalog)
  const otherUses = usesBesideLists(raw, fields)
  const taggedEntries = new Map<string, TaggedEntry[]>()
  for (const [name, entries] of Object.entries(written)) {
    if (!Array.isArray(entries)) {
      reporter.error(['catalogs', name], `catalog "${name}" must be a list`)
      continue
    }
    const rowList = rowLists.get(name)
    const tagList = tagLists.get(name)
    if (!rowList && !tagList && !otherUses.has(name)) {
      reporter.warn(
        ['catalogs', name],
        `catalog "${name}" isn't used by any list, so nobody can pick from it`,
      )
    }
    const checks: EntryCheck[] = []
    if (tagList) checks.push(tagCheck(tagList, attributeKeys, reporter))
    if (rowList) checks.push(rowCheck(rowList, attributeKeys, reporter))
    const tagged: TaggedEntry[] = []
    catalogs[name] = readEntries(name, entries, checks, tagged, reporter)
    taggedEntries.set(name, tagged)
  }
  checkStartingTags(lists, catalogs, taggedEntries, reporter)
  return catalogs
}

type EntryCheck = (entry: CatalogEntry, path: readonly PathStep[]) => void

function readEntries(
  catalog: string,
  written: readonly unknown[],
  checks: readonly EntryCheck[],
  tagged: TaggedEntry[],
  reporter: Reporter,
): CatalogEntry[] {
  const entries: CatalogEntry[] = []
  const seen = new Set<string>()
  for (const [at, entry] of written.entries()) {
    const path = ['catalogs', catalog, at]
    if (!isEntry(entry)) {
      reporter.error(path, `catalog "${catalog}" entry ${at} needs a usable "key"`)
      continue
    }
    const { key, tags } = entry
    if (seen.has(key)) {
      reporter.error([...path, 'key'], `catalog "${catalog}" has two entries called "${key}"`)
      continue
    }
    seen.add(key)
    for (const check of checks) check(entry, path)
    if (tags !== undefined) tagged.push({ at, key, tags })
    entries.push(entry)
  }
  return entries
}

function isEntry(entry: unknown): entry is CatalogEntry {
  return isRecord(entry) && typeof entry.key === 'string' && KEY_PATTERN.test(entry.key)
}

/** The catalog's entries are tags of this list's rows. */
function tagCheck(
  list: PackList,
  attributeKeys: readonly string[],
  reporter: Reporter,
): EntryCheck {
  const context = contextOf(list, attributeKeys, reporter)
  const bonusTargets = new Set<unknown>(list.tags?.bonusTargets)
  return (entry, path) => checkTag(entry, path, context, bonusTargets)
}

/** Rows of this list are made from the catalog's entries. */
function rowCheck(
  list: PackList,
  attributeKeys: readonly string[],
  reporter: Reporter,
): EntryCheck {
  const { columns } = contextOf(list, attributeKeys, reporter)
  const columnKeys = [...columns.keys()]
  const otherMembers = new Set(['key', 'group', ...list.catalogProps])
  if (list.tags) otherMembers.add('tags')
  return (entry, path) => {
    for (const member of Object.keys(entry)) {
      if (otherMembers.has(member)) continue
      const column = columns.get(member)
      if (!column) {
        reporter.warn(
          [...path, member],
          `"${entry.key}" sets "${member}", which list "${list.key}" has no column for`,
          suggest(member, columnKeys, reporter),
        )
        continue
      }
      const fault = checkColumnValue(column, entry[member], attributeKeys)
      if (fault) reporter.error([...path, member], `"${entry.key}".${member}: ${fault}`)
    }
  }
}

/** The first list to name each catalog. */
function firstByCatalog(
  lists: readonly PackList[],
  catalogOf: (list: PackList) => string | null | undefined,
): Map<string, PackList> {
  const first = new Map<string, PackList>()
  for (const list of lists) {
    const catalog = catalogOf(list)
    if (catalog && !first.has(catalog)) first.set(catalog, list)
  }
  return first
}

/** The catalogs that something else than a list picks from. Those blocks are read later, if at all. */
function usesBesideLists(
  { featureSets, leveling, combat }: Raw,
  fields: readonly PackField[],
): Set<unknown> {
  const uses = new Set<unknown>()
  for (const { type, catalog } of fields) if (type === 'choice') uses.add(catalog)
  const choices = isRecord(leveling) ? leveling.choices : undefined
  for (const block of [featureSets, choices]) {
    if (!Array.isArray(block)) continue
    for (const entry of block) if (isRecord(entry)) uses.add(entry.catalog)
  }
  if (isRecord(combat)) uses.add(combat.conditions).add(combat.effects)
  return uses
}
