import { expect, test } from 'vitest'
import { diceShow } from '../dice/fixtures/loaded-dice.ts'
import { play } from './fixtures/play.ts'

test('the highest initiative goes first, then the higher bonus, then who was there before', () => {
  const { core, room, sit, build, sent, log } = play()
  const gm = sit('Gia', { isGM: true })
  const ann = sit('Ann')
  build(ann, { attributes: { dex: 16 } })
  core.encounters.addCreature(room, 'skeleton', 2, false)
  core.encounters.addCreature(room, 'fireElemental', 1, false)
  core.encounters.addCreature(room, 'commoner', 1, false)
  core.encounters.addParty(room)
  // Skeletons and the elemental have +3, the commoner 0, Ann +3.
  diceShow(9, 9, 2, 12, 17)
  expect(core.encounters.rollInitiative(room, gm)).toEqual({ ok: true })
  expect(log()).toEqual([
    'Gia rolled initiative: Ann the Bold 20, Skeleton 1 12, Skeleton 2 12, Commoner 12, Fire Elemental 5.',
  ])
  expect(room.encounter).toMatchObject({ round: 1, turn: 0 })
  // Only the player whose turn it is hears of it.
  const turns = () => sent.filter(({ event }) => event === 'turn')
  expect(turns()).toMatchObject([
    { to: [ann.socketId], payload: { round: 1, name: 'Ann the Bold' } },
  ])
  expect(core.encounters.endTurn(room, sit('Bob'))).toEqual({ error: 'It isn’t your turn.' })
  const hers = room.encounter?.combatants[0]?.id
  expect(core.encounters.endTurn(room, ann, hers)).toEqual({ ok: true })
  expect(core.encounters.endTurn(room, gm, hers)).toEqual({ ok: true })
  core.encounters.nextTurn(room, hers)
  expect(log().at(-1)).toBe('Round 1: Skeleton 1’s turn.')
  expect(core.encounters.endTurn(room, gm)).toEqual({ ok: true })
  expect(turns()).toHaveLength(1)
})

test('what is on somebody counts in their initiative', () => {
  const { core, room, sit, build, log } = play()
  const ann = sit('Ann')
  build(ann)
  core.encounters.addEffectToSelf(room, ann, { ref: 'feralInstinct' })
  diceShow(3, 18)
  core.encounters.rollInitiative(room, ann)
  expect(log().at(-1)).toBe('Ann rolled initiative: Ann the Bold 18 (Advantage — Feral Instinct).')
})

test('without rules or an initiative there are no turns to end', () => {
  const { core, room, sit } = play()
  expect(core.encounters.endTurn(room, sit('Gia', { isGM: true }))).toEqual({
    error: 'Nobody’s turn yet — roll initiative first.',
  })
  core.encounters.nextTurn(room)
  expect(room.encounter).toEqual({ round: 0, turn: -1, combatants: [] })
})

test('an effect ends with its last round, and only what players saw is said', () => {
  const { core, room, sit, build, who, log } = play()
  const gm = sit('Gia', { isGM: true })
  const ann = sit('Ann')
  build(ann)
  core.encounters.addParty(room)
  core.encounters.addCreature(room, 'skeleton', 1, false)
  const put = (name: string, effect: Record<string, unknown>) =>
    core.encounters.addEffect(room, gm, { targetId: who(name).id, ...effect })
  put('Ann the Bold', { name: 'Blessed', rounds: 1 })
  put('Skeleton', { kind: 'condition', ref: 'prone', rounds: 1 })
  put('Skeleton', { kind: 'condition', ref: 'charmed', rounds: 1 })
  put('Skeleton', { name: 'Doomed', rounds: 2 })
  core.encounters.rollInitiative(room, gm)
  core.encounters.nextTurn(room)
  core.encounters.nextTurn(room)
  const ended = log().find((line) => line.startsWith('Effects ended'))
  expect(ended?.slice('Effects ended — '.length, -1).split('; ').sort()).toEqual([
    'Ann the Bold: Blessed',
    'Skeleton: Prone',
  ])
  expect(who('Skeleton').effects).toMatchObject([{ name: 'Doomed', rounds: 1 }])
  core.encounters.nextTurn(room)
  core.encounters.nextTurn(room)
  expect(who('Skeleton').effects).toEqual([])
  expect(log().join()).not.toMatch(/Charmed|Doomed/)
})

test.each([
  { game: 'srd-5-2', back: [true, false], when: 'on each one’s own turn' },
  { game: 'kessary', back: [true, true], when: 'for everybody with a new round' },
])('in $game reactions come back $when', ({ game, back }) => {
  const { core, room, sit, build } = play(game)
  const [ann, bob] = [sit('Ann'), sit('Bob')]
  build(ann)
  build(bob)
  core.encounters.useReaction(room, ann, {})
  core.encounters.useReaction(room, bob, {})
  Object.assign(core.encounters.encounterOf(room), { round: 1, turn: 1 })
  core.encounters.nextTurn(room)
  expect(room.encounter?.combatants.map(({ reactionUsed }) => !reactionUsed)).toEqual(back)
})

test('a reaction is spent once, without any fight, and is one’s own to take back', () => {
  const { core, room, sit, build, log } = play()
  const [ann, bob, gm] = [sit('Ann'), sit('Bob'), sit('Gia', { isGM: true })]
  const { useReaction, clearReaction } = core.encounters
  expect(useReaction(room, ann, {})).toEqual({ error: 'Make a character first.' })
  expect(clearReaction(room, ann, {})).toEqual({ error: 'Nobody there.' })
  build(ann)
  expect(useReaction(room, ann, { note: ' a shield ' })).toEqual({ ok: true })
  expect(log()).toEqual(['Ann the Bold uses their Reaction: a shield'])
  expect(useReaction(room, ann, {})).toEqual({
    error: 'You have already used your Reaction this round.',
  })
  const combatantId = room.encounter?.combatants[0]?.id
  expect(clearReaction(room, bob, { combatantId })).toEqual({
    error: 'Only the GM can give someone else their reaction back.',
  })
  expect(clearReaction(room, gm, { combatantId })).toEqual({ ok: true })
  expect(useReaction(room, ann, {})).toEqual({ ok: true })
  expect(clearReaction(room, ann, {})).toEqual({ ok: true })
})
