// The dice of the 2024 rules: what a button on the sheet rolls, and what a condition makes of it.
import { expect, test } from 'vitest'
import { buildListRoll, buildRoll, resolveCharacter } from '../engine/index.ts'
import { modeFor } from '../play/combat/advantage.ts'
import { damageTaken, multiplyDice } from '../play/combat/judge.ts'
import { compileCombat } from '../play/combat/rules.ts'
import { type Hero, hero, srdPack } from '../tools/srd/test-hero.ts'

const ROGUE: Hero = {
  class: 'rogue',
  level: 5,
  scores: { str: 10, dex: 18 },
  lists: {
    weapons: [
      { ref: 'shortsword' },
      { ref: 'maul' },
      { ref: 'shortbow', tags: [{ ref: 'magic1' }] },
    ],
  },
}
const FIGHTER: Hero = {
  class: 'fighter',
  level: 5,
  lists: {
    weapons: [{ ref: 'longsword' }, { ref: 'greatsword', tags: [{ ref: 'flameTongue' }] }],
    gear: [{ ref: 'potionOfHealing', quantity: 2 }, { ref: 'acid' }],
    powers: [{ ref: 'secondWind' }],
  },
}
const WIZARD: Hero = {
  class: 'wizard',
  level: 11,
  scores: { int: 20 },
  lists: { spells: ['fireball', 'fireBolt', 'magicMissile', 'holdPerson'].map((ref) => ({ ref })) },
}
const CLERIC: Hero = {
  class: 'cleric',
  level: 7,
  scores: { wis: 18 },
  lists: { spells: [{ ref: 'cureWounds' }], powers: [{ ref: 'divineSpark' }] },
}

const HIT: [string, number, string] = ['weapons', 0, 'attack']

function armedAs(of: string, ref: string): Hero {
  return { class: of, lists: { weapons: [{ ref }] } }
}

type Extras = { mode?: string; riders?: string[]; castLevel?: number }

test.each<[string, Hero, [string, number, string], Extras, Record<string, unknown>]>([
  ['a finesse weapon', ROGUE, ['weapons', 0, 'attack'], {}, { notation: '1d20+7' }],
  [
    'a sneak attack',
    ROGUE,
    ['weapons', 0, 'damage'],
    { riders: ['sneakAttack'] },
    { notation: '1d6+3d6+4', riders: ['Sneak Attack'] },
  ],
  [
    'no sneak attack with a maul',
    ROGUE,
    ['weapons', 1, 'damage'],
    { riders: ['sneakAttack'] },
    { notation: '2d6', riders: [] },
  ],
  [
    'a +1 bow, which uses an arrow',
    ROGUE,
    ['weapons', 2, 'attack'],
    {},
    { notation: '1d20+8', consume: { have: 20, amount: 1 } },
  ],
  ['a wizard with a greatsword', armedAs('wizard', 'greatsword'), HIT, {}, { notation: '1d20+3' }],
  ['a monk with a shortsword', armedAs('monk', 'shortsword'), HIT, {}, { notation: '1d20+5' }],
  ['a bard with a rapier', armedAs('bard', 'rapier'), HIT, {}, { notation: '1d20+3' }],
  [
    'a ranger with Bracers of Archery',
    {
      class: 'ranger',
      lists: {
        weapons: [{ ref: 'shortbow' }],
        gear: [{ ref: 'magicBracersOfArchery', state: 'Attuned' }],
      },
    },
    ['weapons', 0, 'damage'],
    {},
    { notation: '1d6+4' },
  ],
  [
    'a Fire Bolt at a marked quarry',
    { class: 'ranger', lists: { spells: [{ ref: 'fireBolt' }] } },
    ['spells', 0, 'damage'],
    { riders: ['huntersMark'] },
    { notation: '1d10+1d6' },
  ],
  [
    'a flame strike from a level 6 slot',
    { ...WIZARD, lists: { spells: [{ ref: 'flameStrike' }] } },
    ['spells', 0, 'damage'],
    { castLevel: 6 },
    { notation: '5d6+1d6+5d6+1d6', damageParts: [{ type: 'Radiant', terms: 2 }] },
  ],
  [
    'a dagger in the hands of a monk of level 5',
    { class: 'monk', level: 5, lists: { weapons: [{ ref: 'dagger' }] } },
    ['weapons', 0, 'damage'],
    {},
    { notation: '1d8+3' },
  ],
  [
    'a longsword in two hands',
    FIGHTER,
    ['weapons', 0, 'damageTwoHands'],
    {},
    { notation: '1d10+3', damageType: 'Slashing' },
  ],
  [
    'a potion, which is used up',
    FIGHTER,
    ['gear', 0, 'heal'],
    {},
    { notation: '2d4+2', kind: { heal: true }, consume: { column: 'quantity', have: 2 } },
  ],
  [
    'thrown acid',
    FIGHTER,
    ['gear', 1, 'throw'],
    {},
    { notation: '2d6', save: { ability: 'Dexterity', dc: 13, half: false } },
  ],
  ['Second Wind', FIGHTER, ['powers', 0, 'healing'], {}, { notation: '1d10+5' }],
  [
    'a fireball from a level 5 slot',
    WIZARD,
    ['spells', 0, 'damage'],
    { castLevel: 5 },
    {
      notation: '8d6+2d6',
      damageType: 'Fire',
      save: { ability: 'Dexterity', dc: 17, half: true },
    },
  ],
  ['a cantrip that has grown twice', WIZARD, ['spells', 1, 'damage'], {}, { notation: '3d10' }],
  [
    'magic missiles from a level 3 slot',
    WIZARD,
    ['spells', 2, 'damage'],
    { castLevel: 3 },
    { notation: '3d4+2d4+5', save: null },
  ],
  [
    'a spell that only asks for a save',
    WIZARD,
    ['spells', 3, 'save'],
    {},
    { notation: '0', save: { ability: 'Wisdom', dc: 17 } },
  ],
  [
    'a healing spell from a level 2 slot',
    CLERIC,
    ['spells', 0, 'heal'],
    { castLevel: 2 },
    { notation: '2d8+2d8+4' },
  ],
  ['Divine Spark at level 7', CLERIC, ['powers', 0, 'damage'], {}, { notation: '1d8+1d8+4' }],
])('the dice of %s', (_what, of, [list, row, key], { mode, riders, castLevel }, expected) => {
  const extras = castLevel === undefined ? {} : { castLevel }
  const built = buildListRoll(srdPack(), hero(of).sheet, list, row, key, mode, riders, extras)
  expect(built).toMatchObject(expected)
})

