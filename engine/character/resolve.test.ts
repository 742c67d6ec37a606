import { describe, expect, test } from 'vitest'
import { emberCoast, rawBlock } from '../fixtures/ember-coast.ts'
import type { Sheet } from '../types.ts'
import { blankCharacter } from './blank.ts'
import { resolveCharacter } from './resolve.ts'
import { sheetOf } from './sheet-cache.ts'

const pack = emberCoast()
const sheetFor = (character: unknown): Sheet => resolveCharacter(pack, character)
const byKey = <T extends { key: string }>(entries: readonly T[], key: string): T | undefined =>
  entries.find((entry) => entry.key === key)

test.each([
  [
    { systemId: 'other' },
    'error',
    'this character was built for system "other" but is being read with "ember-coast"',
  ],
  [
    { systemVersion: '0.9.0' },
    'warning',
    'character was built against ember-coast v0.9.0; the loaded pack is v1.4.0',
  ],
  [
    { systemVersion: '1.5.2' },
    'info',
    'character was built against ember-coast v1.5.2; the loaded pack is v1.4.0',
  ],
])('%j is told as %s, and the sheet is whole all the same', (character, severity, message) => {
  const { problems, values } = sheetFor(character)
  expect(problems).toEqual([{ severity, key: null, message }])
  expect(values.armor).toBe(10)
})

describe('inputs', () => {
  test('what was stored is read through the pack', () => {
    const sheet = sheetFor({
      name: 'Isa',
      fields: { level: '5', calling: 'dragon', castWith: 'charm', blessed: 1, stance: 'Odd' },
      attributes: { str: 40, wit: 14 },
    })
    expect(sheet.fields.map(({ value }) => value)).toEqual([
      5,
      'warden',
      '',
      'wit',
      'Odd',
      true,
      0,
      1,
    ])
    expect(sheet.attributes[0]).toEqual({
      key: 'str',
      name: 'Strength',
      value: 30,
      min: 1,
      max: 30,
    })
    expect(sheet.problems).toEqual([
      {
        severity: 'warning',
        key: 'str',
        message: 'Strength was 40, outside the allowed 1-30; using 30',
      },
    ])
    expect(sheet.scope).toMatchObject({ calling: { hitDie: 10 }, castWithValue: 14, blessed: true })
    expect(sheet.values).toMatchObject({ level: 5, blessed: true, castMod: 2, prof: 3 })
  })

  test('a name that was never stored reads 0 and breaks nothing', () => {
    const { name, derived, problems } = sheetFor(undefined)
    expect({ name, problems, failed: derived.filter(({ error }) => error) }).toEqual({
      name: 'Unnamed',
      problems: [],
      failed: [],
    })
  })
})

test('a derived stat that fails takes along what reads it, and nothing else', () => {
  const { derived, problems, values } = sheetFor({ fields: { shares: 0 } })
  expect(derived.slice(0, 3)).toMatchObject([
    { key: 'worth', value: null, error: 'depends on "share", which could not be calculated' },
    { key: 'share', value: null, error: 'division by zero' },
    { key: 'strMod', value: 0, error: null },
  ])
  expect(problems).toEqual([
    { severity: 'error', key: 'share', message: 'Share: division by zero' },
  ])
  expect(values).toMatchObject({ worth: null, armor: 10 })
})

test('skills use the pack formula with their own attribute, rank and tick', () => {
  const { skills, scope } = sheetFor({
    attributes: { agi: 16 },
    skills: { stealth: { proficient: true, rank: 1 }, luck: { rank: 2 } },
  })
  expect(skills.map(({ mod }) => mod)).toEqual([6, 0, 2])
  expect(scope.skills).toMatchObject({ stealth: { proficient: true, rank: 1, mod: 6 } })
})

describe('pools', () => {
  test('are held to their range, whose upper end is worked out', () => {
    const { resources } = sheetFor({
      fields: { calling: 'sage', level: 3 },
      resources: { hp: { value: 99 }, guard: { value: -3 }, hitDice: { value: 2 } },
    })
    expect(resources.slice(0, 3)).toMatchObject([
      { key: 'hp', value: 6, max: 6, die: null, display: 'vitality' },
      { key: 'guard', value: 0, max: 50, display: 'bar' },
      { key: 'hitDice', value: 2, max: 3, die: 6, display: 'dice' },
    ])
  })

  test.each([
    ['1e300', { value: 1, max: 1e300, error: null }],
    ['1e300 * 1e300', { value: 0, max: 0, error: "the result is a number that isn't usable" }],
  ])('a maximum of %s harms nobody', (size, expected) => {
    const formula = size.replaceAll('1e300', `1${'0'.repeat(300)}`)
    const endless = emberCoast({
      resources: [{ key: 'hp', name: 'Hit Points', max: formula }],
      leveling: undefined,
      rests: undefined,
    })
    const sheet = resolveCharacter(endless, { resources: { hp: { value: 1 } } })
    expect(sheet.resources[0]).toMatchObject(expected)
    expect(blankCharacter(endless).resources.hp?.value).toBe(expected.max)
  })
})

