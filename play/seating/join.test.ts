import { randomBytes } from 'node:crypto'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { TERMS } from '../../ground/language/terms.ts'
import { openTables, type Tables } from '../../tests/open-tables.ts'
import { sit } from '../map/fixtures/table.ts'
import { ban } from '../moderation/lists.ts'
import { hashPassword } from '../tables/password.ts'
import { isByCode } from './handshake.ts'

vi.mock(import('./handshake.ts'), { spy: true })

const SLUR = TERMS[0]?.term ?? ''
const token = 'token-of-a-newcomer'

let tables: Tables
beforeAll(async () => {
  tables = await openTables()
})
afterEach(() => void vi.useRealTimers())
afterAll(() => tables.close())

test('a newcomer reads of the first thing in the way, and a returning player of none but a ban', async () => {
  const { refusal, rooms } = tables
  tables.signIn({})
  const host = await tables.sitDown('Ann', { roomId: 'hall' })
  const room = rooms.get('hall')
  if (!room) throw new Error('the table was not opened')
  // Everything is in the way at once: the membership allows four players.
  for (const name of ['Bo', 'Cy', 'Di', 'Ed']) sit(room, name)
  room.maxPlayers = 3
  room.password = await hashPassword('open', randomBytes(16), 'Ann')
  ban(room, { token, name: 'Fay', by: 'Ann' })
  const wanted = { roomId: 'hall', name: ' ann ', token, password: 'open' }

  expect(await refusal({ ...wanted, name: SLUR })).toMatchObject({ code: 'name' })
  expect(await refusal(wanted)).toMatchObject({ code: 'removed' })
  room.banned.clear()
  expect(await refusal({ ...wanted, password: '' })).toMatchObject({
    code: 'password',
    message: 'This table has a password. Ask the GM for it.',
  })
  expect(await refusal(wanted)).toMatchObject({
    code: 'full',
    message: expect.stringMatching(/^This table is full: Free Member/),
  })
  room.seats.delete('token-of-Ed')
  expect(await refusal(wanted)).toEqual({
    code: 'full',
    message: 'This table seats 3. Ask the GM to make room.',
  })
  room.maxPlayers = null
  expect(await refusal(wanted)).toMatchObject({ code: 'name-taken' })
  expect(await refusal({ ...wanted, name: 'Fay' })).toBeNull()

  room.maxPlayers = 1
  expect(await refusal({ ...wanted, name: 'Fay the Bold', password: '' })).toBeNull()
  expect(room.seats.get(token)?.name).toBe('Fay the Bold')
  host.close()
})

test('five wrong passwords within a minute close a table to newcomers for a minute, by any clock', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'performance'] })
  const guess = async (password: string) =>
    (await tables.refusal({ roomId: 'cellar', name: 'Gil', token, password }))?.code
  const host = await tables.sitDown('Ann', { roomId: 'cellar', password: 'open' })
  for (const wait of [0, 20_000, 20_000, 20_000, 0]) {
    vi.advanceTimersByTime(wait)
    expect(await guess('wrong')).toBe('password')
  }
  // The first guess is a minute old by now.
  expect(await guess('')).toBe('password')
  expect(await guess('wrong')).toBe('password')
  expect(await guess('open')).toBe('locked')
  vi.setSystemTime(Date.now() - 3_600_000)
  vi.advanceTimersByTime(60_000)
  expect(await guess('open')).toBeUndefined()
  host.close()
})

test('whoever may not host reads why, and no table is made', async () => {
  const { refusal, signIn, rooms } = tables
  rooms.clear()
  const wanted = { roomId: 'new', name: 'Ann', token, gameName: SLUR, systemId: 'no-such-game' }
  signIn(null)
  expect(await refusal(wanted)).toMatchObject({ code: 'sign-in' })
  signIn({ id: 'keen', emailVerified: false })
  expect(await refusal(wanted)).toMatchObject({ code: 'confirm-email' })
  signIn({ id: 'keen' })
  for (const id of ['one', 'two', 'three']) {
    const room = tables.core.createRoom(id, {})
    sit(room, 'Ann', { isGM: true, accountId: 'keen' })
  }
  expect(await refusal(wanted)).toMatchObject({ code: 'tier' })
  rooms.delete('three')
  expect(await refusal(wanted)).toMatchObject({ code: 'name' })
  expect(await refusal({ ...wanted, gameName: '' })).toMatchObject({ code: 'system' })
  expect(rooms.has('new')).toBe(false)
  expect(await refusal({ ...wanted, gameName: '', systemId: '', maxPlayers: 99 })).toBeNull()
  expect(rooms.get('new')).toMatchObject({
    name: "host's Game",
    systemId: 'fantasy-d20',
    maxPlayers: 64,
    listed: true,
  })
})

test('a game counts as its host’s until an account that may host one more sits down in their place', async () => {
  const seats = { Gus: 'token-of-the-host', Ida: 'token-of-a-player' }
  const owners = []
  for (const account of [{ id: 'gus' }, null, { id: 'new', emailVerified: false }, { id: 'ida' }]) {
    tables.signIn(account)
    for (const [name, token] of Object.entries(seats)) {
      await tables.sitDown(name, { roomId: 'loft', token })
    }
    const held = tables.rooms.get('loft')?.seats
    owners.push(Object.values(seats).map((token) => held?.get(token)?.accountId))
  }
  expect(owners).toEqual([
    ['gus', 'gus'],
    ['gus', null],
    ['gus', 'new'],
    ['ida', 'ida'],
  ])
})

