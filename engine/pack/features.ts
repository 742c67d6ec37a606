// Feature sets: which catalog entries a character has because of its choices, such as class features.
import { KEY_PATTERN, shown } from '../terms.ts'
import type { FeatureSet, Keyed, Pack, PathStep } from '../types.ts'
import { sizeOf } from './budget.ts'
import { isRecord, keyed, own } from './checks.ts'
import { named } from './formulas.ts'
import type { Reporter } from './problems.ts'
import { textOr } from './stats.ts'

type Raw = Record<string, unknown>

/**
 * A set with a fault is reported and left out, and the loop goes on with the next one. The fields
 * and catalogs of the pack must be read by then.
 */
export function readFeatureSets(
  { featureSets }: Raw,
  reporter: Reporter,
  pack: Pick<Pack, 'fields' | 'catalogs'>,
): FeatureSet[] {
  // Leaving the member out is fine; any other value that isn't a list is a problem.
  if (featureSets === undefined) return []
  if (!Array.isArray(featureSets)) {
    reporter.error(['featureSets'], '"featureSets" must be a list')
    return []
  }
  // The keys are typed as unknown so that raw values can be looked up as they are. A missing
  // `upTo.field` finds nothing and fails the number test below.
  const fieldTypes = new Map<unknown, string>(pack.fields.map(({ key, type }) => [key, type]))
  const sets: FeatureSet[] = []
  for (const [at, entry] of featureSets.entries()) {
    const path = ['featureSets', at]
    if (!isRecord(entry) || typeof entry.key !== 'string' || !KEY_PATTERN.test(entry.key)) {
      reporter.error(path, 'each feature set needs a usable "key"')
      continue
    }
    const { key, catalog, carry } = entry
    const entries = typeof catalog === 'string' ? own(pack.catalogs, catalog) : undefined
    if (typeof catalog !== 'string' || !entries) {
      reporter.error(
        [...path, 'catalog'],
        `feature set "${key}" uses catalog "${named(catalog)}", which this pack doesn't define`,
      )
      continue
    }
    const match = readMatch(entry.match, key, [...path, 'match'], fieldTypes, reporter)
    // Null means the problem is already reported. A set without conditions gets an empty object,
    // which is truthy and passes.
    if (!match) continue
    const upTo = isRecord(entry.upTo) ? entry.upTo : null
    if (upTo && fieldTypes.get(upTo.field) !== 'number') {
      reporter.error(
        [...path, 'upTo', 'field'],
        `feature set "${key}": upTo.field must name a number field`,
      )
      continue
    }
    // One unit of work for each matched property and each carried one. With two matches, one carry
    // and 50 entries, 150 is spent on top of the size of the catalog.
    const matched = Object.keys(match).length + (Array.isArray(carry) ? carry.length : 0)
    reporter.spend(sizeOf(entries).all + entries.length * matched, path, `feature set "${key}"`)
    sets.push({
      key,
      name: textOr(entry.name, key),
      catalog,
      match,
      upTo: upTo && { field: shown(upTo.field), prop: textOr(upTo.prop, '') },
      carry: Array.isArray(carry) ? carry.map(shown) : [],
      hint: textOr(entry.hint, ''),
    })
  }
  return sets
}

/** The field that each property of an entry is compared with; null when a field doesn't exist. */
function readMatch(
  written: unknown,
  set: string,
  path: readonly PathStep[],
  fieldTypes: ReadonlyMap<unknown, string>,
  reporter: Reporter,
): Keyed<string> | null {
  const match = keyed<string>()
  // Anything but a record counts as no conditions, so the loop has nothing to do.
  for (const [property, field] of Object.entries(isRecord(written) ? written : {})) {
    if (typeof field !== 'string' || !fieldTypes.has(field)) {
      reporter.error([...path, property], `feature set "${set}": no field called "${named(field)}"`)
      // Stops at the first unknown field, so one set reports at most one problem of its match.
      return null
    }
    match[property] = field
  }
  return match
}
