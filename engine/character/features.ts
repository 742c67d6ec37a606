// What a character has because of what it is: class features and the like. Never stored.
import { keyed, own } from '../records.ts'
import type { CatalogEntry, FeatureGroup, FeatureSet, Pack, Sheet, SheetFeature } from '../types.ts'
import { numberOr } from './numbers.ts'
import { catalogOf } from './pack-index.ts'
import { plainText, textOf } from './text.ts'

/** A feature with what a character's fields must say to have it. */
interface Candidate {
  feature: SheetFeature
  wanted: readonly { field: string; text: string }[]
}

export function resolveFeatures(pack: Pack, fields: Sheet['fields']): FeatureGroup[] {
  const values = keyed<unknown>()
  const texts = keyed<string>()
  for (const { key, value } of fields) {
    values[key] = value
    texts[key] = plainText(value)
  }
  return pack.featureSets.map((set) => {
    const { key, name, hint, upTo } = set
    const reached = upTo ? numberOr(values[upTo.field], 0) : Number.POSITIVE_INFINITY
    const items: SheetFeature[] = []
    const next: SheetFeature[] = []
    for (const { feature, wanted } of candidatesOf(pack, set)) {
      if (feature.level > reached + 1) break
      if (!wanted.every(({ field, text }) => texts[field] === text)) continue
      if (feature.level <= reached) items.push(feature)
      else if (feature.level === reached + 1) next.push(feature)
    }
    return { key, name, hint, items, next }
  })
}

const candidates = new WeakMap<FeatureSet, readonly Candidate[]>()

/** In the order of their levels, and of the catalog within a level. The same for every character. */
function candidatesOf(pack: Pack, set: FeatureSet): readonly Candidate[] {
  let known = candidates.get(set)
  if (!known) {
    known = catalogOf(pack, set.catalog)
      .map((entry) => ({ feature: featureOf(set, entry), wanted: wantedBy(set, entry) }))
      .sort((a, b) => a.feature.level - b.feature.level)
    candidates.set(set, known)
  }
  return known
}

/** An entry that says nothing of a property suits every character. */
function wantedBy(set: FeatureSet, entry: CatalogEntry): Candidate['wanted'] {
  return Object.entries(set.match).flatMap(([property, field]) => {
    const value = own(entry, property) ?? ''
    return value === '' ? [] : [{ field, text: plainText(value) }]
  })
}

function featureOf(set: FeatureSet, entry: CatalogEntry): SheetFeature {
  const carried = keyed<unknown>()
  for (const property of set.carry) {
    const value = own(entry, property)
    if (value !== undefined) carried[property] = value
  }
  return Object.assign(carried, {
    key: entry.key,
    name: textOf(own(entry, 'name')) || entry.key,
    group: textOf(own(entry, 'group')),
    level: set.upTo ? numberOr(own(entry, set.upTo.prop), 0) : 0,
    description: textOf(own(entry, 'description')),
  })
}
