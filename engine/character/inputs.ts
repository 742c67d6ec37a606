// What a player typed or picked, as the sheet shows it and as formulas read it.
import { keyed, own } from '../records.ts'
import type { CatalogEntry, Pack, PackAttribute, PackField, Scope, Sheet } from '../types.ts'
import { clamp, numberOr, readNumber } from './numbers.ts'
import { catalogEntry, isAttribute } from './pack-index.ts'
import { ownOr, recordOrNone, type Stored } from './stored.ts'
import { textOf } from './text.ts'

/** Also puts every number and tick into the scope, and what a formula may ask of a picked entry. */
export function resolveFields(pack: Pack, stored: Stored, scope: Scope): Sheet['fields'] {
  return pack.fields.map((field) => ({
    key: field.key,
    name: field.name,
    type: field.type,
    value: resolveField(pack, field, stored, scope),
  }))
}

function resolveField(pack: Pack, field: PackField, stored: Stored, scope: Scope): unknown {
  const raw = ownOr(stored.fields, field.key, field.default)
  switch (field.type) {
    case 'number': {
      const value = clamp(readNumber(raw, numberOr(field.default, 0)), field.min, field.max)
      scope[field.key] = value
      return value
    }
    case 'boolean': {
      const value = Boolean(raw)
      scope[field.key] = value
      return value
    }
    case 'attribute': {
      const key = isAttribute(pack, raw) ? raw : field.default
      scope[`${field.key}Value`] = readNumber(own(stored.attributes, textOf(key)), 0)
      return key
    }
    case 'choice': {
      const entry =
        catalogEntry(pack, field.catalog, raw) ?? catalogEntry(pack, field.catalog, field.default)
      scope[field.key] = choiceScope(entry)
      return entry?.key ?? null
    }
    default:
      return raw
  }
}

const numbersOf = new WeakMap<CatalogEntry, readonly [string, unknown][]>()

/** The numbers and ticks of a picked entry: what "class.hitDie" reads. */
function choiceScope(entry: CatalogEntry | undefined): Scope {
  const scope = keyed<unknown>()
  if (!entry) return scope
  let numbers = numbersOf.get(entry)
  if (!numbers) {
    numbers = Object.entries(entry).filter(
      ([, value]) => typeof value === 'boolean' || Number.isFinite(value),
    )
    numbersOf.set(entry, numbers)
  }
  for (const [key, value] of numbers) scope[key] = value
  return scope
}

export function resolveAttributes(
  pack: Pack,
  stored: Stored,
  scope: Scope,
  problems: Sheet['problems'],
): Sheet['attributes'] {
  return pack.attributes.map((attribute) => {
    const { key, name, min, max } = attribute
    const raw = readNumber(ownOr(stored.attributes, key, attribute.default), attribute.default)
    const value = clamp(raw, min, max)
    if (value !== raw) {
      problems.push({
        severity: 'warning',
        key,
        message: `${name} was ${raw}, outside the allowed ${rangeOf(attribute)}; using ${value}`,
      })
    }
    scope[key] = value
    return { key, name, value, min, max }
  })
}

function rangeOf({ min, max }: PackAttribute): string {
  if (min === null) return `most of ${max}`
  return max === null ? `least of ${min}` : `${min}-${max}`
}

/** Ticks and ranks come first: derived stats read them. The modifiers are worked out after those. */
export function skillScope(pack: Pack, stored: Stored): Scope {
  const skills = keyed<unknown>()
  for (const { key } of pack.skills) {
    const skill = recordOrNone(own(stored.skills, key))
    skills[key] = {
      proficient: Boolean(own(skill, 'proficient')),
      rank: readNumber(own(skill, 'rank'), 0),
      mod: 0,
    }
  }
  return skills
}
