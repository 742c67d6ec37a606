// What a flood does to everybody else, and to the memory: of requests, connections and tiny messages, of uploads and
// downloads that stand still, and of things that fill a table. A bystander plays at a table of their own meanwhile.
import { randomBytes } from 'node:crypto'
import { connect, type Socket } from 'node:net'
import { setTimeout as pause } from 'node:timers/promises'
import type { Socket as Page } from 'socket.io-client'
import { exportTable } from '../play/store/backup.ts'
import { report, reportMemory } from '../tools/measure.ts'
import { openFullServer } from './full-server.ts'

const MEGABYTE = 1024 * 1024
const WATCHED_MS = 20_000

const { server, full, arrive, restore, largestBackup, waitDuring, memory, close } =
  await openFullServer()

const [host, ...others] = [...full.seats.values()]
if (!host) throw new Error('Nobody sits at the full table.')
const sitDown = async ({ name, token }: { name: string; token: string }): Promise<Page> => {
  const page = arrive()
  await page.emitWithAck('join', { name, roomId: full.id, token })
  return page
}
const gm = await sitDown(host)

// Somebody who writes by hand what goes over the line, and comes through the tunnel.
const FROM = 'Host: x\r\nCF-Connecting-IP: 203.0.113.9\r\n'
const OPEN = `GET /socket.io/?EIO=4&transport=websocket HTTP/1.1\r\n${FROM}Sec-WebSocket-Version: 13\r\nSec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n`

/** A message, as a page sends it. */
function frame(text: string): Buffer {
  const bytes = Buffer.from(text)
  const length =
    bytes.length < 126 ? [0x80 | bytes.length] : [0xfe, bytes.length >> 8, bytes.length & 255]
  return Buffer.concat([Buffer.from([0x81, ...length, 0, 0, 0, 0]), bytes])
}

async function dial(first: string | Buffer, reads = true): Promise<Socket> {
  const line = connect(server.port, '127.0.0.1').on('error', () => {})
  if (reads) line.resume()
  else line.pause()
  await new Promise<void>((connected) => line.once('connect', connected))
  line.write(first)
  return line
}

const crowd = (count: number, first: string | Buffer, reads = true): Promise<Socket[]> =>
  Promise.all(Array.from({ length: count }, () => dial(first, reads)))

function leave(lines: Socket[]): void {
  for (const line of lines) line.destroy()
}

async function ask(path: string, times: number): Promise<void> {
  const line = await dial(`GET ${path} HTTP/1.1\r\n${FROM}\r\n`.repeat(times))
  await pause(1500)
  line.destroy()
}

async function sayTinyThings(text: string): Promise<void> {
  const lines = await crowd(8, OPEN)
  await pause(100)
  const said = frame(text)
  const all = Buffer.concat(Array(Math.floor(MEGABYTE / said.length)).fill(said))
  for (const line of lines) line.write(Buffer.concat([frame('40'), all]))
  await pause(2000)
  leave(lines)
}

async function comeAtOnce(): Promise<void> {
  const lines = await crowd(1500, Buffer.concat([Buffer.from(OPEN), frame('40')]))
  await pause(1000)
  leave(lines)
}

const FLOODS: [what: string, deed: () => Promise<void>][] = [
  ['800 requests at once', () => ask('/api/status', 800)],
  ['800 requests for the largest game system', () => ask(`/api/systems/${full.systemId}`, 800)],
  ['8 MB of messages without a word', () => sayTinyThings('')],
  ['8 MB of messages that mean nothing', () => sayTinyThings('42["x"]')],
  ['1,500 connections at one moment', comeAtOnce],
]
for (const [what, deed] of FLOODS) report(`the longest wait in ${what}`, await waitDuring(deed), 50)

/** What the server takes more while something lasts. */
async function memoryWhile(
  what: string,
  limit: number,
  deed: () => Promise<Socket[]>,
): Promise<void> {
  const before = await memory()
  const lines = await deed()
  reportMemory(`what ${what} hold`, (await memory()) - before, limit)
  leave(lines)
  await pause(1000)
}

const picture = Buffer.concat([
  Buffer.from('89504e470d0a1a0a0000000d49484452000003e8000003e80802000000', 'hex'),
  randomBytes(11.5 * MEGABYTE),
])
const map = `/api/tables/${full.id}/map`
const headers = { 'X-Seat-Token': host.token }
const uploaded = await fetch(server.url + map, { method: 'POST', headers, body: picture })
const [address = ''] = /\/api\/tables\/[^"]+\/image\/[^"]+/.exec(await uploaded.text()) ?? []
if (!address) throw new Error(`The map didn’t arrive: ${uploaded.status}`)
report(
  'the longest wait while a map is asked for 20 times',
  await waitDuring(() => ask(address, 20)),
  50,
)

