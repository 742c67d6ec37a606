import { describe, expect, test } from 'vitest'
import { emberCoast, rawBlock } from '../fixtures/ember-coast.ts'
import type { Character } from '../types.ts'
import { blankCharacter } from './blank.ts'
import { sanitizeCharacter } from './clean.ts'

const pack = emberCoast()
const clean = (input: unknown): Character => sanitizeCharacter(pack, input)
const rowsOf = (list: string, ...rows: unknown[]) => clean({ lists: { [list]: rows } }).lists[list]

describe('a new character', () => {
  test('starts with the pools of its own build', () => {
    const { resources } = blankCharacter(pack, {
      fields: { calling: 'sage', level: 3, hardiness: 4 },
    })
    expect(resources).toEqual({
      hp: { value: 10 },
      guard: { value: 0 },
      hitDice: { value: 3 },
      slots1: { value: 5 },
      focus: { value: 3 },
    })
  })

  test('keeps the pools it was given', () => {
    const character = blankCharacter(pack, { name: 'Isa', resources: { hp: { value: 2 } } })
    expect(character).toMatchObject({ name: 'Isa', resources: { hp: { value: 2 } } })
  })
})

test.each([[null], ['text'], [[1, 2]], [{ fields: 5, lists: { weapons: 'no' }, skills: [] }]])(
  '%j becomes a new character',
  (input) => {
    expect(clean(input)).toEqual(blankCharacter(pack))
  },
)

test('a character is cleaned value by value', () => {
  const character = clean({
    systemId: 'elsewhere',
    name: `  ${'n'.repeat(100)}  `,
    fields: {
      level: '12',
      calling: 'dragon',
      castWith: 'agi',
      stance: 'Sleepy',
      blessed: 'true',
      hardiness: 'abc',
      path: 'x'.repeat(5000),
      unknown: 1,
    },
    attributes: { str: 40, agi: '8' },
    skills: { stealth: { proficient: 1, rank: 500 }, lore: { proficient: true, rank: '2' } },
    resources: { hp: { value: 5_000_000 }, guard: 3, hitDice: { value: 1 }, focus: { value: -1 } },
    unknown: true,
  })
  expect(character).toEqual({
    systemId: 'ember-coast',
    systemVersion: '1.4.0',
    name: 'n'.repeat(80),
    fields: {
      level: 12,
      calling: 'warden',
      castWith: 'agi',
      stance: 'Calm',
      blessed: false,
      hardiness: 0,
      path: 'x'.repeat(4000),
      shares: 1,
    },
    attributes: { str: 30, agi: 8, wit: 10 },
    skills: {
      stealth: { proficient: false, rank: 100 },
      lore: { proficient: true, rank: 2 },
      luck: { proficient: false, rank: 0 },
    },
    resources: {
      hp: { value: 1_000_000 },
      guard: { value: 0 },
      hitDice: { value: 1 },
      slots1: { value: 0 },
      focus: { value: -1 },
    },
    lists: { weapons: [], bag: [], spells: [], gifts: [], levels: [] },
  })
})

test('a pool the character never had starts full for its own calling and level', () => {
  const { resources } = clean({
    fields: { calling: 'sage', level: 5 },
    resources: { hp: { value: 1 } },
  })
  expect(resources).toMatchObject({ hp: { value: 1 }, slots1: { value: 7 }, guard: { value: 0 } })
})

describe('a row', () => {
  test('keeps what fits its columns and leaves the rest to its entry', () => {
    expect(
      rowsOf(
        'weapons',
        { ref: 'sabre', damage: ' 2d6 ', twoHanded: 'lots', bonus: '2', group: 'x', light: true },
        { ref: 'spoon', name: 'n'.repeat(300), ability: 'charm' },
        'no row',
      ),
    ).toEqual([{ ref: 'sabre', damage: '2d6', light: true }, { name: 'n'.repeat(200) }, {}])
  })

  test('holds no dice that could never be rolled', () => {
    const dice = Array(60).fill('1d6').join('+')
    expect(rowsOf('weapons', { damage: dice, tags: [{ name: 'Big', dice }] })).toEqual([
      { tags: [{ name: 'Big' }] },
    ])
  })

  test('long text keeps 4000 characters, and never half of one', () => {
    expect(rowsOf('spells', { details: `${'x'.repeat(3999)}🜂` })).toEqual([
      { details: 'x'.repeat(3999) },
    ])
  })

  test('beyond the room in its list is gone', () => {
    expect(rowsOf('weapons', ...Array(40).fill({}))).toHaveLength(30)
  })

  test('saved with a retired column carries its value over once', () => {
    expect(
      rowsOf('weapons', { equipped: true }, { equipped: true, state: 'Carried' }, { equipped: 3 }),
    ).toEqual([{ state: 'Equipped' }, { state: 'Carried' }, {}])
  })

  test('saved with a retired bonus has it as a tag behind its own ones', () => {
    const rows = rowsOf(
      'weapons',
      { ref: 'sabre', magic: 1 },
      { ref: 'sabre', magic: 2, tags: ['burning'] },
      { ref: 'sabre', magic: '—' },
    )
    expect(rows).toEqual([
      { ref: 'sabre', tags: [{ ref: 'balanced' }, { ref: 'keen' }] },
      { ref: 'sabre', tags: [{ ref: 'burning' }, { name: 'Magic +2', attack: 2, damage: 2 }] },
      { ref: 'sabre' },
    ])
    expect(clean({ lists: { weapons: rows } }).lists.weapons).toEqual(rows)
  })

  test('has tags within their limits', () => {
    const tags = [
      {
        name: 'Own',
        attack: 35,
        bonusAmount: -2.5,
        dice: ' 1d4 ',
        on: true,
        diceOn: true,
        set: {},
      },
      { ref: 'nowhere', attack: 1 },
      { ref: 'keen', on: false, diceOn: 1, note: 'n'.repeat(200) },
      'burning',
      'holy',
    ]
    expect(rowsOf('weapons', { tags })).toEqual([
      {
        tags: [
          { name: 'Own', attack: 20, bonusAmount: -2, dice: '1d4', diceOn: true },
          { ref: 'keen', on: false, note: 'n'.repeat(100) },
          { ref: 'burning' },
        ],
      },
    ])
  })
})

test('hostile values and keys are dropped without a throw', () => {
  let deep: unknown = 'x'
  for (let level = 0; level < 50_000; level++) deep = [deep]
  const hostile: unknown[] = [{ toString: 1 }, deep, JSON.parse('{"__proto__": {"level": 9}}')]
  for (const value of hostile) {
    const everywhere = Object.fromEntries(
      ['level', 'calling', 'stance', 'str', 'stealth', 'hp', 'name', 'state', 'damage', 'magic']
        .concat('equipped', 'ref', 'tags')
        .map((key) => [key, value]),
    )
    const character = clean({
      name: value,
      fields: everywhere,
      attributes: everywhere,
      skills: everywhere,
      resources: everywhere,
      lists: { weapons: [everywhere, value, { tags: [everywhere, value] }], spells: value },
    })
    expect(character).toMatchObject({ name: 'New Character', fields: { level: 1 } })
  }
})

test('a pack may call a field "__proto__"', () => {
  const fields = JSON.stringify([...rawBlock('fields'), { key: 'KEY', name: 'Odd', type: 'text' }])
  const odd = emberCoast({ fields: JSON.parse(fields.replace('"KEY"', '"__proto__"')) })
  const sent: unknown = JSON.parse('{"fields": {"__proto__": "kept"}}')
  expect(Object.entries(sanitizeCharacter(odd, sent).fields)).toContainEqual(['__proto__', 'kept'])
})
