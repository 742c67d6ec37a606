import { expect, test } from 'vitest'
import type { Character } from '../../engine/types.ts'
import { diceShow } from '../dice/fixtures/loaded-dice.ts'
import { play } from '../encounter/fixtures/play.ts'
import type { Seat } from '../tables/room.ts'
import { cast } from './cast.ts'
import { rollFor } from './roll.ts'

const LISTS: Character['lists'] = {
  weapons: [{ ref: 'longsword' }, { ref: 'shortbow', ammo: 1 }],
  spells: [{ ref: 'fireball' }, { ref: 'cureWounds' }],
  gear: [{ ref: 'potionOfHealing', quantity: 2 }],
}

function table() {
  const at = play()
  const [gm, ann] = [at.sit('Gia', { isGM: true }), at.sit('Ann')]
  const fields = { class: 'wizard', level: 9, martialToo: true }
  at.build(ann, { fields, attributes: { str: 16, dex: 14, int: 16 } }, LISTS)
  /** What the roller is told, or null when it was rolled. */
  const roll = (target: unknown, more = {}, by: Seat = ann, owner: Seat = ann) =>
    rollFor(at.core, { room: at.room, by, owner }, { target, ...more })
  const row = (list: string, index: number, key: string) => ({
    kind: 'list',
    list,
    row: index,
    roll: key,
  })
  const stored = () => {
    const character = ann.characters[at.pack.id]
    if (!character) throw new Error('Ann has no character')
    return character
  }
  return { ...at, gm, ann, roll, row, stored }
}

test('a press on a weapon rolls what the sheet says, whatever mode the page asks for', () => {
  const { room, ann, roll, row } = table()
  expect(roll(row('weapons', 0, 'attack'), { mode: 'advantage' })).toBeNull()
  expect(room.log.at(-1)).toMatchObject({
    type: 'roll',
    from: 'Ann',
    fromId: ann.id,
    character: 'Ann the Bold',
    label: 'Longsword · Attack',
    formula: '1d20+7',
    mode: null,
    secret: false,
  })
  expect(room.log.at(-1)).not.toHaveProperty('why')
  roll({ kind: 'skill', key: 'arcana', template: 'skill' })
  expect(room.log.at(-1)).toMatchObject({ label: 'Arcana', formula: '1d20+3' })
  const label = 'x'.repeat(50)
  roll({ kind: 'stat', key: 'init', template: 'bonus', label })
  expect(room.log.at(-1)).toMatchObject({ label: 'x'.repeat(40), formula: '1d20+2' })
  roll({ kind: 'stat', key: 'init', template: 'bonus' })
  expect(room.log.at(-1)).toMatchObject({ label: 'Initiative' })
})

test('the log says why a roll was made with disadvantage', () => {
  const { core, room, ann, roll, row } = table()
  core.encounters.addEffectToSelf(room, ann, { kind: 'condition', ref: 'poisoned' })
  roll(row('weapons', 0, 'attack'))
  expect(room.log.at(-1)).toMatchObject({
    formula: '2d20kl1+7',
    mode: 'Disadvantage',
    why: 'Disadvantage — Poisoned',
  })
})

test('a save that fails by itself says so, whatever the dice show', () => {
  const { core, room, ann, roll } = table()
  core.encounters.addEffectToSelf(room, ann, { kind: 'condition', ref: 'paralyzed' })
  roll({ kind: 'stat', key: 'dexSave', template: 'bonus' })
  expect(room.log.at(-1)).toMatchObject({ text: 'Fails by itself — Paralyzed' })
  roll({ kind: 'stat', key: 'wisSave', template: 'bonus' })
  expect(room.log.at(-1)).not.toHaveProperty('text')
})

test('a GM’s roll for a player stands under the GM’s name, and a secret one shows the others nothing', () => {
  const { room, gm, ann, sent, roll, row } = table()
  diceShow(13)
  roll(row('weapons', 0, 'attack'), { secret: true }, gm)
  expect(room.log.at(-1)).toMatchObject({ from: 'Gia', character: 'Ann the Bold', total: 20 })
  const heard = (seat: Seat) =>
    sent.find(({ event, to }) => event === 'event' && to.includes(seat.socketId))?.payload
  expect(heard(gm)).toMatchObject({ type: 'roll', total: 20 })
  expect(heard(ann)).toEqual({
    id: expect.any(String),
    at: expect.any(Number),
    type: 'secret-roll',
    from: 'Gia',
    color: gm.color,
  })
  expect(roll(row('weapons', 0, 'attack'), { secret: true })).toBe(
    'Only the GM can roll in secret.',
  )
})

