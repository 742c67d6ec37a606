import { existsSync } from 'node:fs'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { openTables, type Tables } from '../../tests/open-tables.ts'
import type { Player } from '../../tests/player.ts'
import type { Room } from '../tables/room.ts'

let tables: Tables
let count = 0
let room: Room
let host: Player
let helper: Player
let player: Player

beforeAll(async () => {
  tables = await openTables()
  tables.signIn({ tier: 'pro' })
})
afterAll(() => tables.close())

beforeEach(async () => {
  tables.rooms.clear()
  const roomId = `table ${++count}`
  host = await tables.sitDown('Ann', { roomId, gameName: 'The Keep' })
  helper = await tables.sitDown('Cy', { roomId })
  player = await tables.sitDown('Bo', { roomId })
  room = tables.rooms.get(roomId) ?? room
  expect(await host.ask('gm:cogm', { seatId: idOf(helper), on: true })).toEqual({ ok: true })
})

const idOf = (somebody: Player) => somebody.reply.you.id
const moderate = (by: Player, action: string, whom: Player, more = {}) =>
  by.ask('gm:moderate', { action, seatId: idOf(whom), ...more })
const reason = (somebody: Player) => somebody.last('kicked')

test('a GM’s helper keeps order among players, and only the host among GMs', async () => {
  expect(await moderate(player, 'ban', helper)).toEqual({ error: 'Only the GM can do that.' })
  expect(await moderate(helper, 'ban', host)).toEqual({
    error: 'Only the table’s host can do that to a GM.',
  })
  expect(await moderate(helper, 'kick', helper)).toEqual({ error: 'That one is you.' })
  expect(await moderate(helper, 'dance', player)).toEqual({ error: 'No such action.' })
  expect(await helper.ask('gm:cogm', { seatId: idOf(player), on: true })).toEqual({
    error: 'Only the table’s host appoints co-GMs.',
  })
  expect(await host.ask('gm:cogm', { seatId: idOf(player), on: true })).toEqual({
    error: 'Pro allows 2 GMs at a table, and this one has 2.',
  })
  helper.say('gm:kick', { seatId: idOf(host) })
  expect(await moderate(helper, 'mute', player)).toMatchObject({
    ok: true,
    muted: [{ name: 'Bo' }],
  })
  expect(host.socket.connected).toBe(true)
  expect(room.seats.size).toBe(3)
})

test('whoever becomes a GM, or stops being one, sees what that seat may see', async () => {
  await host.ask('shop:set', { open: false, name: 'The Lantern' })
  const sign = () => helper.last('party:loot')?.shop.name
  await helper.until(() => sign() === 'The Lantern')
  await host.ask('gm:cogm', { seatId: idOf(helper), on: false })
  await helper.until(() => sign() === '')
  await host.ask('gm:cogm', { seatId: idOf(helper), on: true })
  await helper.until(() => sign() === 'The Lantern')
})

test.each([
  ['gm:kick', {}, 'The GM removed you from this table.', 'removed'],
  ['gm:moderate', { action: 'ban' }, 'The GM banned you from this table.', 'removed'],
  ['gm:moderate', { action: 'kick' }, 'The GM asked you to step away. You can rejoin.', undefined],
])(
  'somebody put out with %s %j reads why, and may come back or not',
  async (event, more, why, code) => {
    host.say(event, { seatId: idOf(player), ...more })
    await player.until(() => !player.socket.connected)
    expect(reason(player)).toEqual({ reason: why })
    const back = { roomId: room.id, name: 'Bo', token: player.token }
    expect((await tables.refusal(back))?.code).toBe(code)
  },
)

test('a time-out keeps somebody away until it ends or is lifted', async () => {
  const timedOut = await moderate(helper, 'timeout', player, { minutes: -1, reason: 'Shouting' })
  expect(timedOut).toMatchObject({
    banned: [{ name: 'Bo', by: 'Cy', reason: 'Shouting', ends: 'in 15 minutes' }],
  })
  await player.until(() => !player.socket.connected)
  expect(reason(player)).toEqual({
    reason: 'The GM has timed you out. You can rejoin in 15 minutes.',
  })
  const back = { roomId: room.id, name: 'Bo', token: player.token }
  expect(await tables.refusal(back)).toMatchObject({ code: 'removed' })
  const lift = { action: 'unban', token: player.token }
  expect(await host.ask('gm:moderate', lift)).toMatchObject({ ok: true, banned: [] })
  expect(await host.ask('gm:moderate', lift)).toEqual({
    error: 'That one has already been lifted.',
  })
  expect(await tables.refusal(back)).toBeNull()
  expect(room.log.map((entry) => ('text' in entry ? entry.text : ''))).toEqual(
    expect.arrayContaining([
      'Bo was timed out by the GM (back in 15 minutes).',
      'The GM lifted the ban on Bo.',
    ]),
  )
})

test('a report names both people, and never a seat’s token', async () => {
  const { id } = await player.ask('report', { seatId: idOf(host), reason: 'Rude', detail: 'Twice' })
  const filed = tables.tickets.get(String(id))
  expect(filed).toMatchObject({
    id,
    subject: 'Rude',
    from: { username: 'Bo' },
    about: { name: 'Ann', isGM: true },
    game: { id: room.id, name: 'The Keep' },
  })
  expect(JSON.stringify(filed)).not.toContain(host.token)
  expect(JSON.stringify(room.log)).not.toMatch(/report|rude/i)
})

test('a deleted table is gone for everybody, and stays gone', async () => {
  const { fileFor } = await import('../../ground/files/file-names.ts')
  const { TABLES_DIR } = await import('../../ground/files/folders.ts')
  const file = fileFor(TABLES_DIR, room.id)
  tables.core.flushAll()
  expect(existsSync(file)).toBe(true)
  expect(await host.ask('gm:table:delete', { confirm: 'the keep' })).toEqual({
    error: 'Type the game’s name, The Keep, to delete it.',
  })
  expect(await helper.ask('gm:table:delete', { confirm: 'The Keep' })).toEqual({
    error: 'Only the table’s host can delete it.',
  })
  expect(await host.ask('gm:table:delete', { confirm: ' The Keep ' })).toEqual({ ok: true })
  await player.until(() => !player.socket.connected)
  expect(reason(player)).toEqual({ reason: 'The host deleted this game.' })
  expect(await host.ask('gm:party')).toEqual({ error: 'Only the GM can see the whole party.' })
  tables.core.flushAll()
  expect(existsSync(file)).toBe(false)
  expect(tables.core.findRoom(room.id)).toBeNull()
})
