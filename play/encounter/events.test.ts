import { afterAll, beforeAll, expect, test } from 'vitest'
import { TERMS } from '../../ground/language/terms.ts'
import { registerSheetEvents } from '../sheet/events.ts'
import { registerEncounterEvents } from './events.ts'
import { type Page, servePages } from './fixtures/pages.ts'
import { play } from './fixtures/play.ts'

const { core, room, sit, build } = play()
const seats = { gm: sit('Gia', { isGM: true }), ann: sit('Ann') }
build(seats.ann, { fields: { class: 'wizard' } }, { spells: [{ ref: 'magicMissile' }] })

let served: Awaited<ReturnType<typeof servePages>>
let gm: Page
let ann: Page
let stranger: Page
beforeAll(async () => {
  served = await servePages(core.io, (connection, as) => {
    registerEncounterEvents(connection, core)
    registerSheetEvents(connection, core)
    if (as === 'stranger') return
    const seat = as === 'gm' ? seats.gm : seats.ann
    Object.assign(connection, { room, seat })
    seat.socketId = connection.id
  })
  gm = served.open('gm')
  ann = served.open('ann')
  stranger = served.open('stranger')
})
afterAll(() => served.close())

const RUNS = 'Only the GM runs the encounter.'
const SLOW = 'Slow down a moment.'
const GM_ONLY = 'Only the GM can do that.'
const SIT = 'Sit down at a table first.'

test.each([
  ['gm:encounter:add', RUNS, RUNS],
  ['gm:encounter:clear', RUNS, RUNS],
  ['gm:monster:roll', RUNS, RUNS],
  ['gm:bestiary', RUNS, RUNS],
  ['gm:rest', 'Only the GM can call a rest.', 'Only the GM can call a rest.'],
  ['gm:rest:end', GM_ONLY, GM_ONLY],
  ['gm:character:cast', GM_ONLY, GM_ONLY],
  ['gm:character:levelUp', GM_ONLY, GM_ONLY],
  [
    'gm:character:save',
    'Only the GM can change someone else’s character.',
    'Only the GM can change someone else’s character.',
  ],
  ['encounter:endTurn', 'Nobody’s turn yet — roll initiative first.', SLOW],
  ['character:cast', 'That list has no spells to cast.', SLOW],
  ['character:finishRest', 'You’re not in a Short Rest.', SIT],
  ['character:save', null, SIT],
  ['builder:roll', null, SIT],
])('%s is answered a player with “%s” and a stranger with “%s”', async (event, player, nobody) => {
  expect(await stranger.ask(event)).toEqual({ error: nobody })
  const answer = await ann.ask(event)
  if (player === null) expect(answer).not.toHaveProperty('error')
  else expect(answer).toEqual({ error: player })
})

test('what stands in the way of a deed is also said where its player reads', async () => {
  ann.told.length = 0
  const refused = { error: 'That spell isn’t on your sheet any more.' }
  expect(await ann.ask('character:cast', { list: 'spells', row: 4 })).toEqual(refused)
  expect(ann.told).toEqual([refused.error])
  expect(await gm.ask('gm:character:cast', { seatId: 'nobody' })).toEqual({
    error: 'That character isn’t here any more.',
  })
  expect(gm.told).toEqual(['That character isn’t here any more.'])
  const cast = { seatId: seats.ann.id, list: 'spells', row: 0 }
  expect(await gm.ask('gm:character:cast', cast)).toEqual({ ok: true, level: 1 })
})

test('creatures are saved one or many at a time, and none when a name is refused', async () => {
  const save = (payload: unknown) => gm.ask('gm:monster:custom', payload)
  expect(await save({ creature: { name: 'Eel' } })).toEqual({ ok: true, added: 1 })
  expect(await save({ creatures: { name: 'Crab' } })).toEqual({ ok: true, added: 1 })
  expect(await save({ creatures: [{ name: 'Gull' }, { name: TERMS[0]?.term }] })).toEqual({
    error: expect.stringContaining('That monster name can’t be used here.'),
  })
  expect(await save({})).toEqual({ ok: true, added: 0 })
  expect(room.customMonsters.map(({ name }) => name)).toEqual(['Eel', 'Crab'])
})
