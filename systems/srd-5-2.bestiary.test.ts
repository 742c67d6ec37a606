import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { rollFormula } from '../play/dice/roll.ts'
import { play } from '../play/encounter/fixtures/play.ts'
import { place } from '../play/map/fixtures/table.ts'
import type { RolledAction } from '../tools/srd/creature-spells.ts'
import { readFacts } from '../tools/srd/facts.ts'
import { keyOf } from '../tools/srd/words.ts'

interface Creature {
  name: string
  ac: number
  hp: number
  hpDice: string
  xp: number
  initiative: number
  saves: Record<string, number>
  actions: RolledAction[]
  bonusActions?: RolledAction[]
}

const file = new URL('./srd-5-2.bestiary.json', import.meta.url)
const creatures: Creature[] = JSON.parse(readFileSync(file, 'utf8')).creatures
const facts = readFacts().monsters

test('every creature has the figures of its stat block', () => {
  expect(
    creatures.map(({ name, ac, hp, xp, initiative, saves }) => [
      name,
      ac,
      hp,
      xp,
      initiative,
      saves.Strength,
      saves.Charisma,
    ]),
  ).toEqual(
    facts.map((of) => [
      of.name,
      of.ac,
      of.hp,
      of.xp,
      of.initiativeBonus,
      of.saves.str,
      of.saves.cha,
    ]),
  )
})

test('all dice of every creature can be rolled', () => {
  const refused = creatures.flatMap(({ name, hpDice, actions, bonusActions = [] }) => {
    const damage = [...actions, ...bonusActions]
      .filter((action) => action.damage)
      .map((action) => action.damage?.map(({ dice }) => dice).join('+') ?? '')
    return [hpDice, ...damage]
      .filter((dice) => 'error' in rollFormula(dice))
      .map((dice) => [name, dice])
  })
  expect(refused).toEqual([])
})

test('every attack, save, aura and death burst of the stat blocks has a button', () => {
  const missing = facts.flatMap((of, at) => {
    const known = [...(creatures[at]?.actions ?? []), ...(creatures[at]?.bonusActions ?? [])]
    const { traits = [], actions = [], bonusActions = [], legendaryActions = [] } = of
    return [...traits, ...actions, ...bonusActions, ...legendaryActions]
      .filter(({ attack, save, damage }) => attack || save || damage)
      .filter(({ name, attack, save }) => {
        const rolled = known.find((action) => action.name.startsWith(name))
        if (attack) return rolled?.attack?.bonus !== attack.bonus
        return !rolled?.damage || Boolean(save) !== Boolean(rolled.save)
      })
      .map((action) => `${of.name}: ${action.name}`)
  })
  expect(missing).toEqual([])
})

// 1 is the size of a human, 4 that of a tarrasque.
test.each([
  ['Goblin Warrior', 1, 5],
  ['Ogre', 2, 5],
  ['Adult Red Dragon', 3, 10],
  ['Balor', 3, 30],
  ['Giant Fly', 2, 5],
  ['A statue', 1, 5],
  ['A statue', 4, 15],
])('the ring around %s of size %i reaches %i feet', (name, size, feet) => {
  const { core, room, sit } = play()
  core.encounters.addCreature(room, keyOf(name), 1, false)
  place(room, name, { size })
  const seen = core.roomInfo(room, sit('Gia', { isGM: true }))
  expect(seen.tokens.map(({ reach }) => reach)).toEqual([feet])
})

function action(creature: string, name: string): RolledAction | undefined {
  const of = creatures.find((known) => known.name === creature)
  return [...(of?.actions ?? []), ...(of?.bonusActions ?? [])].find((one) => one.name === name)
}

test.each([
  // A save that comes after a hit must not undo the damage of the hit.
  ['Ghoul', 'Claw', { attack: { bonus: 4 }, damage: [{ dice: '1d4+2' }] }, 'save'],
  ['Adult Red Dragon', 'Fire Breath (Recharge 5–6)', { save: { dc: 21, half: true } }, 'attack'],
  ['Goblin Warrior', 'Scimitar', { damage: [{ dice: '1d6+2' }] }, 'save'],
  [
    'Goblin Warrior',
    'Scimitar (with Advantage)',
    { damage: [{ dice: '1d6+2' }, { dice: '1d4' }] },
    'save',
  ],
  [
    'Mage',
    'Fireball (2/day)',
    { damage: [{ dice: '9d6' }], save: { dc: 14, half: true } },
    'attack',
  ],
  [
    'Ice Devil',
    'Ice Wall (Recharge 6)',
    { damage: [{ dice: '14d6' }], save: { half: true } },
    'attack',
  ],
  ['Priest Acolyte', 'Sanctuary (Bonus Action, 1/day)', { save: { dc: 12 } }, 'attack'],
  [
    'Adult Black Dragon',
    'Acid Arrow (at will, next turn)',
    { damage: [{ dice: '3d4' }] },
    'attack',
  ],
  [
    'Sphinx of Valor',
    'Roar, the third (3/day)',
    { damage: [{ dice: '8d10', type: 'Thunder' }], save: { ability: 'Constitution', half: true } },
    'attack',
  ],
  [
    'Behir',
    'Swallow (Bonus Action, each turn)',
    { damage: [{ dice: '6d6', type: 'Acid' }] },
    'save',
  ],
])('%s: %s', (creature, name, expected, without) => {
  expect(action(creature, name)).toMatchObject(expected)
  expect(action(creature, name)).not.toHaveProperty(without)
})
