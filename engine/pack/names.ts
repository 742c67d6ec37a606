// The names a pack's formulas may read, and who owns each key.
import { UNREADABLE_NAMES } from '../formula/evaluate.ts'
import { listed, NUMERIC_FIELD_TYPES, RESERVED_KEYS, shown } from '../terms.ts'
import type { CatalogEntry, FieldType, Pack, PackField } from '../types.ts'
import { sizeOf } from './budget.ts'
import { own, suggest } from './checks.ts'
import type { Reporter } from './problems.ts'

/** What a name costs that a formula may read, in steps of the pack's budget: most of it is memory. */
const NAME = 10

/** One key, one owner: attributes, fields, derived stats and resources share their names. */
export function claimKeys(pack: Pack, reporter: Reporter): void {
  const owners = new Map<string, string>()
  const blocks = [
    ['attributes', 'an attribute'],
    ['fields', 'a field'],
    ['derived', 'a derived stat'],
    ['resources', 'a resource'],
  ] as const
  for (const [block, kind] of blocks) {
    for (const { at, key } of pack[block]) {
      const owner = owners.get(key)
      if (RESERVED_KEYS.includes(key)) {
        reporter.error(
          [block, at, 'key'],
          `"${key}" is a reserved name`,
          `the engine already uses it -- try "${key}Value"`,
        )
      } else if (owner) {
        reporter.error([block, at, 'key'], `duplicate key "${key}" (already defined as ${owner})`)
      } else owners.set(key, kind)
    }
  }
}

/**
 * Every name a formula of the pack may read, in the order in which they are suggested. Checks on the
 * way what the fields refer to.
 */
export function readKnownNames(pack: Pack, reporter: Reporter): Set<string> {
  const known = new Set<string>()
  for (const { key } of pack.attributes) known.add(key)
  for (const { key, type } of pack.fields) if (isNumeric(type)) known.add(key)
  for (const { key } of pack.derived) known.add(key)
  for (const { key } of pack.resources) {
    known.add(key).add(`resources.${key}.value`).add(`resources.${key}.max`)
  }
  for (const { key } of pack.skills) {
    known.add(`skills.${key}.proficient`).add(`skills.${key}.rank`).add(`skills.${key}.mod`)
  }
  addFieldNames(pack, known, reporter)
  for (const { key, provides } of pack.lists) {
    for (const { name } of provides) known.add(`${key}.${name}`)
  }
  for (const name of known) {
    if (name.split('.').some((part) => UNREADABLE_NAMES.has(part))) known.delete(name)
  }
  return known
}

/** Fields that exist but hold no number, so that a formula can't read them by their key. */
export function textFieldKeys(fields: readonly PackField[]): Set<string> {
  return new Set(fields.filter(({ type }) => !isNumeric(type)).map(({ key }) => key))
}

/** An attribute field lends its attribute's value, a choice field the numbers of what was chosen. */
function addFieldNames(pack: Pack, known: Set<string>, reporter: Reporter): void {
  const attributeKeys = new Set<unknown>(pack.attributes.map(({ key }) => key))
  const catalogs = new Map<string, CatalogNames>()
  for (const { at, key, type, catalog, default: chosen } of pack.fields) {
    if (type === 'attribute') {
      if (!attributeKeys.has(chosen)) {
        reporter.error(
          ['fields', at, 'default'],
          `attribute field "${key}" defaults to "${shown(chosen)}", which isn't an attribute`,
          `one of: ${listed(attributeKeys)}`,
        )
      }
      known.add(`${key}Value`)
    }
    // A choice field without a catalog was reported when it was read.
    if (type !== 'choice' || catalog === null) continue
    const entries = own(pack.catalogs, catalog)
    if (!entries) {
      reporter.error(
        ['fields', at, 'catalog'],
        `choice field "${key}" uses catalog "${catalog}", which this pack doesn't define`,
      )
      continue
    }
    const names = catalogs.get(catalog) ?? readCatalogNames(entries)
    catalogs.set(catalog, names)
    if (typeof chosen !== 'string' || !names.keys.has(chosen)) {
      reporter.error(
        ['fields', at, 'default'],
        `choice field "${key}" defaults to "${shown(chosen)}", which isn't in catalog "${catalog}"`,
        suggest(shown(chosen), names.keys, reporter),
      )
    }
    // Every sheet reads the chosen entry, and every number in the catalog becomes a name of the field's own.
    const steps = sizeOf(entries).largest + NAME * names.numbers.size
    if (!reporter.spend(steps, ['fields', at], `choice field "${key}"`)) continue
    for (const name of names.numbers) known.add(`${key}.${name}`)
  }
}

interface CatalogNames {
  keys: Set<string>
  /** Members that hold a number or a tick in at least one entry. */
  numbers: Set<string>
}

function readCatalogNames(entries: readonly CatalogEntry[]): CatalogNames {
  const keys = new Set<string>()
  const numbers = new Set<string>()
  for (const entry of entries) {
    keys.add(entry.key)
    for (const name in entry) {
      const value = entry[name]
      if (typeof value === 'number' || typeof value === 'boolean') numbers.add(name)
    }
  }
  return { keys, numbers }
}

function isNumeric(type: FieldType): boolean {
  return NUMERIC_FIELD_TYPES.includes(type)
}
