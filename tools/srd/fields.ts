// What a player types or picks on the sheet, and the six abilities.
import type { Entry } from './entry.ts'
import { ABILITIES, ABILITY_NAMES } from './words.ts'

export const COINS = [
  { field: 'pp', short: 'PP', name: 'Platinum', worth: 1000 },
  { field: 'gp', short: 'GP', name: 'Gold', worth: 100 },
  { field: 'ep', short: 'EP', name: 'Electrum', worth: 50, change: false },
  { field: 'sp', short: 'SP', name: 'Silver', worth: 10 },
  { field: 'cp', short: 'CP', name: 'Copper', worth: 1 },
]

const ALIGNMENTS = [
  'Neutral',
  'Lawful Good',
  'Neutral Good',
  'Chaotic Good',
  'Lawful Neutral',
  'Chaotic Neutral',
  'Lawful Evil',
  'Neutral Evil',
  'Chaotic Evil',
  'Unaligned',
]

export function attributes(): Entry[] {
  return ABILITIES.map((key) => ({
    key,
    name: ABILITY_NAMES[key],
    min: 1,
    max: 30,
    default: 10,
  }))
}

function choice(key: string, name: string, catalog: string, start: string): Entry {
  return { key, name, type: 'choice', catalog, default: start }
}

export function fields(): Entry[] {
  return [
    choice('class', 'Class', 'classes', 'fighter'),
    { key: 'subclass', name: 'Subclass', type: 'text' },
    { key: 'level', name: 'Level', type: 'number', min: 1, max: 20, default: 1 },
    choice('species', 'Species', 'species', 'human'),
    choice('lineage', 'Lineage', 'lineages', 'human'),
    choice('background', 'Background', 'backgrounds', 'soldier'),
    {
      key: 'alignment',
      name: 'Alignment',
      type: 'select',
      options: ALIGNMENTS,
      default: 'Neutral',
    },
    { key: 'xp', name: 'Experience', type: 'number', min: 0, default: 0 },
    choice('resistance', 'Also resists', 'damageTypes', 'none'),
    choice('otherResistance', 'And also', 'damageTypes', 'none'),
    ...ABILITIES.map((key) => ({
      key: saveField(key),
      name: `${ABILITY_NAMES[key]} saves`,
      type: 'boolean',
    })),
    { key: MARTIAL_TOO, name: 'Martial weapons', type: 'boolean' },
    ...COINS.map(({ field, name }) => ({ key: field, name, type: 'number', min: 0, default: 0 })),
    { key: 'notes', name: 'Notes', type: 'text' },
    { key: 'story', name: 'Looks, bonds and story', type: 'text' },
  ]
}

/** The tick for somebody who learned Martial weapons elsewhere than from their class. */
export const MARTIAL_TOO = 'martialToo'

/** The tick for a save that something other than the class makes the character good at. */
export function saveField(ability: string): string {
  return `${ability}SaveToo`
}
