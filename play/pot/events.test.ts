import { Server } from 'socket.io'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TableIo } from '../core.ts'
import { servePages } from '../encounter/fixtures/pages.ts'
import { sit } from '../map/fixtures/table.ts'
import { emptyRoom, type Room } from '../tables/room.ts'
import { registerPartyEvents } from './events.ts'
import { makeParty } from './index.ts'

const io: TableIo = new Server()
const room: Room = emptyRoom('table')
let served: Awaited<ReturnType<typeof servePages>>

beforeAll(async () => {
  const party = makeParty({
    io,
    packFor: () => null,
    resolveCharacter: () => {
      throw new Error('nobody here has a character')
    },
    publicSheet: (sheet) => sheet,
    saveTable() {},
    tellOwner() {},
    notifyParty() {},
    pushPlayers() {},
    gathered: (push) => push,
    pushRoom() {},
    hurtOf: () => null,
    get party() {
      return party
    },
    get encounters(): never {
      throw new Error('nobody fights here')
    },
    broadcast: (_room, line) => ({ ...line, id: 'line', at: 0 }),
  })
  served = await servePages(io, (connection, as) => {
    registerPartyEvents(connection, { party })
    if (as === 'stranger') return
    const { id } = connection
    Object.assign(connection, { room, seat: sit(room, id, { isGM: as === 'gm', socketId: id }) })
  })
})

afterAll(() => served.close())

/** What a page of that kind is answered when it sends each event with an empty payload. */
function answers(as: 'stranger' | 'player' | 'gm', events: string[]): Promise<unknown[]> {
  const page = served.open(as)
  return Promise.all(events.map((event) => page.ask(event)))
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
