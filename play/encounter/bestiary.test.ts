import { expect, test } from 'vitest'
import { cleanCreature } from './bestiary.ts'
import { play } from './fixtures/play.ts'

test('a search looks through names and types, the game’s creatures before the table’s own', () => {
  const { core, room } = play()
  core.encounters.saveCustom(room, [{ name: 'Paper Dragon', cr: '1/8' }])
  const found = core.encounters.search(room, ' DRAGON ')
  expect(found.length).toBeGreaterThan(20)
  expect(found.every(({ name, type }) => /dragon/i.test(`${name} ${type}`))).toBe(true)
  expect(found.at(-1)).toEqual({
    key: 'customPaperDragon',
    name: 'Paper Dragon',
    type: 'Custom creature',
    cr: '1/8',
    ac: 10,
    hp: 10,
    source: 'custom',
  })
  expect(core.encounters.search(room, undefined)).toHaveLength(60)
  expect(core.encounters.search(room, { toString: 1 })).toHaveLength(60)
})

test('a creature from a page keeps only what a fight can use, within bounds', () => {
  const action = {
    name: 7,
    attack: { bonus: '6', kind: '' },
    damage: [
      { dice: '2d6 + 3', type: 'Fire' },
      { dice: '2d6+1d4', type: 'Cold' },
      { dice: '1d4', type: 'fire' },
    ],
    save: { ability: 'Wisdom', dc: 45, half: 1 },
  }
  expect(
    cleanCreature({
      name: ` ${'Long '.repeat(20)}`,
      ac: 99,
      hp: 'lots',
      initiative: null,
      hpDice: ' 3d8 - 1 ',
      cr: 5,
      saves: { Strength: 4.9, Luck: 9 },
      resistances: ['Fire', 'Fire', 'Sarcasm'],
      immunities: 'Cold',
      actions: [action, null, { attack: {}, save: { ability: 'Str' } }],
      xp: 5000,
    }),
  ).toEqual({
    key: `custom${'Long'.repeat(12)}`.slice(0, 50),
    name: 'Long '.repeat(12).trim(),
    type: 'Custom creature',
    ac: 40,
    initiative: 0,
    hp: 10,
    hpDice: '3d8-1',
    speed: '',
    saves: { Strength: 4, Dexterity: 0, Constitution: 0, Intelligence: 0, Wisdom: 0, Charisma: 0 },
    resistances: ['Fire'],
    immunities: [],
    vulnerabilities: [],
    cr: '',
    traits: [],
    actions: [
      {
        name: 'Action',
        text: '',
        attack: { kind: 'Melee', bonus: 6 },
        damage: [{ dice: '2d6+3', type: 'Fire' }],
        save: { ability: 'Wisdom', dc: 30, half: false },
      },
      { name: 'Action', text: '' },
      { name: 'Action', text: '' },
    ],
  })
})

test('a creature saved again replaces itself and no other', () => {
  const { core, room } = play()
  const save = (...names: string[]) =>
    core.encounters.saveCustom(
      room,
      names.map((name) => ({ name })),
    )
  expect(save('Goblin Boss', 'goblin-boss!', ' ', 'Дракон', 'Тролль 1', 'Орк 1')).toEqual({
    ok: true,
    added: 5,
  })
  expect(save('Goblin Boss', 'Дракон')).toEqual({ ok: true, added: 2 })
  expect(room.customMonsters.map(({ name }) => name)).toEqual([
    'Goblin Boss',
    'goblin-boss!',
    'Дракон',
    'Тролль 1',
    'Орк 1',
  ])
  expect(save(...Array.from({ length: 150 }, (_, i) => `Rat ${i}`))).toMatchObject({ added: 100 })
})

test('a table’s own creatures fill no memory, and older tables keep and mend theirs', () => {
  const { core, room } = play()
  const text = 'x'.repeat(1000)
  const large = (name: string) => ({
    name,
    traits: Array(12).fill({ text }),
    actions: Array(12).fill({ text }),
  })
  const save = (from: number) =>
    core.encounters.saveCustom(
      room,
      Array.from({ length: 100 }, (_, i) => large(`${from + i} a`)),
    )
  const answers = [0, 100, 200, 300].map(save)
  expect(answers.map((answer) => 'error' in answer)).toEqual([false, false, false, true])
  expect(room.customMonsters).toHaveLength(300)
  room.customMonsters = [...room.customMonsters, ...room.customMonsters]
  expect(core.encounters.saveCustom(room, [{ name: '5 a' }])).toEqual({ ok: true, added: 1 })
  expect(room.customMonsters).toHaveLength(600)
})