test('a thrown handaxe is a ranged attack with the strength behind it', () => {
  const thrown = (on: boolean) => {
    const tags = [{ ref: 'thrown', ...(on ? {} : { on: false as const }) }]
    const { sheet } = hero({ class: 'barbarian', lists: { weapons: [{ ref: 'handaxe', tags }] } })
    const { values, rolls } = sheet.lists.find(({ key }) => key === 'weapons')?.rows[0] ?? {}
    return [values?.ranged, rolls?.[0]?.notation]
  }
  expect([thrown(false), thrown(true)]).toEqual([
    [false, '1d20+5'],
    [true, '1d20+5'],
  ])
})

test('a critical hit rolls every die of a burning sword twice over', () => {
  const { sheet, character } = hero(FIGHTER)
  const burning = { ref: 'greatsword', tags: [{ ref: 'flameTongue', diceOn: true as const }] }
  const armed = { ...character, lists: { ...character.lists, weapons: [burning] } }
  const damage = buildListRoll(
    srdPack(),
    resolveCharacter(srdPack(), armed),
    'weapons',
    0,
    'damage',
  )
  expect(sheet.lists[0]?.rows[1]?.rolls[1]?.notation).toBe('2d6+3')
  expect(damage).toMatchObject({
    notation: '2d6+2d6+3',
    damageParts: [{ type: 'Fire', terms: 1 }],
  })
  const twice = compileCombat(srdPack())?.critDiceMultiplier ?? 1
  expect('notation' in damage && multiplyDice(damage.notation, twice)).toBe('4d6+4d6+3')
})

test.each([
  ['poisoned', 'prone', { kinds: ['attack'], ranged: false }, null],
  ['poisoned', '', { kinds: ['attack'], ranged: false }, 'disadvantage'],
  ['poisoned', '', { kinds: ['check'] }, 'disadvantage'],
  ['frightened', '', { kinds: ['init'] }, 'disadvantage'],
  ['poisoned', '', { kinds: ['save', 'conSave'] }, null],
  ['', 'prone', { kinds: ['attack'], ranged: true }, 'disadvantage'],
  ['', 'paralyzed', { kinds: ['attack'], ranged: false }, 'advantage'],
  ['restrained', '', { kinds: ['save', 'dexSave'] }, 'disadvantage'],
  ['invisible', '', { kinds: ['attack'], ranged: true }, 'advantage'],
  ['dangerSense', '', { kinds: ['save', 'dexSave'] }, 'advantage'],
  ['gnomishCunning', '', { kinds: ['save', 'wisSave'] }, 'advantage'],
  ['gnomishCunning', '', { kinds: ['save', 'conSave'] }, null],
  ['survivor', '', { kinds: ['save', 'deathSave'] }, 'advantage'],
])('somebody %s against somebody %s rolls %j with %s', (self, against, roll, mode) => {
  const { conditions = [], effects = [] } = srdPack().catalogs
  const look = (ref: string) => [...conditions, ...effects].find((entry) => entry.key === ref)
  const on = (ref: string) => (ref ? [{ ref }] : [])
  expect(modeFor({ roll, self: on(self), against: on(against), look }).mode).toBe(mode)
})

test('an infernal tiefling who saves against a fireball of 30 takes 7', () => {
  const rules = compileCombat(srdPack())
  const tiefling = srdPack().catalogs.lineages?.find((of) => of.key === 'tieflingInfernal')
  if (!rules || !Array.isArray(tiefling?.resistances)) throw new Error('nothing to judge by')
  const blow = { saved: true, half: true, type: 'Fire', resistances: tiefling.resistances }
  expect(damageTaken(rules, 30, blow).damage).toBe(7)
})

test('an attack while poisoned takes the lower of two d20', () => {
  const built = buildListRoll(
    srdPack(),
    hero(FIGHTER).sheet,
    'weapons',
    0,
    'attack',
    'disadvantage',
  )
  expect(built).toMatchObject({ notation: '2d20kl1+6' })
})

test('Exhaustion takes 2 a level off every d20 and 5 ft off the Speed', () => {
  const { sheet } = hero({ ...FIGHTER, skills: ['athletics'], resources: { exhaustion: 2 } })
  const roll = (template: string, context: Record<string, unknown>) =>
    buildRoll(srdPack(), sheet, template, context)
  expect(roll('skill', { skill: 'athletics' })).toMatchObject({ notation: '1d20+2' })
  expect(roll('ability', { attribute: 'str' })).toMatchObject({ notation: '1d20-1' })
  expect(roll('bonus', { stat: 'conSave' })).toMatchObject({ notation: '1d20+1' })
  expect(buildListRoll(srdPack(), sheet, 'weapons', 0, 'attack')).toMatchObject({
    notation: '1d20+2',
  })
  expect(sheet.values.speed).toBe(20)
})
