import type { Socket } from 'socket.io-client'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { RoomView } from '../../protocol/index.ts'
import { emptyRoom, type Room, type Seat } from '../tables/room.ts'
import { type OpenTable, openTable } from './fixtures/open-table.ts'
import { sightedGame } from './fixtures/sighted-game.ts'
import { joinFight, place, sit } from './fixtures/table.ts'
import { ensure } from './scenes.ts'
import { addWall } from './walls.ts'

let room: Room
let table: OpenTable
let ann: Seat
let gmPage: Socket
let annPage: Socket

beforeEach(async () => {
  room = { ...emptyRoom('table'), systemId: sightedGame.id }
  const gm = sit(room, 'Gia', { isGM: true })
  ann = sit(room, 'Ann')
  place(room, 'Ann', { seatId: ann.id, x: 0.45 })
  place(room, 'Goblin', { x: 0.4 })
  table = await openTable(room, sightedGame)
  gmPage = await table.pageOf(gm)
  annPage = await table.pageOf(ann)
})
afterEach(() => table.close())

const ask = (page: Socket, event: string, payload?: unknown) =>
  page.timeout(15_000).emitWithAck(event, payload)

const log = () => room.log.map((line) => ('text' in line ? line.text : line.type))

function draw(given: Record<string, unknown>): string {
  const drawn = addWall(room, given)
  if (!drawn.ok) throw new Error(drawn.error)
  return drawn.wall.id
}

const drawDoor = (more: Record<string, unknown> = {}) =>
  draw({ x1: 0.5, y1: 0.45, x2: 0.5, y2: 0.55, door: true, ...more })

const FOR_THE_GM = {
  'map:token:add': 'Only the GM can put tokens on the map.',
  'map:token:remove': 'Only the GM can take tokens off the map.',
  'map:clear': 'Only the GM can clear the map.',
  'map:wall:move': 'Only the GM builds the walls.',
  'map:scene:add': 'Only the GM keeps the maps.',
  'map:scene:show': 'Only the GM chooses the map.',
  'map:scene:rename': 'Only the GM keeps the maps.',
  'map:scene:remove': 'Only the GM keeps the maps.',
  'map:scene:edit': 'Only the GM keeps the maps.',
  'map:token:send': 'Only the GM moves someone between maps.',
  'map:token:elevation': 'Only the GM sets how high something is.',
  'map:stair:add': 'Only the GM builds the stairs.',
  'map:stair:remove': 'Only the GM builds the stairs.',
  'map:stair:use': 'Ask the GM to take the party up.',
  'map:wall:add': 'Only the GM can build walls.',
  'map:wall:remove': 'Only the GM can take walls down.',
  'map:door:lock': 'Only the GM can work the locks.',
  'map:grid:set': 'Only the GM sets the grid.',
  'map:light:set': 'Only the GM sets the lighting.',
  'map:fog:set': 'Only the GM switches the fog.',
}

const FOR_THE_SEATED = {
  'map:token:move': 'That isn’t yours to move.',
  'map:token:size': 'Take a seat first.',
  'map:door:set': 'Take a seat first.',
  'map:door:pick': 'Take a seat first.',
}

test('a player builds nothing, and a stranger touches nothing', async () => {
  const before = JSON.stringify(room)
  const stranger = await table.pageOf(null)
  for (const [event, error] of Object.entries(FOR_THE_GM)) {
    expect([event, await ask(annPage, event)]).toEqual([event, { error }])
  }
  for (const [event, error] of Object.entries({ ...FOR_THE_GM, ...FOR_THE_SEATED })) {
    expect([event, await ask(stranger, event)]).toEqual([event, { error }])
  }
  expect(JSON.stringify(room)).toBe(before)
})

test('a player moves and grows their own token only', async () => {
  const goblin = { id: 'token-Goblin', x: 0, y: 0, size: 1 }
  const own = { ...goblin, id: 'token-Ann' }
  expect(await ask(annPage, 'map:token:move', goblin)).toEqual({
    error: 'That isn’t yours to move.',
  })
  expect(await ask(annPage, 'map:token:size', goblin)).toEqual({ error: 'That isn’t your token.' })
  expect(await ask(annPage, 'map:token:move', own)).toEqual({ ok: true })
  expect(await ask(annPage, 'map:token:size', own)).toEqual({ ok: true })
  expect(await ask(annPage, 'map:token:size', { ...own, size: 3 })).toMatchObject({
    error: expect.stringContaining('A spell or a potion'),
  })
  expect(room.tokens[0]).toMatchObject({ x: 0, y: 0, size: 1 })
})

