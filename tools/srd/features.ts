// What a class and its subclass bring, level by level, with what each costs to use and the pool it spends.
import { type Entry, entry } from './entry.ts'
import type { ClassFact, Facts, FeatureFact, SubclassFact, SubclassSpells } from './facts.ts'
import { keyOf } from './words.ts'

/** The pool that a feature's uses are counted in. */
const POOLS: Record<string, string> = {
  Rage: 'rages',
  'Bardic Inspiration': 'bardicInspiration',
  'Channel Divinity': 'channelDivinity',
  'Divine Intervention': 'divineIntervention',
  'Wild Shape': 'wildShapes',
  'Second Wind': 'secondWinds',
  'Action Surge': 'actionSurges',
  Indomitable: 'indomitable',
  "Monk's Focus": 'focusPoints',
  'Uncanny Metabolism': 'uncannyMetabolism',
  'Lay On Hands': 'layOnHands',
  "Paladin's Smite": 'freeSmites',
  'Faithful Steed': 'freeSteeds',
  'Favored Enemy': 'favoredEnemy',
  Tireless: 'tireless',
  "Nature's Veil": 'naturesVeil',
  'Stroke of Luck': 'strokeOfLuck',
  'Font of Magic': 'sorceryPoints',
  'Innate Sorcery': 'innateSorcery',
  'Magical Cunning': 'magicalCunning',
  'Contact Patron': 'contactPatron',
  'Mystic Arcanum': 'mysticArcanum',
  'Arcane Recovery': 'arcaneRecovery',
  'Signature Spells': 'signatureSpells',
}

/** Features that are used on purpose, though their line doesn't begin with what they cost. */
const COSTS: Record<string, string> = {
  'Reckless Attack': 'With an attack',
  'Brutal Strike': 'With an attack',
  'Channel Divinity': 'Action',
  'Wild Companion': 'Action',
  'Action Surge': 'Free',
  'Tactical Mind': 'Free',
  Indomitable: 'Free',
  "Monk's Focus": 'Bonus Action',
  'Uncanny Metabolism': 'At Initiative',
  'Stunning Strike': 'With a hit',
  'Superior Defense': 'Start of turn',
  "Paladin's Smite": 'Bonus Action',
  'Faithful Steed': 'Action',
  'Abjure Foes': 'Action',
  'Favored Enemy': 'Bonus Action',
  'Sneak Attack': 'With a hit',
  'Cunning Strike': 'With a hit',
  'Devious Strikes': 'With a hit',
  'Stroke of Luck': 'Free',
  'Font of Magic': 'Bonus Action',
  Metamagic: 'With a spell',
  'Magical Cunning': '1 minute',
  'Mystic Arcanum': 'Action',
  'Contact Patron': '1 minute',
  'Arcane Recovery': 'Short Rest',
  'Signature Spells': 'Action',
  'Spell Mastery': 'Action',
  'Preserve Life': 'Action',
  "Land's Aid": 'Action',
  "Nature's Sanctuary": 'Action',
  'Sacred Weapon': 'With an attack',
  'Wholeness of Body': 'Bonus Action',
  'Quivering Palm': 'With a hit',
  'Hurl Through Hell': 'With a hit',
  "Dark One's Own Luck": 'Free',
}

export const ALWAYS_ON = 'Always on'

const LEADING_COST = /^(Bonus Action|Reaction|Magic action|Action)\b(?:(?:, | (?=if ))([^:]+))?: /

/** What a feature costs, and its line without the words that say so. */
export function costOf(name: string, summary: string): { actionType: string; text: string } {
  const found = LEADING_COST.exec(summary)
  if (!found) return { actionType: COSTS[name] ?? ALWAYS_ON, text: summary }
  const rest = summary.slice(found[0].length)
  const text = found[2] ? `For ${found[2]}: ${rest}` : rest
  return {
    actionType: found[1] === 'Magic action' ? 'Action' : (found[1] ?? ALWAYS_ON),
    text: text.charAt(0).toUpperCase() + text.slice(1),
  }
}

/** "Action Surge (two uses)" is told by the line of "Action Surge". */
function plainName(name: string): string {
  return name.replace(/ \(.*\)$/, '')
}

function feature(
  owner: { name: string; class: string; subclass?: string },
  at: { level: number; name: string; summary: string },
): Entry {
  const plain = plainName(at.name)
  const { actionType, text } = costOf(plain, at.summary)
  return entry({
    key: keyOf(`${owner.subclass ?? owner.class} ${at.name} ${at.level}`),
    name: at.name,
    group: owner.name,
    class: owner.class,
    subclass: owner.subclass,
    level: at.level,
    actionType,
    resource: POOLS[plain],
    description: text,
  })
}

function summaryOf(of: ClassFact, name: string, level: number): string {
  const plain = name.replace(/ \(.*\)$/, '')
  const told = of.features.filter((known: FeatureFact) => known.name === plain)
  const nearest = told.filter((known) => known.level <= level).at(-1) ?? told[0]
  if (!nearest) throw new Error(`${of.name}: nothing is told about ${name}`)
  return nearest.summary
}

function classFeatures(of: ClassFact): Entry[] {
  return of.levels.flatMap(({ level, features }) =>
    features
      .filter((name) => name !== 'Subclass feature')
      .map((name) =>
        feature(
          { name: of.name, class: of.key },
          { level, name, summary: summaryOf(of, name, level) },
        ),
      ),
  )
}

function spellsText(spells: SubclassSpells): string {
  return Object.entries(spells)
    .map(([level, names]) =>
      Array.isArray(names)
        ? `Level ${level}: ${names.join(', ')}.`
        : `${level.charAt(0).toUpperCase()}${level.slice(1)}: ${Object.values(names).flat().join(', ')}.`,
    )
    .join(' ')
}

function subclassFeatures(of: SubclassFact): Entry[] {
  return of.features.map((known) => {
    const spells = of.subclassSpells && known.summary.includes('(see subclassSpells)')
    const summary = spells
      ? `${known.summary.replace(' (see subclassSpells)', '')} ${spellsText(of.subclassSpells ?? {})}`
      : known.summary
    return feature(
      { name: of.name, class: of.class, subclass: of.name },
      { level: known.level, name: known.name, summary },
    )
  })
}

export function features(facts: Facts): Entry[] {
  return [...facts.classes.flatMap(classFeatures), ...facts.subclasses.flatMap(subclassFeatures)]
}

export function subclasses(facts: Facts): Entry[] {
  return facts.subclasses.map((of) => ({
    key: keyOf(of.key),
    name: of.name,
    class: of.class,
    description: `${of.features
      .filter((known) => known.level === 3)
      .map((known) => `${known.name}: ${known.summary.replace(' (see subclassSpells)', '')}`)
      .join(' ')}`,
  }))
}
