// What a class and its subclass bring, level by level.
import { type Entry, entry } from './entry.ts'
import type { ClassFact, Facts, SubclassFact, SubclassSpells } from './facts.ts'
import { featureLine } from './feature-line.ts'
import { CASTERS } from './notes/casters.ts'
import { FIGHTERS } from './notes/fighters.ts'
import type { Note } from './notes/note.ts'
import { SUBCLASSES } from './notes/subclasses.ts'
import { capital, keyOf } from './words.ts'

/**
 * Something that a level brings and the sheet shows elsewhere: a feat to choose, or another use of a feature
 * told already. It is named when the level comes near, and then left out of the lists.
 */
export const ONCE = 'Once'

const ONLY_CHOICES = /^(Ability Score Improvement|Epic Boon|.* Subclass)$/
const SUBCLASS_ROW = 'Subclass feature'

/** "Action Surge (two uses)" is told by the line of "Action Surge". */
function plainName(name: string): string {
  return name.replace(/ \(.*\)$/, '')
}

function summaryOf(of: ClassFact, name: string, level: number): string {
  const told = of.features.filter((known) => known.name === plainName(name))
  const nearest = told.filter((known) => known.level <= level).at(-1) ?? told[0]
  if (!nearest) throw new Error(`${of.name}: nothing is told about ${name}`)
  return nearest.summary
}

function classFeatures(of: ClassFact): Entry[] {
  const notes = { ...FIGHTERS[of.key], ...CASTERS[of.key] }
  const seen = new Set<string>()
  return of.levels.flatMap(({ level, features }) =>
    features
      .filter((name) => name !== SUBCLASS_ROW)
      .map((name) => {
        const plain = plainName(name)
        const again = seen.has(plain)
        seen.add(plain)
        const line = featureLine(summaryOf(of, name, level), notes[plain])
        return entry({
          key: keyOf(`${of.key} ${name} ${level}`),
          name: again ? name : plain,
          group: of.name,
          class: of.key,
          level,
          ...line,
          actionType: again || ONLY_CHOICES.test(name) ? ONCE : line.actionType,
        })
      }),
  )
}

/** One line for each level, or for each of several lists to choose from. */
function spellsText(spells: SubclassSpells): string {
  const lines = Object.entries(spells).map(([key, names]) => {
    if (Array.isArray(names)) return `Level ${key}: ${names.join(', ')}.`
    const later = Object.entries(names).map(([level, known]) => `${level}: ${known.join(', ')}`)
    return `${capital(key)}, level ${later.join('; ')}.`
  })
  const isChoice = Object.values(spells).some((names) => !Array.isArray(names))
  return [isChoice ? ONE_OF_THESE : ALL_OF_THESE, ...lines].join('\n')
}

const ALL_OF_THESE = 'Always prepared: add them as you reach their level, and set them to Always.'
const ONE_OF_THESE =
  'After each Long Rest choose a land. Its spells are always prepared: set them to Always.'
const SPELLS_ELSEWHERE = ' (see subclassSpells)'

function subclassFeatures(of: SubclassFact): Entry[] {
  return of.features.flatMap((known) => {
    const summary = known.summary.includes(SPELLS_ELSEWHERE)
      ? spellsText(of.subclassSpells ?? {})
      : known.summary
    const note = SUBCLASSES[of.key]?.[known.name]
    const line = (name: string, told: Note | undefined) =>
      entry({
        key: keyOf(`${of.key} ${name}`),
        name,
        group: of.name,
        class: of.class,
        subclass: of.name,
        level: known.level,
        ...featureLine(summary, told),
      })
    const { apart } = note ?? {}
    return [line(known.name, note), ...(apart ? [line(`${known.name}: ${apart.name}`, apart)] : [])]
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
    description: of.features
      .filter((known) => known.level === 3)
      .map((known) => `${known.name}: ${known.summary.replace(SPELLS_ELSEWHERE, '')}`)
      .join(' '),
  }))
}
