import { createServer } from 'node:http'
import { Server } from 'socket.io'
import { connect, type Socket } from 'socket.io-client'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { Connection } from '../connection/connection.ts'
import type { TableIo } from '../core.ts'
import { emptyRoom, type Room, type Seat } from '../tables/room.ts'
import { registerPartyEvents } from './events.ts'
import { makeParty } from './index.ts'

const http = createServer()
const io: TableIo = new Server(http)
const room: Room = emptyRoom('table')
const pages: Socket[] = []

beforeAll(async () => {
  const party = makeParty({
    io,
    packFor: () => null,
    resolveCharacter: () => {
      throw new Error('nobody here has a character')
    },
    publicSheet: (sheet) => sheet,
    saveTable() {},
    notifyParty() {},
    broadcast: (_room, line) => ({ ...line, id: 'line', at: 0 }),
  })
  io.on('connection', (socket) => {
    const connection = new Connection(socket)
    registerPartyEvents(connection, { party })
    const { as } = socket.handshake.auth
    if (as === 'stranger') return
    connection.room = room
    connection.seat = sit(as === 'gm', socket.id)
  })
  await new Promise<void>((done) => http.listen(0, '127.0.0.1', done))
})

afterAll(async () => {
  for (const page of pages) page.close()
  await io.close()
})

function sit(isGM: boolean, socketId: string): Seat {
  const seat: Seat = {
    id: socketId,
    token: socketId,
    name: isGM ? 'Gia' : 'Ann',
    color: '#123456',
    isGM,
    coGM: false,
    joinedAt: 0,
    characters: {},
    accountId: null,
    portrait: null,
    socketId,
    tier: 'free',
  }
  room.seats.set(seat.token, seat)
  return seat
}

/** What a page of that kind is answered when it sends each event with an empty payload. */
async function answers(as: 'stranger' | 'player' | 'gm', events: string[]): Promise<unknown[]> {
  const address = http.address()
  if (address === null || typeof address === 'string') throw new Error('not listening')
  const page = connect(`http://127.0.0.1:${address.port}`, {
    auth: { as },
    transports: ['websocket'],
    forceNew: true,
  })
  pages.push(page)
  return Promise.all(events.map((event) => page.timeout(5000).emitWithAck(event, {})))
}

const EVENTS = {
  'party:add': { player: 'Nothing to add.', gm: 'Nothing to add.' },
  'party:take': {
    player: 'Somebody else already took that.',
    gm: 'Somebody else already took that.',
  },
  'shop:buy': { player: 'The shop is closed.', gm: 'The shop is closed.' },
  'party:drop': {
    player: 'Only the GM can throw something away.',
    gm: 'It is not there any more.',
  },
  'party:divide': {
    player: 'Only the GM can split the pot.',
    gm: 'This game system has no money.',
  },
  'party:give': { player: 'Only the GM can hand things out.', gm: 'Nobody is sitting there.' },
  'xp:award': {
    player: 'Only the GM hands out experience.',
    gm: 'This game system doesn’t track experience.',
  },
  'xp:encounter': { player: 'Only the GM hands out experience.', gm: null },
  'shop:set': { player: 'Only the GM keeps the shop.', gm: null },
}
const names = Object.keys(EVENTS)

test('players share the pot and the shop, and the rest is the GM’s', async () => {
  const refusals = (who: 'player' | 'gm') =>
    Object.values(EVENTS).map(({ [who]: error }) => (error ? { error } : { ok: true }))
  expect(await answers('player', names)).toEqual(refusals('player'))
  expect(await answers('gm', names)).toMatchObject(refusals('gm'))
})

test('who sits nowhere or sends too much is slowed down', async () => {
  const slow = { error: 'Slow down a moment.' }
  expect(await answers('stranger', names.slice(0, 4))).toEqual([
    slow,
    slow,
    slow,
    { error: 'Only the GM can throw something away.' },
  ])
  const flood = await answers(
    'player',
    Array.from({ length: 25 }, () => 'party:add'),
  )
  expect(flood[19]).toEqual({ error: 'Nothing to add.' })
  expect(flood.at(-1)).toEqual(slow)
})
