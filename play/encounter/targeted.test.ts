import { expect, test } from 'vitest'
import type { TargetedRoll } from '../core.ts'
import { diceShow } from '../dice/fixtures/loaded-dice.ts'
import { rollFormula } from '../dice/roll.ts'
import { play } from './fixtures/play.ts'

const ATTACK = { attack: true, damage: false, heal: false }
const DAMAGE = { attack: false, damage: true, heal: false }

/** A character and some creatures of the bestiary; what is rolled at them is a sword's unless said otherwise. */
function fight(...creatures: string[]) {
  const table = play()
  const [gm, ann] = [table.sit('Gia', { isGM: true }), table.sit('Ann')]
  table.build(ann, { fields: { class: 'fighter' } })
  table.core.encounters.addParty(table.room)
  for (const key of creatures) table.core.encounters.addCreature(table.room, key, 1, false)
  const aim = (name: string, notation: string, more: Partial<TargetedRoll> = {}) => {
    const plan = table.core.encounters.targeted(table.room, ann, {
      targetId: table.who(name).id,
      kind: notation.startsWith('1d20') ? ATTACK : DAMAGE,
      notation,
      save: null,
      damageType: 'Slashing',
      damageParts: [],
      source: 'ann:weapons:0',
      hasAttack: true,
      ...more,
    })
    if ('refuse' in plan) return plan.refuse
    const rolled = rollFormula(plan.before.notation)
    if ('error' in rolled) throw new Error(rolled.error)
    return { ...plan.after(rolled), rolled: plan.before.notation }
  }
  return { ...table, gm, ann, aim }
}

test('damage lands once, and only after a hit on the same target with the same weapon', () => {
  const { ann, aim, who } = fight('goblinWarrior', 'ogre')
  const first = 'Roll the attack against Goblin Warrior first — damage only lands on a hit.'
  expect(aim('Goblin Warrior', '1d8+3')).toBe(first)
  diceShow(2)
  expect(aim('Goblin Warrior', '1d20+5')).toMatchObject({ outcome: 'miss' })
  expect(aim('Goblin Warrior', '1d8+3')).toBe('That attack missed Goblin Warrior — no damage.')
  diceShow(15, 4)
  expect(aim('Goblin Warrior', '1d20+5')).toMatchObject({ outcome: 'hit' })
  expect(aim('Ogre', '1d8+3')).toBe(
    'Roll the attack against Ogre first — damage only lands on a hit.',
  )
  expect(aim('Goblin Warrior', '1d8+3', { source: 'ann:weapons:1' })).toBe(first)
  expect(aim('Goblin Warrior', '1d8+3')).toMatchObject({
    target: { id: who('Goblin Warrior').id, name: 'Goblin Warrior' },
    applied: { amount: 7, notes: [], crit: false, status: 'Bloodied' },
  })
  expect(who('Goblin Warrior')).toMatchObject({ hp: 3 })
  expect(aim('Goblin Warrior', '1d8+3')).toBe(first)
  diceShow(15)
  aim('Goblin Warrior', '1d20+5')
  if (ann.lastAttack) ann.lastAttack.at -= 10 * 60_000
  expect(aim('Goblin Warrior', '1d8+3')).toBe(first)
})

test('a critical hit rolls the dice twice', () => {
  const { aim } = fight('ogre')
  diceShow(20, 1, 2, 3, 4)
  expect(aim('Ogre', '1d20+5')).toMatchObject({ outcome: 'crit' })
  expect(aim('Ogre', '1d8+1d6+3')).toMatchObject({
    rolled: '2d8+2d6+3',
    applied: { amount: 13, crit: true },
  })
})

test('a spell’s target rolls its save, and the caster’s last attack still counts', () => {
  const { aim, who } = fight('ogre')
  const blast = {
    source: 'ann:spells:0',
    hasAttack: false,
    damageType: 'Fire',
    save: { ability: 'Dexterity', dc: 13, half: true },
  }
  diceShow(15, 5, 4, 14, 5, 4, 3)
  aim('Ogre', '1d20+5')
  // The ogre's Dexterity saves have −1.
  expect(aim('Ogre', '2d6', blast)).toMatchObject({
    save: { ability: 'Dexterity', dc: 13, total: 13, success: true },
    applied: { amount: 4, notes: ['halved by the save'] },
  })
  expect(aim('Ogre', '2d6', blast)).toMatchObject({
    save: { success: false },
    applied: { amount: 9 },
  })
  expect(who('Ogre')).toMatchObject({ hp: 68 - 13 })
  expect(aim('Ogre', '1d8')).toHaveProperty('applied')
})

