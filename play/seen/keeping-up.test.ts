// Whatever people do at a table, and in whatever order: what each page put together from all that it was sent is
// what it would be told if it joined now.
import { env } from 'node:process'
import { isDeepStrictEqual } from 'node:util'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { anything, oneOf } from '../../tests/anything.ts'
import { act, keepUp, openPage, type Page } from '../../tests/known-page.ts'
import { openTables, type Tables } from '../../tests/open-tables.ts'
import { playedTable } from '../../tests/payloads.ts'
import type { Player } from '../../tests/player.ts'
import { diceFallBy } from '../dice/fixtures/loaded-dice.ts'
import { type Chance, chanceFrom } from '../map/fixtures/random-map.ts'
import { welcome } from '../seating/join.ts'
import type { Room } from '../tables/room.ts'

// People play slower than this.
vi.mock(import('../../ground/limits/rate-limiter.ts'), async (original) => ({
  ...(await original()),
  makeRateLimiter: () => () => true,
}))

const EVENTS = 300
/** An evening that failed is played again by its seed. */
const first = Number(env.SEED) || Math.floor(Math.random() * 1e9)
const evenings = Array.from({ length: Number(env.EVENINGS) || 10 }, (_, later) => first + later)

const PEOPLE = ['Ann', 'Bo', 'Cy', 'Di']

let tables: Tables
beforeAll(async () => {
  tables = await openTables()
})
afterAll(() => tables.close())

test.each(evenings)('everybody keeps up with the evening of SEED=%i', async (seed) => {
  const chance = chanceFrom(seed)
  diceFallBy(chance)
  const room: Room = { ...playedTable(`evening ${seed}`), fog: true }
  for (const seat of room.seats.values()) seat.socketId = null
  tables.rooms.set(room.id, room)
  const pages = new Map<string, Page>()
  const here = () => [...pages.values()].filter(({ player }) => isAt(room, player))
  for (let done = 0; done < EVENTS; done++) {
    const what = await somethingHappens(room, pages, here(), chance)
    // What one of them asks for may be news for the others.
    for (const _ of [1, 2]) for (const page of here()) await keepUp(page)
    for (const page of here()) compare(room, page, what)
  }
  for (const { player } of pages.values()) player.close()
})

/** Not for whoever was shown out, even before their page has heard of it. */
function isAt(room: Room, { socket, token }: Player): boolean {
  return socket.connected && room.seats.get(token)?.socketId === socket.id
}

/** Answers what it was. */
async function somethingHappens(
  room: Room,
  pages: Map<string, Page>,
  here: Page[],
  chance: Chance,
): Promise<string> {
  const name = oneOf(chance, PEOPLE) ?? ''
  const page = here.find(({ player }) => player.reply.you.name === name)
  if (!page && chance() < 0.5) {
    pages.set(name, await openPage(await sitDown(room, name)))
    return `${name} came`
  }
  if (page && chance() < 0.02) {
    page.player.close()
    await expect.poll(() => isAt(room, page.player)).toBe(false)
    return `${name} went`
  }
  const seats = here.flatMap(({ player }) => room.seats.get(player.token) ?? [])
  const next = anything(chance, room, tables.core.packFor(room.systemId), seats)
  const sender = here.find(({ player }) => player.token === next?.seat.token)
  if (!next || !sender) return 'nothing'
  await act(sender, next.event, next.payload)
  return `${next.seat.name} sent ${next.event} ${JSON.stringify(next.payload)}`
}

function sitDown(room: Room, name: string): Promise<Player> {
  const token = `token-of-${name}-at-the-table`
  const color = room.seats.get(token)?.color ?? '#4f8fe0'
  return tables.sitDown(name, { roomId: room.id, token, color, password: 'open' })
}

function compare(room: Room, { player, knows }: Page, what: string): void {
  const seat = room.seats.get(player.token)
  if (!seat) return
  const { core } = tables
  // Of a copy nothing is known that was worked out before.
  const { room: view, players, encounter, party } = welcome(core, { ...room }, seat)
  // Asked for somebody else, or the server would take it for sent.
  const { party: everybody } = core.partyFor(room, { ...seat }, Number.POSITIVE_INFINITY)
  const characters = everybody.filter(({ seatId }) => seat.isGM || seatId === seat.id)
  const now = {
    room: view,
    players,
    encounter,
    'party:loot': party,
    ...Object.fromEntries(characters.map(({ seatId, character }) => [seatId, character])),
  }
  for (const [name, value] of Object.entries(now)) {
    const asSent: unknown = JSON.parse(JSON.stringify(value))
    // A good deal quicker than to have the difference told.
    if (isDeepStrictEqual(knows.get(name), asSent)) continue
    expect(knows.get(name), `${name}, as ${seat.name} knows it, after ${what}`).toEqual(asSent)
  }
}