await memoryWhile('120 connections that ask for a map and don’t read it', 100, async () => {
  const lines = await crowd(120, `GET ${address} HTTP/1.1\r\n${FROM}\r\n`, false)
  await pause(3000)
  return lines
})

await memoryWhile('60 uploads that stop before their end', 400, async () => {
  const head = `POST ${map} HTTP/1.1\r\nHost: x\r\nX-Seat-Token: ${host.token}\r\nContent-Length: ${12 * MEGABYTE}\r\n\r\n`
  const lines = await crowd(60, head)
  for (const line of lines) line.write(randomBytes(12 * MEGABYTE - 1))
  await pause(4000)
  return lines
})

await memoryWhile('700 messages that stop before their end', 400, async () => {
  const lines = await crowd(700, OPEN)
  // Says that it is nearly as long as a message may be.
  const head = Buffer.from([0x81, 0xff, 0, 0, 0, 0, 0, 0x0f, 0, 0, 0, 0, 0, 0])
  for (const line of lines) line.write(Buffer.concat([head, Buffer.alloc(0x0f_00_00 - 1)]))
  await pause(4000)
  return lines
})

await memoryWhile('20 seats that take nothing in', 100, async () => {
  const lines = await crowd(20, OPEN, false)
  await pause(200)
  for (const [place, line] of lines.entries()) {
    const { name, token } = others[place + 10] ?? host
    line.write(frame('40'))
    line.write(frame(`42${JSON.stringify(['join', { name, token, roomId: full.id }])}`))
  }
  const until = Date.now() + WATCHED_MS
  for (let step = 0; Date.now() < until; step++) {
    gm.emit('map:token:move', { id: full.tokens[50]?.id, x: (step % 100) / 100, y: 0.5 })
    // They say that they are there all the same.
    if (step % 500 === 0) for (const line of lines) line.write(frame('3'))
    await pause(10)
  }
  return lines
})

const { table, ...file } = JSON.parse(JSON.stringify(exportTable({ ...full, scenes: [] })))
const [ann] = table.seats
const fill = (thing: object) =>
  Array(Math.floor((7 * MEGABYTE) / JSON.stringify(thing).length)).fill(thing)
const goblin = {
  id: 'a',
  kind: 'monster',
  name: 'A',
  initiative: null,
  hp: 1,
  maxHp: 1,
  creatureKey: 'a',
}
const BY_HAND: [what: string, table: object][] = [
  ['empty maps', { scenes: fill({}) }],
  [
    'creatures',
    { encounter: { combatants: fill({ ...goblin, creature: { key: 'a', name: 'a' } }) } },
  ],
  ['names', { labels: Object.fromEntries(fill(['a']).map((_, key) => [key, 'a'])) }],
  ['rows', { seats: [{ ...ann, characters: { own: { lists: { a: fill({ name: '' }) } } } }] }],
]
for (const [what, held] of BY_HAND) {
  const backup = JSON.stringify({ ...file, table: { ...table, ...held } })
  const wait = await waitDuring(async () => {
    const page = await restore(backup)
    page.emit('chat', { text: 'Hello?' })
    await page.emitWithAck('gm:encounter:next', {})
    page.disconnect()
  })
  report(`the longest wait for a backup full of ${what}`, wait, 300)
}

/** As many as the table lets its GM add, each of them as long as it may be. */
async function fillFight(): Promise<void> {
  const text = 'x'.repeat(1000)
  const creature = {
    name: 'Long',
    traits: Array(12).fill({ text }),
    actions: Array(12).fill({ text }),
  }
  const roomId = `fight ${performance.now()}`
  for (let burst = 0; burst < 4; burst++) {
    const page = arrive()
    await page.emitWithAck('join', { name: 'Ann', roomId, token: host?.token })
    if (burst === 0) await page.emitWithAck('gm:monster:custom', { creature })
    for (let added = 0; added < 17; added++) {
      await page.emitWithAck('gm:encounter:add', { key: 'customLong', count: 20 })
    }
    page.disconnect()
  }
}
report('the longest wait while a GM fills a fight', await waitDuring(fillFight), 300)

const largest = largestBackup()
const tables: Page[] = []
while (tables.length < 20) tables.push(await restore(largest))
await pause(2000)
const speakEverywhere = async () => {
  for (const page of tables) page.emit('chat', { text: 'Good evening.' })
  await pause(3000)
}
report(
  'the longest wait for a word at each of 20 full tables',
  await waitDuring(speakEverywhere),
  300,
)

await close()
