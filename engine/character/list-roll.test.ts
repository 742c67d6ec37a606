import { describe, expect, test } from 'vitest'
import { emberCoast, rawBlock } from '../fixtures/ember-coast.ts'
import { tinyPack } from '../fixtures/tiny-pack.ts'
import { buildListRoll } from './list-roll.ts'
import { resolveCharacter } from './resolve.ts'

const pack = emberCoast()
const character = {
  fields: { calling: 'prowler', level: 11, castWith: 'wit', blessed: true },
  attributes: { str: 14, agi: 16, wit: 20 },
  lists: {
    weapons: [
      { ref: 'sabre', tags: ['keen', 'burning', 'holy'] },
      { ref: 'knife' },
      { ref: 'bow' },
      { ref: 'sabre', damageType: 'fire', tags: ['burning', { ref: 'holy', diceOn: true }] },
    ],
    bag: [
      { name: 'Old arrows', kind: 'Ammunition', count: 9 },
      { name: 'Arrows', kind: 'Ammunition', state: 'Worn', count: 20 },
    ],
    spells: [{ ref: 'spark' }, { ref: 'wave' }, { ref: 'lantern', damageType: '—' }],
  },
}
const sheet = resolveCharacter(pack, character)
const weapon = (row: number, key: string, riders: string[] = [], mode?: string) =>
  buildListRoll(pack, sheet, 'weapons', row, key, mode, riders)
const spell = (row: number, castLevel?: number) =>
  buildListRoll(pack, sheet, 'spells', row, 'damage', null, [], castLevel ? { castLevel } : {})

test('an attack says all that the table needs to know', () => {
  expect(weapon(2, 'attack', [], 'advantage')).toEqual({
    notation: '2d20kh1+7',
    dice: ['2d20kh1'],
    modifier: 7,
    template: 'Attack',
    mode: 'Advantage',
    consume: { list: 'bag', row: 1, column: 'count', amount: 1, have: 20 },
    riders: [],
    kind: { attack: true, damage: false, heal: false },
    save: null,
    damageType: 'Piercing',
    damageParts: [],
  })
  expect(weapon(1, 'attack')).toMatchObject({ consume: null })
})

test('a bow without arrows at hand says so', () => {
  const empty = resolveCharacter(pack, { ...character, lists: { weapons: [{ ref: 'bow' }] } })
  expect(buildListRoll(pack, empty, 'weapons', 0, 'attack')).toMatchObject({
    consume: { row: -1, have: 0 },
  })
})

describe('tags', () => {
  test('of another damage type stand last and are told apart', () => {
    expect(weapon(0, 'damage')).toMatchObject({
      notation: '1d8+1d6+3',
      damageParts: [{ type: 'Fire', terms: 1 }],
    })
    expect(weapon(0, 'attack')).toMatchObject({ notation: '1d20+7' })
  })

  test('of the same damage type, and those switched on, are plain dice', () => {
    expect(weapon(3, 'damage')).toMatchObject({ notation: '1d8+1d6+2d4+2', damageParts: [] })
  })
})

describe('riders', () => {
  test('add dice to the rows they apply to', () => {
    expect(weapon(1, 'damage', ['ambush'])).toMatchObject({
      notation: '1d4+6d6+3',
      riders: ['Ambush'],
    })
    expect(weapon(0, 'damage', ['ambush'])).toMatchObject({ notation: '1d8+1d6+3', riders: [] })
  })

  test('replace a value of the row and add their own', () => {
    expect(weapon(1, 'attack', ['guided'])).toMatchObject({
      notation: '1d20+11',
      riders: ['Guided hand'],
    })
  })

  test('that are unknown, unavailable or for other rolls change nothing', () => {
    const sage = resolveCharacter(pack, { ...character, fields: { calling: 'sage', level: 11 } })
    const keys = ['ambush', 'guided', 'nope']
    expect(buildListRoll(pack, sage, 'weapons', 1, 'damage', null, keys)).toMatchObject({
      notation: '1d4+3',
      riders: [],
    })
  })

  test('never add more than 40 dice', () => {
    const riders = rawBlock('riders').map((rider) => ({
      ...rider,
      effects: [{ rolls: ['damage'], addDice: { count: '100', sides: 6 } }],
    }))
    expect(
      buildListRoll(emberCoast({ riders }), sheet, 'weapons', 1, 'damage', null, ['guided']),
    ).toMatchObject({ notation: '1d4+40d6+3' })
  })
})