test.each([
  // The ogre's Dexterity saves have −1, the eel is as quick as it is.
  ['srd-5-2', 'ogre', 'Dexterity', ['condition', 'restrained'], [15, 3], 2, 'Restrained'],
  ['srd-5-2', 'ogre', 'Wisdom', ['condition', 'restrained'], [15, 3], 13, undefined],
  ['srd-5-2', 'ogre', 'Dexterity', ['condition', 'paralyzed'], [20], null, 'Paralyzed'],
  // Nobody but the GMs knows of this one.
  ['srd-5-2', 'ogre', 'Dexterity', ['effect', 'disadvantage'], [15, 3], 2, undefined],
  ['kessary', 'fogEel', 'Dodge', ['condition', 'tangled'], [2, 2, 2, 2, 2, 1, 1], 7, 'Tangled'],
] as const)(
  'in %s a %s saves by %s as somebody %j would',
  (system, key, ability, [kind, ref], dice, total, why) => {
    const { core, room, sit } = play(system)
    const gm = sit('Gia', { isGM: true })
    core.encounters.addCreature(room, key, 1, false)
    const targetId = room.encounter?.combatants[0]?.id ?? ''
    core.encounters.addEffect(room, gm, { targetId, kind, ref })
    const plan = core.encounters.targeted(room, gm, {
      targetId,
      kind: DAMAGE,
      notation: '1',
      save: { ability, dc: 10, half: true },
      damageType: null,
      damageParts: [],
      source: 'gia:spells:0',
      hasAttack: false,
    })
    if ('refuse' in plan) throw new Error(plan.refuse)
    diceShow(...dice)
    const { save } = plan.after({ formula: '1', dice: [], total: 1 })
    expect(save).toMatchObject({ total, success: total !== null && total >= 10 })
    expect(save?.why?.split(' — ')[1]).toBe(why)
  },
)

test.each([
  [{ ref: 'concentration', note: 'Faerie Fire' }, []],
  [{ name: 'Burning', note: '1d6 fire each turn' }, []],
  [{ name: 'Burning', note: '1d6 fire each turn; resists cold' }, ['Cold']],
  [{ name: 'Venom', note: 'Con save to resist, 1d6 poison each turn' }, []],
  [{ name: 'Cursed', note: 'loses fire resistance; resists cold, acid' }, ['Acid', 'Cold']],
  [{ name: 'Resistance to acid' }, ['Acid']],
  [{ name: 'Potion', note: 'cold and fire' }, ['Cold', 'Fire']],
  [{ name: 'Vulnerable', note: 'Fire' }, []],
  [{ ref: 'resistance', note: 'Fire, cold' }, ['Cold', 'Fire']],
  [{ ref: 'stoneskin', note: 'no fire' }, ['Bludgeoning', 'Piercing', 'Slashing']],
  [{ ref: 'ward', note: 'cold until dawn' }, ['Cold']],
])('with %j on it a creature resists %j', (effect, resists) => {
  const { core, room, gm, who, pack } = fight('ogre')
  const { effects = [] } = pack.catalogs
  pack.catalogs.effects = [...effects, { key: 'ward', name: 'Ward' }]
  core.encounters.addEffect(room, gm, { targetId: who('Ogre').id, kind: 'effect', ...effect })
  const seen = core.encounters.view(room, true).combatants.at(-1)
  expect(seen?.creature?.resistances).toEqual(resists)
})

test('each part of the damage is judged by its own type', () => {
  const { core, room, gm, aim, who } = fight('skeleton')
  core.encounters.addEffect(room, gm, {
    targetId: who('Skeleton').id,
    name: 'Wet',
    note: 'resists fire',
  })
  diceShow(15, 5, 5, 3)
  aim('Skeleton', '1d20+5')
  const flaming = { damageType: 'Bludgeoning', damageParts: [{ type: 'Fire', terms: 1 }] }
  // Bludgeoning 5 + 1 doubled, fire 5 halved.
  expect(aim('Skeleton', '1d8+1d6+1', flaming)).toMatchObject({
    applied: { amount: 14, notes: ['vulnerable to bludgeoning', 'resists fire'] },
  })
})

test('the log tells of a fall after the roll that caused it, and once', async () => {
  const { core, room, ann, aim, who, log } = fight('goblinWarrior')
  const spell = { hasAttack: false }
  const cast = async () => {
    aim('Goblin Warrior', '99', spell)
    core.broadcast(room, { type: 'chat', from: '', fromId: ann.id, color: '', text: 'The roll' })
    await Promise.resolve()
  }
  await cast()
  await cast()
  expect(who('Goblin Warrior')).toMatchObject({ hp: 0 })
  expect(log()).toEqual(['The roll', 'Goblin Warrior is down.', 'The roll'])
})

