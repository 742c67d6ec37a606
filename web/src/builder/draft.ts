// What somebody has decided about a character that they are making. Nothing of it touches the character before the
// last step.
import { isRecord, keyed, own } from '../../../engine/records.ts'
import type { Character } from '../../../engine/types.ts'
import { nameOf } from '../sheet/fields/fields-of.ts'
import { entryOf, fieldOf } from '../sheet/labels.ts'
import { asList, keysOption, textOption } from '../sheet/options.ts'
import type { PackEntry, PackFile } from '../sheet/pack-file.ts'
import { factText } from './fact-text.ts'
import { finalScores, type ScoreChoices } from './scores.ts'
import { type BuilderStep, type ChoiceRules, firstOf, type Path, type SkillRules } from './steps.ts'

export interface BuilderDraft extends ScoreChoices {
  /** Empty while the character has none. */
  name: string
  /** As the character has them, with what was chosen since. */
  fields: Record<string, unknown>
  /** In the order in which they were chosen. */
  skills: string[]
}

/** What the screen of a step is given. */
export interface StepProps<Step extends BuilderStep> {
  step: Step
  pack: PackFile
  draft: BuilderDraft
  change: (changes: Partial<BuilderDraft>) => void
}

export type Attribute = NonNullable<PackFile['attributes']>[number]

/** Reads a property of an entry that was chosen before. */
export type Lookup = (path: Path) => unknown

const CHEAPEST_SCORE = 8
const NAMELESS = 'Unnamed Hero'

export function newDraft(pack: PackFile, character: Character): BuilderDraft {
  return {
    name: nameOf(character),
    fields: { ...character.fields },
    method: 'standard',
    standard: {},
    pointBuy: Object.fromEntries((pack.attributes ?? []).map(({ key }) => [key, CHEAPEST_SCORE])),
    manual: { ...character.attributes },
    rolled: null,
    rolledAssign: {},
    bonusPattern: 0,
    bonusPick: {},
    skills: [],
  }
}

/** The catalog that a choice is made from. */
export const catalogFor = (pack: PackFile, field: string): string | undefined =>
  fieldOf(pack, field)?.catalog

export const chosenEntry = (
  pack: PackFile,
  { fields }: Pick<BuilderDraft, 'fields'>,
  field: string,
): PackEntry | undefined => entryOf(pack, catalogFor(pack, field), own(fields, field))

export function lookupIn(pack: PackFile, draft: Pick<BuilderDraft, 'fields'>): Lookup {
  return (path = '') => {
    const dot = path.indexOf('.')
    const entry = chosenEntry(pack, draft, path.slice(0, dot))
    return dot > 0 && entry ? own(entry, path.slice(dot + 1)) : undefined
  }
}

/** Skills and bonuses hang on what was chosen, so they are chosen anew. */
export const choose = (
  { fields }: BuilderDraft,
  { field }: ChoiceRules,
  entry: PackEntry,
): Partial<BuilderDraft> => ({
  fields: { ...fields, [field]: entry.key },
  skills: [],
  bonusPick: {},
})

export interface SkillOffer {
  /** Those that the character has already. */
  granted: string[]
  open: string[]
  count: number
}

export function skillsOffered(step: SkillRules, lookup: Lookup): SkillOffer {
  const granted = keysOption(lookup(step.grant))
  return {
    granted,
    open: keysOption(lookup(step.from)).filter((key) => !granted.includes(key)),
    count: Number(lookup(step.count)) || 0,
  }
}

/**
 * The finished character: all that no step asked about stays as it is now, but for hit points of another die and for a
 * subclass of another class, which the next level asks for anew.
 */
export function finished(
  pack: PackFile,
  steps: BuilderStep[],
  draft: BuilderDraft,
  character: Character,
): Character {
  const made = structuredClone(character)
  made.name = draft.name.trim() || NAMELESS
  for (const { field, match } of asList(pack.leveling?.choices)) {
    const belongsTo = Object.values(match ?? {})
    const isLeft = belongsTo.some((key) => draft.fields[key] !== character.fields[key])
    if (field && isLeft) made.fields[field] = ''
  }
  for (const step of steps) {
    if (step.type !== 'choice') continue
    made.fields[step.field] = draft.fields[step.field]
    const defaults = chosenEntry(pack, draft, step.field)?.defaults
    if (isRecord(defaults) && isRecord(defaults.fields)) {
      Object.assign(made.fields, defaults.fields)
    }
  }
  for (const step of steps) {
    if (step.type !== 'finish') continue
    for (const key of step.fields) made.fields[key] = draft.fields[key]
  }
  const { hitDie, list } = pack.leveling ?? {}
  const dieOf = (of: Character) => lookupIn(pack, of)(textOption(hitDie))
  if (list && dieOf(made) !== dieOf(character)) made.lists[list] = []
  Object.assign(made.attributes, finalScores(draft, steps, pack.attributes ?? []))
  const skills = firstOf(steps, 'skills')
  if (skills) {
    const { granted } = skillsOffered(skills, lookupIn(pack, draft))
    const learned = new Set([...granted, ...draft.skills])
    made.skills = keyed()
    for (const { key } of asList(pack.skills)) {
      made.skills[key] = { proficient: learned.has(key), rank: 0 }
    }
  }
  return made
}

/** What the chosen entries' own cards said about the attributes, for whoever is about to set them. */
export function remindersOf(
  pack: PackFile,
  steps: BuilderStep[],
  draft: BuilderDraft,
): { name: string; says: string }[] {
  const names = (pack.attributes ?? []).map(({ key, name }) => name ?? key)
  return steps.flatMap((step) => {
    const entry = step.type === 'choice' && chosenEntry(pack, draft, step.field)
    if (!entry) return []
    const facts = step.show
      .map((fact) => ({ label: fact.label, text: factText(fact, entry) }))
      .filter(({ text }) => names.some((name) => text.includes(name)))
    return facts.length > 0
      ? [
          {
            name: entry.name ?? entry.key,
            says: facts.map(({ label, text }) => `${label.toLowerCase()} ${text}`).join(', '),
          },
        ]
      : []
  })
}
