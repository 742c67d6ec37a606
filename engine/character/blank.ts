import { isRecord, keyed, own } from '../records.ts'
import { NEW_CHARACTER_NAME } from '../terms.ts'
import type { Character, CharacterOverrides, Keyed, Pack } from '../types.ts'
import { sanitizeCharacter } from './clean.ts'
import { resolveCharacter } from './resolve.ts'

/**
 * A new character of the pack. Its pools are filled last, for the character the overrides make of it:
 * a finished build starts with its own hit points, not with those of the pack's defaults.
 */
export function blankCharacter(pack: Pack, overrides: CharacterOverrides = {}): Character {
  const character: Character = {
    systemId: pack.id,
    systemVersion: pack.version,
    name: overrides.name || NEW_CHARACTER_NAME,
    fields: keyed(),
    attributes: keyed(),
    skills: keyed(),
    resources: keyed(),
    lists: keyed(),
  }
  for (const { key } of pack.lists) character.lists[key] = []
  for (const { key, default: value } of pack.fields) character.fields[key] = value
  for (const { key, default: value } of pack.attributes) character.attributes[key] = value
  for (const { key } of pack.skills) character.skills[key] = { rank: 0, proficient: false }
  merge(character.fields, overrides.fields)
  merge(character.attributes, overrides.attributes)
  merge(character.skills, overrides.skills)

  character.resources = startingPools(pack, character)
  merge(character.resources, overrides.resources)
  return character
}

/** What each pool of this character starts with: all of it, or the pack's own figure. */
export function startingPools(pack: Pack, character: Character): Character['resources'] {
  const sheet = resolveCharacter(pack, character)
  const fullOf = keyed<number>()
  for (const { key, max } of sheet.resources) fullOf[key] = max
  const pools: Character['resources'] = keyed()
  for (const { key, start } of pack.resources) {
    const full = own(fullOf, key) ?? 0
    pools[key] = { value: start === 'full' ? full : Math.min(start, full) }
  }
  return pools
}

function merge<T>(into: Keyed<T>, over: Readonly<Record<string, T>> | undefined): void {
  if (isRecord(over)) Object.assign(into, over)
}

/** Whether two characters were made alike, whatever befell them since. */
export function isMadeAlike(pack: Pack, one: Character, other: Character): boolean {
  return makingOf(pack, one) === makingOf(pack, other)
}

function makingOf(pack: Pack, character: Character): string {
  const { name, fields, attributes, skills, lists } = sanitizeCharacter(pack, character)
  return JSON.stringify([name, fields, attributes, skills, lists])
}

const blankMakings = new WeakMap<Pack, string>()
/** Of stored characters, which are replaced when they change: lists of players ask about each again and again. */
const known = new WeakMap<Character, { pack: Pack; isBlank: boolean }>()

/** Whether nobody has made anything of it yet. */
export function isBlank(pack: Pack, character: Character): boolean {
  if (character.name !== NEW_CHARACTER_NAME) return false
  const answer = known.get(character)
  if (answer?.pack === pack) return answer.isBlank
  const blank = blankMakings.get(pack) ?? makingOf(pack, blankCharacter(pack))
  blankMakings.set(pack, blank)
  const isBlank = makingOf(pack, character) === blank
  known.set(character, { pack, isBlank })
  return isBlank
}
