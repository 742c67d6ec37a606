// Attributes, fields, derived stats and skills: what a character holds besides its pools and lists.
import { FIELD_TYPES, shown } from '../terms.ts'
import type {
  FieldType,
  PackAttribute,
  PackDerived,
  PackField,
  PackSkill,
  SkillLevel,
} from '../types.ts'
import { checkEntryKey, isRecord, numberOr, readList } from './checks.ts'
import type { Reporter } from './problems.ts'

type Raw = Record<string, unknown>

/**
 * An attribute whose min is above its max is reported but kept, so its key still exists for
 * whatever refers to it.
 */
export function readAttributes(raw: Raw, reporter: Reporter): PackAttribute[] {
  const attributes: PackAttribute[] = []
  for (const [at, entry] of readList(raw, reporter, 'attributes').entries()) {
    if (!checkEntryKey(entry, reporter, 'attributes', at)) continue
    const { key } = entry
    const min = numberOr(entry.min, null)
    const max = numberOr(entry.max, null)
    if (min !== null && max !== null && min > max) {
      reporter.error(
        ['attributes', at, 'min'],
        `attribute "${key}" has min ${min} above max ${max}`,
      )
    }
    // Without a default the attribute starts at its min, or at 0 if it has none: min 8 alone gives
    // 8.
    attributes.push({
      at,
      key,
      name: textOr(entry.name, key),
      min,
      max,
      default: numberOr(entry.default, min ?? 0),
      description: textOr(entry.description, null),
    })
  }
  return attributes
}

/**
 * Only a bad key or an unknown type drops a field. A select without options or a choice without a
 * catalog is reported and kept, with null in that place.
 */
export function readFields(raw: Raw, reporter: Reporter): PackField[] {
  const fields: PackField[] = []
  for (const [at, entry] of readList(raw, reporter, 'fields').entries()) {
    if (!checkEntryKey(entry, reporter, 'fields', at)) continue
    // Only a type left out becomes text; a written null goes on to the type check and is reported.
    const { key, type = 'text' } = entry
    if (!isFieldType(type)) {
      reporter.error(
        ['fields', at, 'type'],
        `field "${key}" has type "${shown(type)}"`,
        `allowed: ${FIELD_TYPES.join(', ')}`,
      )
      continue
    }
    // Copied, so the field doesn't share its array with the raw pack. Options are read for every
    // type, though only select requires them.
    const options = Array.isArray(entry.options) ? [...entry.options] : null
    const catalog = typeof entry.catalog === 'string' ? entry.catalog : null
    if (type === 'select' && !options) {
      reporter.error(['fields', at], `select field "${key}" needs an "options" list`)
    }
    if (type === 'choice' && catalog === null) {
      reporter.error(['fields', at], `choice field "${key}" needs a "catalog" to choose from`)
    }
    // A written default is kept as it is, null included, and isn't compared with the type, min or
    // max here. Only a missing one takes fieldFallback.
    fields.push({
      at,
      key,
      name: textOr(entry.name, key),
      type,
      default: entry.default === undefined ? fieldFallback(type) : entry.default,
      min: numberOr(entry.min, null),
      max: numberOr(entry.max, null),
      options,
      catalog,
      description: textOr(entry.description, null),
    })
  }
  return fields
}

/**
 * Takes over the formula as text only: ast stays null and variables stays empty here, so a formula
 * that doesn't parse passes this step unnoticed.
 */
export function readDerived(raw: Raw, reporter: Reporter): PackDerived[] {
  const derived: PackDerived[] = []
  for (const [at, entry] of readList(raw, reporter, 'derived').entries()) {
    if (!checkEntryKey(entry, reporter, 'derived', at)) continue
    const { key, formula, outOf } = entry
    if (typeof formula !== 'string' || formula.trim() === '') {
      reporter.error(
        ['derived', at],
        `derived stat "${key}" has no "formula"`,
        'a derived stat is calculated -- if a player types it by hand, it belongs in "fields"',
      )
      continue
    }
    // outOf is trimmed, and one made of blanks counts as none. A display other than "bar" becomes
    // null without a report.
    derived.push({
      at,
      key,
      name: textOr(entry.name, key),
      formula,
      ast: null,
      variables: [],
      round: textOr(entry.round, null),
      description: textOr(entry.description, null),
      outOf: typeof outOf === 'string' && outOf.trim() !== '' ? outOf.trim() : null,
      display: entry.display === 'bar' ? 'bar' : null,
    })
  }
  return derived
}

/**
 * The attribute is taken as written; whether the pack has it can't be told from the raw skills
 * alone and isn't checked here.
 */
export function readSkills(raw: Raw, reporter: Reporter): PackSkill[] {
  const skills: PackSkill[] = []
  for (const [at, entry] of readList(raw, reporter, 'skills').entries()) {
    if (!checkEntryKey(entry, reporter, 'skills', at)) continue
    skills.push({
      at,
      key: entry.key,
      name: textOr(entry.name, entry.key),
      attribute: textOr(entry.attribute, null),
      description: textOr(entry.description, null),
    })
  }
  return skills
}

/** The steps a skill goes through, one click after the other. They have no keys. */
export function readSkillLevels(raw: Raw, reporter: Reporter): SkillLevel[] {
  const levels: SkillLevel[] = []
  for (const [at, entry] of readList(raw, reporter, 'skillLevels').entries()) {
    if (!isRecord(entry)) {
      reporter.error(
        ['skillLevels', at],
        'each skill level must be an object like { "name": "Proficient", "proficient": true }',
      )
      continue
    }
    // The name falls back on the index in the written list, so a nameless third entry is "Level 2"
    // even if an earlier one was skipped. Only true itself makes a level proficient, not 1 or
    // "true".
    levels.push({
      name: textOr(entry.name, `Level ${at}`),
      proficient: entry.proficient === true,
      rank: numberOr(entry.rank, 0),
    })
  }
  return levels
}

/** The value when it is text that says something. */
export function textOr<T>(value: unknown, fallback: T): string | T {
  // Text made of blanks passes, since nothing is trimmed. The fallback's type is the caller's
  // choice: null for an optional text, the key for a name.
  return typeof value === 'string' && value !== '' ? value : fallback
}

function fieldFallback(type: FieldType): unknown {
  // Every type besides number and boolean starts as empty text, select and choice included.
  if (type === 'number') return 0
  return type === 'boolean' ? false : ''
}

function isFieldType(type: unknown): type is FieldType {
  // Tests against the same FIELD_TYPES that the error in readFields lists as allowed, so the two
  // can't drift apart.
  return FIELD_TYPES.some((known) => known === type)
}
