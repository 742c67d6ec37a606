// What a character has because of what it is: class features and the like. Never stored.
import { keyed, own } from '../records.ts'
import type { CatalogEntry, FeatureGroup, FeatureSet, Pack, Sheet, SheetFeature } from '../types.ts'
import { numberOr } from './numbers.ts'
import { catalogOf } from './pack-index.ts'
import { sameText, textOf } from './text.ts'

export function resolveFeatures(pack: Pack, fields: Sheet['fields']): FeatureGroup[] {
  const values = keyed<unknown>()
  for (const { key, value } of fields) values[key] = value
  return pack.featureSets.map((set) => {
    const { key, name, hint, upTo } = set
    const reached = upTo ? numberOr(own(values, upTo.field), 0) : Number.POSITIVE_INFINITY
    const items: SheetFeature[] = []
    const next: SheetFeature[] = []
    for (const entry of catalogOf(pack, set.catalog)) {
      const level = upTo ? numberOr(own(entry, upTo.prop), 0) : 0
      const place = level <= reached ? items : level === reached + 1 ? next : null
      if (place && matches(set, entry, values)) place.push(featureOf(set, entry, level))
    }
    return { key, name, hint, items: items.sort((a, b) => a.level - b.level), next }
  })
}

/** An entry that says nothing of a property suits every character. */
function matches(
  set: FeatureSet,
  entry: CatalogEntry,
  values: Readonly<Record<string, unknown>>,
): boolean {
  return Object.entries(set.match).every(([property, field]) => {
    const wanted = own(entry, property) ?? ''
    return wanted === '' || sameText(wanted, own(values, field))
  })
}

function featureOf(set: FeatureSet, entry: CatalogEntry, level: number): SheetFeature {
  const carried = keyed<unknown>()
  for (const property of set.carry) {
    const value = own(entry, property)
    if (value !== undefined) carried[property] = value
  }
  return Object.assign(carried, {
    key: entry.key,
    name: textOf(own(entry, 'name')) || entry.key,
    group: textOf(own(entry, 'group')),
    level,
    description: textOf(own(entry, 'description')),
  })
}
