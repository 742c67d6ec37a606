// The keys by which formulas, the sheet and stored characters know an entry. A new entry's key follows its name, and
// everything in the draft that reads it follows the key.
import { isRecord } from '../../../../engine/records.ts'
import { RESERVED_KEYS, ROLL_CONTEXT_VARIABLES } from '../../../../engine/terms.ts'
import type { PackDraft } from '../../../../protocol/index.ts'
import { asList } from '../../sheet/options.ts'
import { changeEach, withMembers } from './share.ts'
import { listedOnSheet, renameOnSheet } from './sheet-places.ts'

/** The members of a game system whose entries the form shows. */
export type EntryList =
  'attributes' | 'fields' | 'derived' | 'resources' | 'skills' | 'rollTemplates'

/** Those and the lists of the sheet, whose keys formulas read too. */
const KEYED = ['attributes', 'fields', 'derived', 'resources', 'skills', 'rollTemplates', 'lists']

/** The members with a formula that may read an entry's key. */
const FORMULAS = [
  ['derived', 'formula'],
  ['resources', 'max'],
  ['rollTemplates', 'formula'],
] as const

/** In formulas: a part of a longer name ("mod" in "skills.stealth.mod"), and dice ("d6" in "{attributeMod}d6"). */
const SPOKEN_FOR = /(?<=\.)\w+|(?<![A-Za-z_])d\d+(?:k[hl]\d+)?/g

/**
 * What no new key may be called. Besides the keys there are, that is every word which formulas or the sheet use for
 * something else: a key that came to be "max" on the way to "maximumLuck" would take each `max(…)` along.
 */
export function takenKeys(draft: PackDraft): Set<string> {
  const keys = KEYED.flatMap((list) => textsOf(draft[list], 'key'))
  const formulas = FORMULAS.flatMap(([list, member]) => textsOf(draft[list], member))
  const words = [...formulas, String(draft.skillMod)].flatMap(
    (text) => text.match(SPOKEN_FOR) ?? [],
  )
  return new Set([
    ...RESERVED_KEYS,
    ...ROLL_CONTEXT_VARIABLES,
    ...keys,
    ...words,
    ...listedOnSheet(draft),
  ])
}

const textsOf = (list: unknown, member: string): string[] =>
  asList(list)
    .map((entry) => (isRecord(entry) ? entry[member] : null))
    .filter((value) => typeof value === 'string')

export function keyFromName(name: string, taken: ReadonlySet<string>): string {
  const base = name
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .replace(/[^A-Za-z0-9]+([A-Za-z0-9]?)/g, (_, next: string) => next.toUpperCase())
    .replace(/^\d+/, '')
    .replace(/^[A-Z]/, (first) => first.toLowerCase())
  const free = base || 'thing'
  let key = free
  for (let next = 2; taken.has(key); next++) key = `${free}${next}`
  return key
}

/** Everything in the draft that reads the old key reads the new one. The entry's own key is left to the caller. */
export function renameKey(draft: PackDraft, from: string, to: string): PackDraft {
  const word = new RegExp(`(?<![A-Za-z0-9_])${from}(?![A-Za-z0-9_])`, 'g')
  const inFormula = (text: unknown) => (typeof text === 'string' ? text.replace(word, to) : text)
  const lists = FORMULAS.map(([list, member]) => [
    list,
    changeEach(draft[list], (entry) => withMembers(entry, { [member]: inFormula(entry[member]) })),
  ])
  const renamed = withMembers(draft, {
    ...Object.fromEntries(lists),
    skillMod: inFormula(draft.skillMod),
    skills: changeEach(draft.skills, (skill) =>
      skill.attribute === from ? { ...skill, attribute: to } : skill,
    ),
  })
  return renameOnSheet(renamed, from, to)
}
