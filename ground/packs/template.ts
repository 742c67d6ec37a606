// What somebody's own game starts from: a pack that loads, in which every name and number waits to be replaced.
// The file has its members in this order, and its author reads it from the top.

const ATTRIBUTES = [
  { key: 'might', name: 'Might' },
  { key: 'agility', name: 'Agility' },
  { key: 'mind', name: 'Mind' },
  { key: 'heart', name: 'Heart' },
]

interface Kind {
  dice: Record<string, string | number>
  scores: { min: number; max: number; default: number }
  derived: { key: string; name: string; formula: string }[]
  /** The number that is a character's full health. */
  health: string
  stats: string[]
  skillMod: string
  check: string
}

const ONE_DIE: Kind = {
  dice: { default: '1d20' },
  scores: { min: 1, max: 20, default: 10 },
  derived: [
    ...ATTRIBUTES.map(({ key, name }) => ({
      key: `${key}Mod`,
      name: `${name} Modifier`,
      formula: `floor((${key} - 10) / 2)`,
    })),
    { key: 'defense', name: 'Defense', formula: '10 + agilityMod' },
    { key: 'vigor', name: 'Vigor', formula: '10 + might + level * 2' },
  ],
  health: 'vigor',
  stats: ['defense', 'vigor'],
  skillMod: 'floor((attributeValue - 10) / 2) + rank',
  check: '1d20 + {attributeMod}',
}

const DICE_POOL: Kind = {
  dice: { default: '1d6', poolDie: 'd6', successOn: 5 },
  scores: { min: 1, max: 5, default: 2 },
  derived: [
    { key: 'toughness', name: 'Toughness', formula: '3 + might' },
    { key: 'guard', name: 'Guard', formula: 'max(might, agility) + level' },
  ],
  health: 'toughness',
  stats: ['toughness', 'guard'],
  skillMod: 'attributeValue + rank',
  check: '{attributeMod}d6',
}

/** With `pool`, a handful of dice is rolled and its hits are counted; else one die, and a number is added. */
export function template({ id, name, pool }: { id: string; name: string; pool: boolean }) {
  const kind = pool ? DICE_POOL : ONE_DIE
  return {
    id,
    name,
    version: '0.1.0',
    publisher: '',
    license: '',
    description:
      'A new game system. Every name and number in it is a placeholder, ready to be renamed and rewritten into the game you have in mind.',
    dice: kind.dice,
    fields: [
      { key: 'name', name: 'Name', type: 'text', default: '' },
      { key: 'level', name: 'Level', type: 'number', min: 1, max: 20, default: 1 },
      { key: 'notes', name: 'Notes', type: 'text', default: '' },
    ],
    attributes: ATTRIBUTES.map((attribute) => ({ ...attribute, ...kind.scores })),
    derived: kind.derived,
    resources: [
      // Rests refill what says "longRest", and the sheet draws "vitality" as the heart.
      {
        key: 'health',
        name: 'Health',
        max: kind.health,
        recoverOn: 'longRest',
        display: 'vitality',
      },
    ],
    skillMod: kind.skillMod,
    skills: [
      { key: 'athletics', name: 'Athletics', attribute: 'might' },
      { key: 'stealth', name: 'Stealth', attribute: 'agility' },
      { key: 'lore', name: 'Lore', attribute: 'mind' },
      { key: 'persuade', name: 'Persuade', attribute: 'heart' },
    ],
    rollTemplates: [{ key: 'check', name: 'Check', formula: kind.check, appliesTo: 'skills' }],
    sheet: {
      tabs: [
        {
          key: 'main',
          name: 'Character',
          sections: [
            { type: 'identity', fields: ['name', 'level'] },
            { type: 'attributeBlock', attributes: ATTRIBUTES.map(({ key }) => key) },
            { type: 'resourceBar', resources: ['health'] },
            { type: 'statRow', stats: kind.stats },
            { type: 'skillList', rollWith: 'check' },
          ],
        },
        {
          key: 'notes',
          name: 'Notes',
          sections: [{ type: 'richText' }, { type: 'notes', fields: ['notes'] }],
        },
      ],
    },
  }
}