describe('rows', () => {
  const sheet = sheetFor({
    attributes: { str: 14, agi: 16 },
    fields: { level: 5 },
    lists: {
      weapons: [
        { ref: 'sabre', state: 'Equipped', bonus: 9 },
        {
          ref: 'sabre',
          damage: 'x',
          tags: ['thrown', { ref: 'balanced', on: false }, { ref: 'no' }],
        },
        null,
      ],
      bag: [
        { kind: 'Armour', state: 'Worn', protects: 14, weight: 20 },
        { kind: 'Armour', state: 'Carried', protects: 18, weight: 5, count: 2 },
        { kind: 'Gear', state: 'Worn', protects: 99 },
      ],
    },
  })
  const [first, second, third] = byKey(sheet.lists, 'weapons')?.rows ?? []

  test('lie over their catalog entry, within the limits of the column', () => {
    expect(first).toMatchObject({
      index: 0,
      ref: 'sabre',
      values: { name: 'Sabre', state: 'Equipped', ability: 'str', damage: '1d8', bonus: 5 },
      tags: [{ ref: 'balanced', name: 'Balanced', group: 'Make', bonusAmount: 1, on: true }],
    })
    expect(third).toMatchObject({ index: 2, ref: null, values: { name: '', state: 'Carried' } })
  })

  test('take on what their tags set', () => {
    expect(second?.tags).toHaveLength(2)
    expect(second?.values).toMatchObject({ ability: 'agi', light: true, damage: '1d8' })
  })

  test('show the notation of each roll, or why there is none', () => {
    expect(first?.rolls).toEqual([
      { key: 'attack', name: 'Attack', notation: '1d20+10', error: null },
      { key: 'damage', name: 'Damage', notation: '1d8+7', error: null },
      { key: 'twoHanded', name: 'Two-handed', notation: '1d10+2', error: null },
    ])
    expect(third?.rolls[1]).toMatchObject({ notation: null, error: 'no damage set for this row' })
  })

  test('add up for the whole character', () => {
    expect(sheet.scope).toMatchObject({
      bag: { armor: 14, load: 30 },
      weapons: { ward: 1, drawn: 1 },
      armor: 15,
    })
  })

  test('of a list called "skills" leave the character its skills', () => {
    const lists = rawBlock('lists').map((list) =>
      list.key === 'bag' ? { ...list, key: 'skills' } : list,
    )
    const odd = emberCoast({
      lists: lists.filter((list) => list.key !== 'weapons'),
      derived: rawBlock('derived').map((stat) =>
        stat.key === 'armor' ? { ...stat, formula: '10 + skills.armor' } : stat,
      ),
      riders: [],
    })
    const { skills, values } = resolveCharacter(odd, {
      skills: { lore: { proficient: true } },
      lists: { skills: [{ kind: 'Armour', state: 'Worn', protects: 4 }] },
    })
    expect(skills.map(({ mod }) => mod)).toEqual([0, 2, 0])
    expect(values.armor).toBe(14)
  })
})

test('riders are available to those whose calling has them', () => {
  const available = (calling: string) =>
    sheetFor({ fields: { calling } }).riders.map((rider) => rider.available)
  expect([available('prowler'), available('sage')]).toEqual([
    [true, true],
    [false, true],
  ])
})

describe('the next level', () => {
  test('offers hit points and the choices that come due', () => {
    const character = {
      fields: { level: 3, calling: 'sage' },
      lists: { gifts: [{ ref: 'tough' }] },
    }
    expect(sheetFor(character).leveling).toEqual({
      level: 3,
      max: 20,
      hitDie: 6,
      average: 4,
      perLevel: 0,
      minimum: 1,
      choices: [
        {
          key: 'path',
          name: 'Path',
          kind: 'field',
          catalog: 'paths',
          options: ['ofTides', 'ofAll'],
          custom: false,
          optional: false,
        },
        {
          key: 'gift',
          name: 'Gift',
          kind: 'feat',
          catalog: 'giftBook',
          options: ['rally', 'training'],
          custom: true,
          optional: false,
        },
      ],
    })
  })

  test('asks nothing that is settled or not due', () => {
    const choicesAt = (level: number, path: string) =>
      sheetFor({ fields: { level, path } }).leveling?.choices.map(({ key }) => key)
    expect([choicesAt(1, ''), choicesAt(2, ' '), choicesAt(2, 'Path of All')]).toEqual([
      [],
      ['path'],
      [],
    ])
  })

  test('is no offer when its formula fails', () => {
    const leveling = {
      field: 'level',
      hitDie: '1 / 0',
      average: '1',
      list: 'levels',
      levelColumn: 'number',
      rollColumn: 'points',
    }
    const broken = emberCoast({ leveling })
    expect(resolveCharacter(broken, {})).toMatchObject({ leveling: null, problems: [] })
  })
})

test('features come in the order of their levels, with those of the next one apart', () => {
  const [group] = sheetFor({ fields: { level: 2 } }).features
  expect(group).toMatchObject({
    key: 'callingFeatures',
    items: [
      { key: 'stand', level: 1, group: '', description: '' },
      { key: 'seaLegs' },
      { key: 'secondBreath', level: 2, cost: 'Action' },
    ],
    next: [{ key: 'bulwark', level: 3 }],
  })
})

test('a stored character is resolved once, and again once it was replaced', () => {
  const character = blankCharacter(pack)
  const sheet = sheetOf(pack, character)
  expect(sheetOf(pack, character)).toBe(sheet)
  expect(sheetOf(pack, { ...character, name: 'Isa' }).name).toBe('Isa')
  expect(sheetOf(emberCoast({ version: '1.4.1' }), character).systemVersion).toBe('1.4.1')
})
