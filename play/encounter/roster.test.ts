import { expect, test } from 'vitest'
import { isRecord } from '../../ground/input/read.ts'
import { diceShow } from '../dice/fixtures/loaded-dice.ts'
import { storeScene } from '../map/scenes.ts'
import { addToken } from '../map/tokens.ts'
import { play } from './fixtures/play.ts'

test('copies of a creature are numbered on from those already there, each with its own hit points', () => {
  const { core, room, who } = play('fantasy-d20')
  const names = () => room.encounter?.combatants.map(({ name }) => name)
  core.encounters.addCreature(room, 'goblin', undefined, false)
  expect(names()).toEqual(['Goblin'])
  diceShow(6, 5, 1, 1)
  core.encounters.addCreature(room, 'goblin', 2, true)
  expect(names()).toEqual(['Goblin', 'Goblin 2', 'Goblin 3'])
  expect(who('Goblin 2')).toMatchObject({ hp: 11, maxHp: 11, initiative: null })
  expect(who('Goblin 3')).toMatchObject({ hp: 2, maxHp: 2 })
  core.encounters.setHp(room, who('Goblin').id, 3)
  expect(who('Goblin')).toMatchObject({ hp: 3, maxHp: 7 })
  expect(core.encounters.addCreature(room, 'nobody', 1, false)).toEqual({
    error: 'No creature by that name.',
  })
})

test.each([
  [0, 1],
  ['many', 1],
  [2.5, 3],
  [50, 20],
])('a count of %s adds %i', (count, added) => {
  const { core, room } = play('fantasy-d20')
  core.encounters.addCreature(room, 'wolf', count, false)
  expect(room.encounter?.combatants).toHaveLength(added)
})

test('the party joins once, and a GM only with a character that was built', () => {
  const { core, room, sit, build } = play()
  const gm = sit('Gia', { isGM: true })
  build(gm, { name: 'New Character' })
  build(sit('Ann', { socketId: null }))
  sit('Bob')
  expect(core.encounters.addParty(room)).toEqual({ ok: true, added: 1 })
  build(gm, { name: 'Old Tom' })
  expect(core.encounters.addParty(room)).toEqual({ ok: true, added: 1 })
  expect(core.encounters.addParty(room)).toEqual({ ok: true, added: 0 })
  expect(room.encounter?.combatants.map(({ name }) => name)).toEqual(['Ann the Bold', 'Old Tom'])
})

test.each([
  { gone: 'Wolf 1', had: 2, has: 'Wolf 3' },
  { gone: 'Wolf 3', had: 2, has: 'Wolf 1' },
  { gone: 'Wolf 2', had: 1, has: 'Wolf 3' },
  { gone: 'Wolf 1', had: -1, has: undefined },
])('when $gone leaves in turn $had, the turn is with $has', ({ gone, had, has }) => {
  const { core, room, who } = play('fantasy-d20')
  core.encounters.addCreature(room, 'wolf', 3, false)
  const encounter = core.encounters.encounterOf(room)
  Object.assign(encounter, { round: 4, turn: had })
  core.encounters.remove(room, who(gone).id)
  expect(encounter.combatants[encounter.turn]?.name).toBe(has)
  expect(encounter.round).toBe(4)
})

test('a monster’s hit points stay between nothing and twice its most', () => {
  const { core, room, sit, build, who } = play('fantasy-d20')
  build(sit('Ann'))
  core.encounters.addParty(room)
  core.encounters.addCreature(room, 'goblin', 1, false)
  const after = (hp: unknown) => {
    core.encounters.setHp(room, who('Goblin').id, hp)
    return who('Goblin')
  }
  expect(after('25')).toMatchObject({ hp: 14 })
  expect(after(-3)).toMatchObject({ hp: 0 })
  const before = structuredClone(who('Ann the Bold'))
  core.encounters.setHp(room, before.id, 1)
  expect(who('Ann the Bold')).toEqual(before)
})

test('the token of a creature in the fight shows how hurt it is there, also afterwards', () => {
  const { core, room, sit, sent, who } = play('fantasy-d20')
  sit('Gia', { isGM: true })
  addToken(room, { label: 'Goblin', hp: 7, maxHp: 7 })
  const stored = storeScene(room, { label: 'The next room' })
  if (!stored.ok) throw new Error(stored.error)
  addToken(stored.scene, { label: 'Goblin', hp: 7, maxHp: 7 })
  core.encounters.addCreature(room, 'goblin', 1, false)
  const health = () => {
    const pushed = sent.findLast(({ event }) => event === 'room')?.payload
    return isRecord(pushed) && Array.isArray(pushed.tokens) ? pushed.tokens[0].health.name : null
  }
  const before = health()
  core.encounters.setHp(room, who('Goblin').id, 0)
  expect([before, health()]).toEqual(['Healthy', 'Dead'])
  core.encounters.clear(room)
  expect(health()).toBe('Dead')
  expect(stored.scene.tokens).toMatchObject([{ hp: 7 }])
})

test('a token can be aimed at as soon as its creature is in the fight', () => {
  const { core, room, sit, sent } = play('fantasy-d20')
  const gm = sit('Gia', { isGM: true })
  addToken(room, { label: 'Goblin' })
  core.encounters.addCreature(room, 'goblin', 1, false)
  const id = room.encounter?.combatants[0]?.id
  expect(id).toBeDefined()
  expect(sent.findLast(({ event }) => event === 'room')).toMatchObject({
    to: [gm.socketId],
    payload: { tokens: [{ label: 'Goblin', combatantId: id }] },
  })
})

test('a fight has an end to its creatures, said in a sentence, and one that was larger before goes on', () => {
  const { core, room } = play('fantasy-d20')
  const add = (count: number) => core.encounters.addCreature(room, 'wolf', count, false)
  for (let times = 0; times < 12; times++) expect(add(20)).toEqual({ ok: true })
  expect(add(20)).toEqual({ error: expect.stringContaining('10 more fit') })
  expect(add(10)).toEqual({ ok: true })
  expect(add(1)).toEqual({ error: expect.stringContaining('Remove some') })
  const { combatants } = core.encounters.encounterOf(room)
  combatants.push(...combatants.slice(0, 50).map((wolf) => ({ ...wolf, id: `${wolf.id} again` })))
  core.encounters.nextTurn(room)
  core.encounters.remove(room, combatants[0]?.id ?? '')
  expect(combatants).toHaveLength(299)
})