describe('spells', () => {
  test('of circle 0 grow with the character', () => {
    expect(spell(0)).toMatchObject({
      notation: '3d10',
      save: { ability: 'Agility', dc: 17, half: false },
    })
  })

  test.each([
    [undefined, '3d6'],
    [1, '3d6'],
    [5, '3d6+2d6'],
    [99, '3d6+9d6'],
  ])('cast at %s roll %s', (castLevel, notation) => {
    expect(spell(1, castLevel)).toMatchObject({
      notation,
      save: { half: true },
      damageType: 'Cold',
    })
  })

  test('without dice or not prepared have no such roll', () => {
    expect(spell(2)).toEqual({ error: 'no damage set for this row', unavailable: true })
    expect(buildListRoll(pack, sheet, 'spells', 2, 'attack')).toEqual({
      error: 'this row doesn\'t have "prepared" ticked',
      unavailable: true,
    })
  })
})

/** A list of spells whose one row holds this and rolls it so. */
function cast(row: Record<string, unknown>, roll: Record<string, unknown>, castLevel?: number) {
  const columns = [
    { key: 'circle', name: 'Circle', type: 'number' },
    ...['damage', 'more', 'second', 'moreSecond'].map((key) => ({ key, name: key, type: 'dice' })),
    ...['damageType', 'secondType'].map((key) => ({ key, name: key })),
  ]
  const rolls = [{ key: 'harm', formula: '{damage} + 2', damage: true, ...roll }]
  const casting = { levelColumn: 'circle', slotPrefix: 'slots' }
  const magic = tinyPack({ lists: [{ key: 'magic', name: 'Magic', columns, rolls, casting }] })
  const caster = resolveCharacter(magic, { lists: { magic: [{ circle: 1, ...row }] } })
  return buildListRoll(magic, caster, 'magic', 0, 'harm', null, [], castLevel ? { castLevel } : {})
}

describe('dice', () => {
  const also = { dice: 'second', type: 'secondType', more: 'moreSecond' }
  const scaleDice = { column: 'more', times: 'castLevel - circle' }
  const storm = { damage: '2d10', more: '1d10', second: '4d6', moreSecond: '1d6' }

  test('of a second kind grow with the first and stay apart', () => {
    const types = { damageType: 'Bludgeoning', secondType: 'Cold' }
    expect(cast({ ...storm, ...types }, { also, scaleDice }, 3)).toMatchObject({
      notation: '2d10+2d10+4d6+2d6+2',
      damageType: 'Bludgeoning',
      damageParts: [{ type: 'Cold', terms: 2 }],
    })
    expect(cast({ damage: '2d10' }, { also })).toMatchObject({ damageParts: [] })
  })

  test('may take their type from another column', () => {
    const types = { damageType: 'Piercing', secondType: 'Cold' }
    const later = { formula: '{second}', damageType: 'secondType' }
    expect(cast({ ...storm, ...types }, later)).toMatchObject({ damageType: 'Cold' })
  })

  test.each([
    ['1d4', 1, 8, '1d8+2'],
    ['1', 1, 6, '1d6+2'],
    ['1d10', 1, 8, '1d10+2'],
    ['1d8', 2, 6, '2d6+2'],
    ['1d4+1d4', 1, 12, '1d4+1d4+2'],
    ['1d4', 1, 0, '1d4+2'],
  ])('of %s that roll at least %id%i are %s', (damage, count, sides, notation) => {
    expect(cast({ damage }, { leastDice: { count, sides } })).toMatchObject({ notation })
  })
})

test('what is added counts whichever way the roll chooses', () => {
  const lists = rawBlock('lists').map((list) =>
    list.key === 'weapons'
      ? {
          ...list,
          rolls: [
            { key: 'damage', name: 'Damage', formula: '{damage} + 0 > 1 ? 5 : 1', damage: true },
          ],
        }
      : list,
  )
  const choosy = emberCoast({ lists })
  expect(buildListRoll(choosy, sheet, 'weapons', 0, 'damage')).toMatchObject({
    notation: '1d8+1d6+2',
  })
})

test.each([
  ['hats', 0, 'attack', 'no list called "hats"'],
  ['weapons', 9, 'attack', 'list "weapons" has no row 9'],
  ['weapons', 0, 'juggle', 'list "weapons" has no roll called "juggle"'],
])('list %s, row %i, roll %s is refused', (list, row, key, error) => {
  expect(buildListRoll(pack, sheet, list, row, key)).toEqual({ error })
})