test('whoever hosts with an account leads their game again from another browser, and nobody else does', async () => {
  const { refusal, signIn } = tables
  signIn({ id: 'gwen' })
  const host = await tables.sitDown('Gwen', { roomId: 'garret', password: 'open' })
  const elsewhere = { roomId: 'garret', name: 'gwen', token, password: 'open' }
  expect(await refusal(elsewhere)).toMatchObject({ code: 'name-taken' })
  // As the page advises.
  await tables.sitDown('Gwen too', { roomId: 'garret', token, password: 'open' })
  const seat = tables.rooms.get('garret')?.seats.get(host.token)
  host.close()
  await vi.waitUntil(() => seat?.socketId === null)
  for (const account of [null, { id: 'hal' }]) {
    signIn(account)
    expect(await refusal(elsewhere)).toMatchObject({ code: 'name-taken' })
  }
  signIn({ id: 'gwen' })
  // There, and back in the first one.
  for (const browser of [token, host.token]) {
    const again = await tables.sitDown('Gwen', { roomId: 'garret', token: browser })
    expect(again.reply.you).toMatchObject({ id: host.reply.you.id, isGM: true })
    again.close()
    await vi.waitUntil(() => seat?.socketId === null)
  }
})

test('a name is what others see of it, and nobody else’s', async () => {
  tables.signIn({ tier: 'ultimate' })
  const host = await tables.sitDown('Ann\u202e the\n\u2028 Bold', { roomId: 'porch' })
  expect(host.reply.you.name).toBe('Ann the Bold')
  const nobody = await tables.sitDown('\u200b\u2060', { roomId: 'porch' })
  expect(nobody.reply.you.name).toBe('Anonymous')
  const wanted = { roomId: 'porch', name: '\u0410nn the B\u200bold', token }
  expect(await tables.refusal(wanted)).toMatchObject({ code: 'name-taken' })
  for (const player of [host, nobody]) player.close()
})

test('an open table takes five hundred', async () => {
  // Of somebody without an account, whom no membership limits.
  const room = tables.core.createRoom('plain', {})
  sit(room, 'Ann', { isGM: true })
  while (room.seats.size < 499) sit(room, `Guest ${room.seats.size}`)
  const wanted = { roomId: 'plain', name: 'Gil', token }
  expect(await tables.refusal(wanted)).toBeNull()
  expect(await tables.refusal({ ...wanted, name: 'Hal', token: `${token}-2` })).toEqual({
    code: 'full',
    message: 'This table seats 500. Ask the GM to make room.',
  })
})

test('a long history reaches everybody, and by a code as much of it as a relay carries', async () => {
  tables.signIn({ tier: 'ultimate' })
  const host = await tables.sitDown('Ann', { roomId: 'library' })
  const room = tables.rooms.get('library')
  const page = {
    from: 'Ann',
    fromId: '',
    color: '',
    type: 'chat',
    text: 'x'.repeat(10_000),
  } as const
  if (room) room.log = Array.from({ length: 60 }, (_, at) => ({ ...page, id: `${at}`, at }))
  const historyOf = async (name: string) =>
    (await tables.sitDown(name, { roomId: 'library' })).reply.history
  vi.mocked(isByCode).mockReturnValueOnce(true)
  const history = await historyOf('Bo')
  expect(history.length).toBeGreaterThan(20)
  expect(history.length).toBeLessThan(27)
  expect(history.at(-1)).toMatchObject({ id: '59' })
  expect(await historyOf('Cy')).toHaveLength(50)
  host.close()
})

test('whoever joins before a restart is told of it', async () => {
  tables.signIn({ tier: 'ultimate' })
  const early = await tables.sitDown('Ann', { roomId: 'hall of clocks' })
  await early.until(() => early.heard.some(({ event }) => event === 'restart'))
  expect(early.last('restart')).toBeNull()
  tables.core.restart.schedule({ minutes: 10, reason: 'an update' })
  const late = await tables.sitDown('Bo', { roomId: 'hall of clocks' })
  await late.until(() => late.heard.some(({ event }) => event === 'restart'))
  expect(late.last('restart')).toMatchObject({ minutes: 10, reason: 'an update' })
  expect(late.lines()).toContainEqual(
    expect.objectContaining({ text: expect.stringContaining('restarts in about 10 minutes') }),
  )
  tables.core.restart.cancel()
  for (const player of [early, late]) player.close()
})

test('a second window takes the seat over, and the first one’s end is not missed', async () => {
  tables.signIn({ tier: 'ultimate' })
  const first = await tables.sitDown('Ann', { roomId: 'attic' })
  const friend = await tables.sitDown('Bo', { roomId: 'attic' })
  const second = await tables.sitDown('Ann', { roomId: 'attic', token: first.token })
  await first.until(() => first.heard.some(({ event }) => event === 'replaced'))
  await first.until(() => !first.socket.connected)
  expect(await second.ask('gm:party')).toMatchObject({ party: [{ online: true }, {}] })
  expect(friend.last('players')).toMatchObject([{ presence: 'online' }, {}])
  expect(second.reply.you).toMatchObject({ id: first.reply.you.id, isGM: true })

  // Going to another table is leaving this one.
  await friend.ask('join', { roomId: 'elsewhere', name: 'Bo', token: friend.token })
  await second.until(() => JSON.stringify(second.last('players')).includes('away'))
  expect(tables.rooms.get('attic')?.seats.get(friend.token)?.id).toBe(friend.reply.you.id)
  for (const player of [second, friend]) player.close()
})