test('the last arrow flies, and then the bow is refused before any die falls', () => {
  const { room, gm, sent, roll, row, stored } = table()
  const before = stored()
  expect(roll(row('weapons', 1, 'attack'), {}, gm)).toBeNull()
  expect(stored().lists.weapons?.[1]).toEqual({ ref: 'shortbow', ammo: 0 })
  expect(before.lists.weapons?.[1]).toEqual({ ref: 'shortbow', ammo: 1 })
  expect(sent.map(({ event }) => event)).toContain('character:changed')
  const logged = room.log.length
  expect(roll(row('weapons', 1, 'attack'))).toBe(
    'Shortbow is out of ammunition — add more on the weapon first.',
  )
  expect(room.log).toHaveLength(logged)
})

test('a potion that somebody drinks heals them and is gone', () => {
  const { core, room, ann, roll, row, stored, who } = table()
  core.encounters.addParty(room)
  const most = stored().resources.hp?.value ?? 0
  const wounded = { ...stored().resources, hp: { value: most - 20 } }
  ann.characters['srd-5-2'] = { ...stored(), resources: wounded }
  diceShow(3, 4)
  expect(roll(row('gear', 0, 'heal'), { targetId: who('Ann the Bold').id })).toBeNull()
  expect(room.log.at(-1)).toMatchObject({
    label: 'Potion of Healing · Drink',
    applied: { amount: 9, healed: true },
  })
  expect(room.log.at(-1)).not.toHaveProperty('text')
  expect(stored().resources.hp).toEqual({ value: most - 11 })
  expect(stored().lists.gear?.[0]).toMatchObject({ quantity: 1 })
})

test('healing that is aimed at nobody is rolled and used up, and says that it healed nobody', () => {
  const { room, roll, row, stored } = table()
  expect(roll(row('gear', 0, 'heal'))).toBeNull()
  expect(room.log.at(-1)).toMatchObject({
    text: 'Aimed at nobody, so nobody was healed. Add the hit points by hand.',
  })
  expect(stored().lists.gear?.[0]).toMatchObject({ quantity: 1 })
  roll(row('weapons', 0, 'damage'))
  expect(room.log.at(-1)).not.toHaveProperty('text')
})

test('a spell that is aimed at nobody says which save it asks for', () => {
  const { core, room, roll, row, who } = table()
  roll(row('spells', 0, 'damage'))
  expect(room.log.at(-1)).toMatchObject({
    text: 'Whoever it reaches makes a Dexterity save against DC 15.',
  })
  core.encounters.addParty(room)
  roll(row('spells', 0, 'damage'), { targetId: who('Ann the Bold').id })
  expect(room.log.at(-1)).toMatchObject({ save: { ability: 'Dexterity', dc: 15 } })
  expect(room.log.at(-1)).not.toHaveProperty('text')
})

test('a spell’s damage rolls at the level of the slot that was spent for it', () => {
  const { core, room, ann, roll, row, stored } = table()
  const formula = (...target: Parameters<typeof row>) => {
    expect(roll(row(...target))).toBeNull()
    const entry = room.log.at(-1)
    return entry?.type === 'roll' ? `${entry.label}: ${entry.formula}` : ''
  }
  expect(formula('spells', 0, 'damage')).toBe('Fireball · Damage: 8d6')
  const deed = { room, by: ann, owner: ann }
  expect(cast(core, deed, { list: 'spells', row: 0, level: 5 })).toEqual({ ok: true, level: 5 })
  expect(formula('spells', 0, 'damage')).toBe('Fireball · Damage (level 5): 8d6+2d6')
  expect(formula('spells', 1, 'heal')).toBe('Cure Wounds · Heal: 2d8+3')
  // Rows move when others come and go.
  const spells = stored().lists.spells?.toReversed() ?? []
  ann.characters['srd-5-2'] = { ...stored(), lists: { ...stored().lists, spells } }
  expect(formula('spells', 0, 'heal')).toBe('Cure Wounds · Heal: 2d8+3')
  expect(formula('spells', 1, 'damage')).toBe('Fireball · Damage (level 5): 8d6+2d6')
})

test('what can’t be rolled is said to whoever pressed, and nothing else happens', () => {
  const { core, room, gm, ann, sit, sent, roll, row, who } = table()
  core.encounters.addCreature(room, 'ogre', 1, false)
  sent.length = 0
  const bob = sit('Bob')
  const cases = [
    [roll(null, {}, bob, bob), 'Make a character first — open the Character panel.'],
    [roll(null, {}, gm, bob), 'Bob has no character yet.'],
    [roll({ kind: 'dance' }), 'That roll button doesn’t know what to roll.'],
    [roll(row('weapons', 7, 'attack')), 'Can’t roll that: list "weapons" has no row 7'],
    [
      roll(row('weapons', 0, 'damage'), { targetId: who('Ogre').id }),
      'Roll the attack against Ogre first — damage only lands on a hit.',
    ],
  ]
  for (const [told, expected] of cases) expect(told).toBe(expected)
  expect(sent).toEqual([])
  expect(ann.lastAttack).toBeUndefined()
})
