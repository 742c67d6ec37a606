// A character of the built pack for tests, made by the builder's questions and raised level by level.
import { readFileSync } from 'node:fs'
import { blankCharacter, loadPack, resolveCharacter } from '../../engine/index.ts'
import type { Character, Pack, Sheet, StoredRow } from '../../engine/types.ts'

const PACK_FILE = new URL('../../systems/srd-5-2.system.json', import.meta.url)

export const loaded = loadPack(readFileSync(PACK_FILE, 'utf8'), 'srd-5-2.system.json')

export function srdPack(): Pack {
  if (!loaded.ok) throw new Error('the pack does not load')
  return loaded.pack
}

export interface Hero {
  class: string
  level?: number
  subclass?: string
  species?: string
  lineage?: string
  background?: string
  scores?: Record<string, number>
  skills?: string[]
  lists?: Record<string, StoredRow[]>
  resources?: Record<string, number>
}

const SCORES = { str: 16, dex: 14, con: 14, int: 10, wis: 12, cha: 8 }

export function hero(of: Hero): { character: Character; sheet: Sheet } {
  const pack = srdPack()
  const { class: className, subclass = '', species = 'human', lineage = species } = of
  const character = blankCharacter(pack, {
    name: 'Mira',
    fields: {
      class: className,
      subclass,
      species,
      lineage,
      background: of.background ?? 'soldier',
    },
    attributes: { ...SCORES, ...of.scores },
    skills: Object.fromEntries(
      (of.skills ?? []).map((key) => [key, { proficient: true, rank: 0 }]),
    ),
  })
  Object.assign(character.lists, of.lists)
  for (let level = 2; level <= (of.level ?? 1); level++) levelUp(pack, character, level)
  for (const [key, value] of Object.entries(of.resources ?? {}))
    character.resources[key] = { value }
  return { character, sheet: resolveCharacter(pack, character) }
}

/** Takes the average, as the Level Up dialog offers it. */
function levelUp(pack: Pack, character: Character, level: number): void {
  const offer = resolveCharacter(pack, character).leveling
  if (!offer || !pack.leveling) throw new Error('the character cannot level up')
  const { list, levelColumn, rollColumn } = pack.leveling
  const rolled = Math.max(offer.average, offer.minimum - offer.perLevel)
  character.lists[list] = [
    ...(character.lists[list] ?? []),
    { [levelColumn]: level, [rollColumn]: rolled },
  ]
  character.fields.level = level
}