test('a character’s wounds and healing are written to its own sheet', () => {
  const { room, gm, ann, aim, sent, pack } = fight()
  const hp = () => ann.characters[pack.id]?.resources.hp?.value
  const before = ann.characters[pack.id]
  const most = hp() ?? 0
  sent.length = 0
  aim('Ann the Bold', '3', { hasAttack: false })
  expect(hp()).toBe(most - 3)
  expect(before?.resources.hp?.value).toBe(most)
  expect(sent.map(({ event, to }) => [event, to])).toEqual([
    ['character:changed', [ann.socketId]],
    ['party:update', [gm.socketId]],
    ['encounter', [gm.socketId]],
    ['encounter', [ann.socketId]],
  ])
  const heal = { kind: { attack: false, damage: false, heal: true } }
  expect(aim('Ann the Bold', '8', heal)).toMatchObject({
    applied: { amount: 8, healed: true, status: 'Unhurt' },
  })
  expect(hp()).toBe(most)
  room.seats.delete(ann.token)
  expect(aim('Ann the Bold', '3')).toEqual({ rolled: '3' })
})

test('damage takes temporary hit points first, and healing gives none back', () => {
  const { ann, build, aim, pack } = fight()
  const resources = { hp: { value: 6 }, tempHp: { value: 12 } }
  build(ann, { fields: { class: 'fighter' }, resources })
  const pools = () => ann.characters[pack.id]?.resources
  aim('Ann the Bold', '14', { hasAttack: false })
  expect(pools()).toMatchObject({ hp: { value: 4 }, tempHp: { value: 0 } })
  aim('Ann the Bold', '2', { kind: { attack: false, damage: false, heal: true } })
  expect(pools()).toMatchObject({ hp: { value: 6 }, tempHp: { value: 0 } })
})

test('the GM rolls a monster’s actions at a character, with the mode that was chosen', () => {
  const { core, room, gm, who } = fight('goblinBoss')
  const boss = who('Goblin Boss').id
  const targetId = who('Ann the Bold').id
  const roll = (action: number, part: 'attack' | 'damage', more = {}) =>
    core.encounters.monsterRoll(room, gm, {
      combatantId: boss,
      action,
      part,
      targetId: null,
      mode: null,
      ...more,
    })
  expect(roll(1, 'damage', { targetId })).toEqual({
    error: 'Roll the attack against Ann the Bold first — damage only lands on a hit.',
  })
  diceShow(12, 4)
  expect(roll(1, 'attack', { targetId, mode: 'disadvantage' })).toEqual({ ok: true })
  expect(room.log.at(-1)).toMatchObject({
    from: 'Gia',
    character: 'Goblin Boss',
    label: 'Scimitar · Attack',
    mode: 'Disadvantage',
    formula: '2d20kl1+4',
    total: 8,
    outcome: 'miss',
  })
  expect(roll(2, 'damage')).toEqual({ ok: true })
  expect(room.log.at(-1)).toMatchObject({
    label: 'Scimitar (with Advantage) · Damage',
    formula: '1d6+2+1d4',
  })
  expect(roll(0, 'attack')).toEqual({ error: 'Multiattack isn’t an attack roll.' })
  expect(roll(5, 'damage')).toEqual({
    error: 'Nimble Escape (Bonus Action) has no damage to roll.',
  })
  expect(roll(7, 'attack')).toEqual({ error: 'No such action.' })
  expect(roll(1, 'attack', { combatantId: targetId })).toEqual({
    error: 'That creature isn’t in the encounter.',
  })
})

test('conditions on either side decide whether a roll has advantage', () => {
  const { core, room, gm, ann, who } = fight('skeleton')
  const mode = (more = {}) =>
    core.encounters.advantageFor(room, ann, {
      roll: { kinds: ['attack'], ranged: false },
      targetId: who('Skeleton').id,
      facts: {},
      ...more,
    }).mode
  expect(mode()).toBeNull()
  core.encounters.addEffect(room, gm, {
    targetId: who('Skeleton').id,
    kind: 'condition',
    ref: 'paralyzed',
  })
  expect(mode()).toBe('advantage')
  expect(mode({ targetId: null })).toBeNull()
  core.encounters.addEffectToSelf(room, ann, { kind: 'condition', ref: 'poisoned' })
  expect(mode()).toBeNull()
  expect(mode({ targetId: null })).toBe('disadvantage')
  expect(mode({ facts: { attackerUnseen: true }, targetId: null })).toBeNull()
})
