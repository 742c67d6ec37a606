import { expect, test } from 'vitest'
import { play } from './fixtures/play.ts'

test('players are told how a monster looks, and GMs its numbers and what it can do', () => {
  const { core, room, sit, build, who, sent } = play()
  const [gm, ann, bob] = [sit('Gia', { isGM: true }), sit('Ann'), sit('Bob')]
  build(ann, { fields: { resistance: 'fire' } })
  core.encounters.addParty(room)
  core.encounters.addCreature(room, 'goblinBoss', 1, false)
  sent.length = 0
  core.encounters.setHp(room, who('Goblin Boss').id, 9)
  const views = sent.filter(({ event }) => event === 'encounter')
  expect(views.map(({ to }) => to)).toEqual([[gm.socketId], [ann.socketId, bob.socketId]])
  const [forGM, forPlayers] = views.map(({ payload }) => payload)
  const boss = { id: who('Goblin Boss').id, kind: 'monster', name: 'Goblin Boss', seatId: null }
  expect(forPlayers).toMatchObject({
    round: 0,
    turn: -1,
    combatants: [{ name: 'Ann the Bold', resistances: ['Fire'] }, { status: 'Bloodied' }],
  })
  expect(forPlayers).toHaveProperty('combatants.1', {
    ...boss,
    initiative: null,
    isTurn: false,
    status: 'Bloodied',
    statusColor: '#e2635d',
    down: false,
    effects: [],
    reactionUsed: false,
  })
  expect(forGM).toHaveProperty('combatants.1.creature.actions.6.name', 'Redirect Attack (Reaction)')
  expect(forGM).toMatchObject({ combatants: [{}, { ...boss, hp: 9, maxHp: 21, ac: 17 }] })
})

test('a character whose player has left the table keeps its name and nothing else', () => {
  const { core, room, sit, build } = play()
  const ann = sit('Ann')
  build(ann)
  core.encounters.addParty(room)
  room.seats.delete(ann.token)
  expect(core.encounters.view(room, true).combatants).toMatchObject([
    { name: 'Ann the Bold', status: 'Unknown', hp: 0, maxHp: 0, ac: 0, creature: null },
  ])
  expect(core.encounters.view(room, false).combatants[0]).not.toHaveProperty('resistances')
})
