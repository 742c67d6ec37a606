// What many people, or one who sends much, can do at the door of everybody's server.
import { io, type Socket } from 'socket.io-client'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { JoinAnswer } from '../../protocol/index.ts'
import { openTables, type Tables } from '../../tests/open-tables.ts'

let tables: Tables
const open: Socket[] = []
beforeAll(async () => {
  tables = await openTables()
  // As on a host's own computer: without accounts, and so without their limits.
  Object.assign(tables.core.accounts, { enabled: false })
  tables.signIn(null)
})
afterAll(async () => {
  for (const socket of open) socket.disconnect()
  await tables.close()
})

const tokenOf = (name: string) => `token-of-the-person-${name}`

/** Joins from an address, or from this computer without one; answers how it went. */
async function arrive(wanted: Record<string, unknown>, address?: string): Promise<string> {
  const headers = address === undefined ? {} : { 'cf-connecting-ip': address }
  const socket = io(tables.url, {
    transports: ['websocket'],
    forceNew: true,
    reconnection: false,
    extraHeaders: headers,
  })
  open.push(socket)
  const payload = { token: tokenOf(String(wanted.name)), ...wanted }
  const answer: JoinAnswer = await socket.timeout(20_000).emitWithAck('join', payload)
  return 'error' in answer ? answer.error.code : 'in'
}

function count(answers: string[]): Record<string, number> {
  const counts: Record<string, number> = {}
  for (const answer of answers) counts[answer] = (counts[answer] ?? 0) + 1
  return counts
}

const crowd = (size: number, each: (place: number) => Promise<string>) =>
  Promise.all(Array.from({ length: size }, (_, place) => each(place))).then(count)

test('of many wrong passwords at once, only five are looked at', async () => {
  expect(await arrive({ roomId: 'vault', name: 'Ann', password: 'open' })).toBe('in')
  const guess = (place: number) =>
    arrive({ roomId: 'vault', name: `Guest ${place}`, password: `${place}` })
  expect(await crowd(12, guess)).toEqual({ password: 5, locked: 7 })
})

test('friends who open one table at the same moment sit at it together', async () => {
  const friend = (place: number) =>
    arrive({ roomId: 'attic', name: `Friend ${place}`, password: place === 3 ? 'shut' : 'open' })
  // Whoever came first said what the password is.
  const answers = await Promise.all([0, 1, 2, 3].map(friend))
  expect(count(answers)).toEqual({ in: 3, password: 1 })
  const seats = [...(tables.rooms.get('attic')?.seats.values() ?? [])]
  expect(seats.map(({ isGM }) => isGM).sort()).toEqual([false, false, true])
})

test('whoever is gone before the password was looked at leaves neither a seat nor a table', async () => {
  const gone = new Promise<void>((left) => {
    tables.core.io.once('connection', (page) => {
      // Asked after the server has begun with the event.
      page.onAny(() => page.disconnect(true))
      page.on('disconnect', () => left())
    })
  })
  arrive({ roomId: 'nowhere', name: 'Ann', password: 'open' }).catch(() => 'never answered')
  await gone
  expect(await arrive({ roomId: 'somewhere', name: 'Bo', password: 'open' })).toBe('in')
  expect(tables.rooms.has('nowhere')).toBe(false)
})

test('a full table comes back from one address at once, and a flood ends', async () => {
  const player = (place: number) => arrive({ roomId: 'hall', name: `P${place}` }, '203.0.113.7')
  for (const _time of ['came', 'came back', 'came again']) {
    expect(await crowd(64, player)).toEqual({ in: 64 })
  }
  const knock = (place: number) =>
    arrive({ roomId: 'yard', name: 'Ann', token: tokenOf(`${place}`) }, '203.0.113.7')
  expect((await crowd(150, knock)).busy).toBeGreaterThan(0)
  // Everybody else is let in, and this computer is never counted.
  expect(await arrive({ roomId: 'yard', name: 'Bo' }, '203.0.113.8')).toBe('in')
  expect(await crowd(250, () => arrive({ roomId: 'yard', name: 'Host' }))).toEqual({ in: 250 })
})

test('a stranger opens so many tables an hour and no more', async () => {
  const before = tables.rooms.size
  const opened = (place: number) => arrive({ roomId: `table ${place}`, name: 'Ann' }, '203.0.113.9')
  expect(await crowd(80, opened)).toEqual({ in: 64, busy: 16 })
  expect(tables.rooms.size).toBe(before + 64)
  // Those that are there can still be joined.
  expect(await arrive({ roomId: 'table 1', name: 'Ann' }, '203.0.113.9')).toBe('in')
})

test('whoever reports somebody again and again fills no desk by coming back', async () => {
  expect(await arrive({ roomId: 'porch', name: 'Ann' })).toBe('in')
  const [host] = tables.rooms.get('porch')?.seats.values() ?? []
  const reports = async (name: string, address: string) => {
    const answers = []
    for (let line = 0; line < 3; line++) {
      await arrive({ roomId: 'porch', name }, address)
      for (let times = 0; times < 10; times++) {
        answers.push(await open.at(-1)?.timeout(5000).emitWithAck('report', { seatId: host?.id }))
      }
    }
    return answers.filter(({ ok }) => ok).length
  }
  expect(await reports('Bo', '203.0.113.40')).toBe(20)
  expect(await reports('Cy', '203.0.113.41')).toBe(20)
})
