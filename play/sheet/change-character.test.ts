import { expect, test } from 'vitest'
import { play } from '../encounter/fixtures/play.ts'
import { addScene } from '../map/scenes.ts'
import { addStair, useStair } from '../map/stairs.ts'
import { addToken } from '../map/tokens.ts'
import { deserialise } from '../store/deserialise.ts'
import { serialise } from '../store/serialise.ts'
import { changeCharacters, giveBack } from './change-character.ts'
import { saveForPlayer } from './save.ts'

function fight() {
  const at = play()
  const [gm, ann, bob] = [at.sit('Gia', { isGM: true }), at.sit('Ann'), at.sit('Bob')]
  const [hers, his] = [at.build(ann), at.build(bob)]
  for (const seat of [ann, bob]) addToken(at.room, { label: seat.name, seatId: seat.id })
  at.core.encounters.addParty(at.room)
  at.sent.length = 0
  return { ...at, gm, ann, bob, hers, his }
}

test('hit points that the GM writes onto a fighter’s sheet stand in the fight at once', () => {
  const { core, room, gm, ann, hers, sent } = fight()
  saveForPlayer(core, { room, by: gm, owner: ann }, { ...hers, resources: { hp: { value: 2 } } })
  const fights = sent.filter(({ event }) => event === 'encounter')
  expect(fights).toMatchObject([
    { to: [gm.socketId], payload: { combatants: [{ name: 'Ann the Bold', hp: 2 }, {}] } },
    { to: [ann.socketId, 'socket-Bob'] },
  ])
})

test('whoever changes with others is told alone, and the table once for all', () => {
  const { core, room, ann, bob, hers, his, sent } = fight()
  const hurt = { hp: { value: 1 } }
  changeCharacters(
    core,
    room,
    new Map([
      [ann, { ...hers, name: 'Ada', resources: hurt }],
      [bob, { ...his, name: 'Bo', resources: hurt }],
    ]),
  )
  const told = sent.map(({ event, to }) => `${event} → ${to}`)
  expect(told).toEqual([
    'character:changed → socket-Ann',
    'party:update → socket-Gia',
    'character:changed → socket-Bob',
    'party:update → socket-Gia',
    'players → table',
    'room → socket-Gia',
    'room → socket-Ann,socket-Bob',
    'encounter → socket-Gia',
    'encounter → socket-Ann,socket-Bob',
  ])
})

test('a hero who is named anew is called so on every map, and meets only their owl beyond the stairs', () => {
  const { core, room, ann, hers } = fight()
  addScene(room, {})
  for (const label of ['Ann', 'Owl']) addToken(room, { label, seatId: ann.id })
  const labels = () => room.tokens.map(({ label }) => label)
  const rename = (name: string) => {
    changeCharacters(core, room, new Map([[ann, { ...hers, name }]]))
    return labels()
  }
  expect(rename('New Character')).toEqual(['Ann', 'Owl'])
  expect(rename('Ada')).toEqual(['Ada', 'Owl'])
  expect(rename('Ada the Bold')).toEqual(['Ada the Bold', 'Owl'])
  const added = addStair(room, { toSceneId: room.scenes?.[0]?.id })
  useStair(room, added.ok ? added.stair.id : '')
  expect(labels()).toEqual(['Bob', 'Ada the Bold', 'Owl'])
})

test('a kept character and its sheet can’t be altered in place, whoever kept them', () => {
  const { core, room, pack, ann, hers } = fight()
  changeCharacters(core, room, new Map([[ann, { ...hers, name: 'Ada' }]]))
  const saved = deserialise(JSON.parse(JSON.stringify(serialise(room))))
  for (const { seats } of [room, saved]) {
    const kept = seats.get(ann.token)?.characters[pack.id]
    if (!kept) throw new Error('Ann has no character')
    const sheet = core.resolveCharacter(pack, kept)
    for (const shared of [kept, kept.fields, kept.resources.hp, kept.lists, sheet.values]) {
      expect(() => Object.assign(shared ?? {}, { value: 3 })).toThrow(TypeError)
    }
  }
})

test('a pool that is added to the rules is as full for those who play already as for a new character', () => {
  const { core, room, pack, ann, hers } = fight()
  const { hp, ...resources } = hers.resources
  ann.characters[pack.id] = { ...hers, resources }
  giveBack(core, room, ann)
  expect(ann.characters[pack.id]?.resources).toEqual({ ...resources, hp })
})
