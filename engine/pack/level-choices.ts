// What a new level asks the player to choose: a field's value, such as a subclass, or a row to add,
// such as a feat.
import type { Keyed, LevelChoiceRule, Pack } from '../types.ts'
import { sizeOf } from './budget.ts'
import { isRecord, keyed, own } from './checks.ts'
import { named, readFormula } from './formulas.ts'
import type { Reporter } from './problems.ts'
import { textOr } from './stats.ts'

/** Reads as 0, so a choice that doesn't say when never comes due. */
export const NEVER = 'false'

/**
 * Needs the fields, lists and catalogs already read. A faulty choice is reported once, at the
 * first test it fails, and dropped, while the others are still read.
 */
export function readLevelChoices(
  written: unknown,
  reporter: Reporter,
  pack: Pick<Pack, 'fields' | 'lists' | 'catalogs'>,
): LevelChoiceRule[] {
  if (!Array.isArray(written)) return []
  const fields = new Set<unknown>(pack.fields.map(({ key }) => key))
  // Maps a list to its catalog, or to null when it has none. That keeps "no such list" (`has` is
  // false) apart from "a list without a catalog" (`get` gives null).
  const lists = new Map<unknown, string | null>(
    pack.lists.map(({ key, catalog }) => [key, catalog]),
  )
  const choices: LevelChoiceRule[] = []
  // The index counts the entries as written, so it goes into the rule unchanged: if entry 0 is
  // dropped, the next rule still has index 1.
  for (const [index, entry] of written.entries()) {
    const path = ['leveling', 'choices', index]
    if (
      !isRecord(entry) ||
      typeof entry.key !== 'string' ||
      (entry.kind !== 'field' && entry.kind !== 'feat')
    ) {
      reporter.error(path, 'each leveling choice needs a "key" and a "kind" of "field" or "feat"')
      continue
    }
    const { key, kind, field, list } = entry
    const label = `leveling choice "${key}"`
    // A missing `at` is read as the formula "false", which parses to a variable of that name, so
    // no problem is reported for it.
    const at = readFormula(entry.at ?? NEVER, {
      reporter,
      path: [...path, 'at'],
      label: `${label}.at`,
      caret: false,
    })
    if (!at) continue
    if (kind === 'feat' && !lists.has(list)) {
      reporter.error([...path, 'list'], `${label}: no list called "${named(list)}"`)
      continue
    }
    if (kind === 'field' && !fields.has(field)) {
      reporter.error([...path, 'field'], `${label}: no field called "${named(field)}"`)
      continue
    }
    // A feat takes the catalog of its list, and a `catalog` written on the choice itself is
    // ignored. Null is turned into undefined so that the message below says "(none)".
    const catalog = kind === 'feat' ? (lists.get(list) ?? undefined) : entry.catalog
    const entries = typeof catalog === 'string' ? own(pack.catalogs, catalog) : undefined
    if (typeof catalog !== 'string' || !entries) {
      reporter.error([...path, 'catalog'], `${label}: catalog "${named(catalog)}" doesn't exist`)
      continue
    }
    const match = readMatch(entry.match)
    const filter = isRecord(entry.filter) ? entry.filter : keyed()
    // With one match and a filter of { tier: [1, 2, 3], kind: 'x' } this is 1 + 3 + 1 = 5, so a
    // catalog of 20 entries costs 100 beyond its size.
    const conditions = Object.keys(match).length + valuesIn(filter)
    reporter.spend(sizeOf(entries).all + entries.length * conditions, path, label)
    // The three flags are compared with true itself, so 1 or "yes" leaves them false.
    choices.push({
      index,
      key,
      name: textOr(entry.name, key),
      kind,
      at: at.ast,
      catalog,
      field: textOr(field, null),
      list: textOr(list, null),
      sourceColumn: textOr(entry.sourceColumn, null),
      match,
      filter,
      levelProp: textOr(entry.levelProp, null),
      onlyIfEmpty: entry.onlyIfEmpty === true,
      custom: entry.custom === true,
      optional: entry.optional === true,
    })
  }
  return choices
}

/** How many values the properties of an entry are compared with. */
function valuesIn(filter: Keyed<unknown>): number {
  // A list counts once for each value in it, so an empty one adds nothing; any other value counts
  // as one.
  return Object.values(filter).reduce<number>(
    (sum, allowed) => sum + (Array.isArray(allowed) ? allowed.length : 1),
    0,
  )
}

/** The field that each property of an entry is compared with. */
function readMatch(written: unknown): Keyed<string> {
  // A field that is missing or isn't text still ends up as text here, because it goes through
  // `named`.
  const match = keyed<string>()
  for (const [property, field] of Object.entries(isRecord(written) ? written : {})) {
    match[property] = named(field)
  }
  return match
}