test('whoever opens a door is named, and how hard a lock is stays with the GM', async () => {
  const id = drawDoor({ locked: true, pickDC: 39.125 })
  const heard: unknown[] = []
  annPage.onAny((...frame) => heard.push(frame))
  expect(await ask(annPage, 'map:door:set', { id, open: true })).toEqual({ error: 'It’s locked.' })
  expect(await ask(annPage, 'map:door:pick', { id, roll: '2d' })).toEqual({
    error: 'could not understand "2d"',
  })
  expect(await ask(annPage, 'map:door:pick', { id, roll: '1d4' })).toEqual({
    ok: true,
    picked: false,
    total: expect.any(Number),
  })
  expect(await ask(annPage, 'map:door:pick', { id, roll: '40' })).toEqual({
    ok: true,
    picked: true,
    total: 40,
  })
  expect(await ask(annPage, 'map:door:set', { id, open: true })).toEqual({ ok: true })
  expect(log()).toEqual([
    "Ann tries the lock, and it doesn't budge.",
    'Ann picks the lock.',
    'Ann opened a door.',
  ])
  expect(heard.length).toBeGreaterThan(4)
  expect(JSON.stringify(heard)).not.toMatch(/39\.125|pickDC/)
})

test('the table sees and hears nothing of a map that the GM prepares', async () => {
  const views: RoomView[] = []
  annPage.on('room', (view: RoomView) => views.push(view))
  const added = await ask(gmPage, 'map:scene:add', { label: 'Crypt' })
  expect(added).toEqual({ ok: true, id: expect.any(String), editing: added.id })
  await ask(gmPage, 'map:token:add', { label: 'Lich' })
  await ask(gmPage, 'map:wall:add', { x1: 0, y1: 0, x2: 1, y2: 0, door: true })
  const crypt = ensure(room)[1]
  expect(crypt).toMatchObject({ tokens: [{ label: 'Lich' }], walls: [{ door: true }] })
  await ask(gmPage, 'map:door:set', { id: crypt?.walls[0]?.id, open: true })
  expect(crypt?.walls[0]?.open).toBe(true)
  expect(log()).toEqual([])

  await ask(gmPage, 'map:grid:set', { squares: 30 })
  await ask(gmPage, 'map:clear')
  expect(crypt).toMatchObject({ tokens: [{ label: 'Lich' }], grid: { squares: 30 } })
  expect(room).toMatchObject({ tokens: [], grid: { squares: 20 } })
  await ask(annPage, 'map:door:set')
  expect(views.length).toBeGreaterThan(4)
  expect(JSON.stringify(views)).not.toMatch(/Lich|Crypt/)
})

test('a new map goes out at once where the table was empty', async () => {
  await ask(gmPage, 'map:clear')
  expect(await ask(gmPage, 'map:scene:add', { label: 'Crypt' })).toMatchObject({ editing: null })
  const [first, crypt] = ensure(room)
  expect(room.sceneId).toBe(crypt?.id)
  await ask(gmPage, 'map:scene:show', { id: first?.id })
  const stairs = { toSceneId: crypt?.id, direction: 'down' }
  const { id } = await ask(gmPage, 'map:stair:add', stairs)
  await ask(gmPage, 'map:token:add', { label: 'Bat' })
  await ask(gmPage, 'map:token:send', { tokenId: room.tokens[0]?.id, stairId: id })
  await ask(gmPage, 'map:stair:use', { id })
  expect(log()).toEqual([
    'The GM cleared the map.',
    'The GM put out The table.',
    'Bat goes down to Crypt.',
    'The party moves to Crypt.',
  ])
  expect(room.tokens.map(({ label }) => label)).toEqual(['Bat'])
})

test('who fights on the table has only a namesake on the map that is being prepared', async () => {
  joinFight(room, 'Goblin')
  joinFight(room, 'Bat')
  const { editing } = await ask(gmPage, 'map:scene:add', { label: 'Crypt' })
  for (const label of ['Goblin', 'Bat']) {
    await ask(gmPage, 'map:token:add', { label, combatantId: `fighter-${label}` })
  }
  const crypt = ensure(room).find(({ id }) => id === editing)
  expect(crypt?.tokens.map(({ combatantId }) => combatantId)).toEqual([null, 'fighter-Bat'])
})

test('fog is on unless it is turned off, and the table is told', async () => {
  expect(await ask(gmPage, 'map:fog:set', { on: false })).toEqual({ ok: true, fogOn: false })
  expect(await ask(gmPage, 'map:fog:set')).toEqual({ ok: true, fogOn: true })
  expect(log()).toEqual([
    'The GM turned the fog of war off: everyone sees the whole map.',
    'The GM turned the fog of war on.',
  ])
})
