// The host's side of the relay between a service and a game that are both made up here.
import { createServer, type Server as HttpServer } from 'node:http'
import { Server } from 'socket.io'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type WebSocket, WebSocketServer } from 'ws'
import { MAX_ASSET_BYTES } from '../../protocol/relay/asset-frames.ts'
import type { RelayState } from '../bridge-contract.ts'
import { type RelayHost, startRelayHost } from './host.ts'

const PICTURE = '/api/tables/keep/image/map.png'
const FILES = new Map([
  [PICTURE, 300_000],
  ['/api/tables/keep/music/long.ogg', MAX_ASSET_BYTES + 1],
])

let service: HttpServer
let game: HttpServer
let tables: Server
let lines: WebSocket[]
let heard: Record<string, unknown>[]
let fetched: (string | undefined)[]
let states: RelayState[]
let host: RelayHost | null

beforeEach(async () => {
  ;[lines, heard, fetched, states, host] = [[], [], [], [], null]
  service = createServer()
  new WebSocketServer({ server: service, path: '/relay' }).on('connection', (line) => {
    lines.push(line)
    line.on('message', (text) => heard.push(JSON.parse(String(text))))
  })
  game = createServer((request, response) => {
    fetched.push(request.url)
    const bytes = FILES.get(request.url ?? '')
    response.writeHead(bytes ? 200 : 404, { 'Content-Type': 'image/png' })
    response.end(Buffer.alloc(bytes ?? 0, 'picture'))
  })
  tables = new Server(game)
  await Promise.all([service, game].map(listen))
})

afterEach(async () => {
  vi.useRealTimers()
  host?.stop()
  for (const line of lines) line.terminate()
  service.close()
  await tables.close()
})

const listen = (server: HttpServer) =>
  new Promise<void>((done) => server.listen(0, '127.0.0.1', done))

function urlOf(server: HttpServer): string {
  const address = server.address()
  return `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}`
}

function share(options: { relaySecret?: string } = {}): void {
  const onState = (state: RelayState) => states.push(state)
  host = startRelayHost({ service: urlOf(service), local: urlOf(game), onState, ...options })
}

const say = (frame: object) => lines.at(-1)?.send(JSON.stringify(frame))
const hello = (code: string) => say({ t: 'hello', code, max: 4 })

/** Polls without a timer, since a test may hold those. */
async function until(found: () => unknown): Promise<void> {
  const giveUp = performance.now() + 15_000
  while (!found()) {
    if (performance.now() > giveUp)
      throw new Error(`It never came. Heard: ${JSON.stringify(heard)}`)
    await new Promise((next) => setImmediate(next))
  }
}

async function shared(options?: { relaySecret?: string }): Promise<void> {
  share(options)
  await until(() => lines.length === 1)
  hello('ABC234')
  await until(() => host?.code)
}

test('a player sits at the game as if next door, from an event that comes too early to the end', async () => {
  tables.on('connection', (socket) => {
    socket.on('join', (wanted, answer) => {
      socket.emit('players', [wanted.name, socket.handshake.auth], () => {})
      answer(...Array(10).fill('welcome'))
    })
    socket.on('view', (bytes, answer) => answer('x'.repeat(bytes)))
    socket.on('leave', () => socket.disconnect())
  })
  await shared({ relaySecret: 'by code' })
  say({ t: 'open', c: 1 })
  // Nested deeper than can be passed on.
  lines.at(-1)?.send(`{"t":"ev","c":1,"e":"join","a":[${'['.repeat(50_000)}${']'.repeat(50_000)}]}`)
  say({ t: 'ev', c: 1, e: 'join', a: [{ name: 'Ann' }], k: 7 })
  await until(() => heard.length === 2)
  expect(heard).toEqual([
    { t: 'ev', c: 1, e: 'players', a: [['Ann', { relay: 'by code' }]] },
    { t: 'ack', c: 1, k: 7, a: Array(8).fill('welcome') },
  ])
  // Neither a name that the connection keeps for itself nor a stranger's id disturbs anybody.
  say({ t: 'ev', c: 1, e: 'disconnect', a: [] })
  say({ t: 'close', c: 5 })
  say({ t: 'ev', c: 5, e: 'roll', a: [] })
  say({ t: 'ping', n: 3 })
  say({ t: 'ev', c: 1, e: 'view', a: [300_000], k: 8 })
  await until(() => heard.length === 5)
  expect(heard.slice(2)).toEqual([
    { t: 'close', c: 5, why: 'no such connection' },
    { t: 'pong', n: 3 },
    { t: 'ack', c: 1, k: 8, a: [{ error: expect.stringContaining('too large') }] },
  ])
  say({ t: 'ev', c: 1, e: 'leave', a: [] })
  await until(() => heard.length === 6)
  expect(heard.at(-1)).toEqual({ t: 'close', c: 1, why: 'the game closed this connection' })
  expect(states.map(({ status, players }) => [status, players])).toEqual([
    ['connecting', 0],
    ['open', 0],
    ['open', 1],
    ['open', 0],
  ])
})

test('a player whose table is too large to be shown is told so and let go', async () => {
  tables.on('connection', (socket) => {
    socket.on('join', (_wanted, answer) => answer('x'.repeat(300_000)))
  })
  await shared()
  say({ t: 'open', c: 1 })
  say({ t: 'ev', c: 1, e: 'join', a: [{}], k: 1 })
  await until(() => heard.length === 1)
  expect(heard).toEqual([{ t: 'close', c: 1, why: expect.stringContaining('too large') }])
  await until(() => tables.engine.clientsCount === 0)
})

test('whoever stops sharing lets the service tell every player', async () => {
  await shared()
  say({ t: 'open', c: 1 })
  say({ t: 'open', c: 2 })
  await until(() => host?.players === 2)
  const closed = new Promise((resolve) => {
    lines[0]?.on('close', (code, reason) => resolve([code, String(reason)]))
  })
  host?.stop()
  expect(await closed).toEqual([1000, 'the host stopped sharing'])
  expect(heard).toEqual(
    [1, 2].map((c) => ({ t: 'close', c, why: 'the game closed this connection' })),
  )
  expect(states.at(-1)).toEqual({ status: 'off', code: null, detail: null, players: 0 })
})

test.each([
  [1008, 'the service didn’t accept this account'],
  [4401, 'the service didn’t accept this account'],
  [4403, 'confirm your email address first — open the link we sent you, then press Share again'],
])('a refusal by %i is final', async (code, detail) => {
  share()
  await until(() => lines.length === 1)
  lines[0]?.close(code)
  await until(() => states.at(-1)?.status === 'failed')
  expect(states.at(-1)).toEqual({ status: 'failed', code: null, detail, players: 0 })
  expect(states).toHaveLength(2)
})

test('a line that drops is dialled again, ever more slowly, and brings a new code', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await shared()
  const at = service.address()
  service.close()
  lines[0]?.terminate()
  for (const delay of [1000, 1800, 3240, 5832, 10_498, 18_896, 30_000, 30_000]) {
    await until(() => states.at(-1)?.status === 'reconnecting')
    vi.advanceTimersByTime(delay - 1)
    expect(states.at(-1)).toMatchObject({ code: 'ABC234', detail: 'the connection dropped' })
    vi.advanceTimersByTime(1)
    expect(states.at(-1)?.status).toBe('connecting')
  }
  await until(() => states.at(-1)?.status === 'reconnecting')
  await new Promise<void>((done) => service.listen(at, done))
  vi.advanceTimersByTime(30_000)
  await until(() => lines.length === 2)
  hello('XYZ789')
  await until(() => host?.code === 'XYZ789')
  lines[1]?.terminate()
  await until(() => states.at(-1)?.status === 'reconnecting')
  vi.advanceTimersByTime(1000)
  expect(states.at(-1)?.status).toBe('connecting')
})

test('a line on which nothing comes any more is dead, whatever the network says', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await shared()
  vi.advanceTimersByTime(90_000)
  say({ t: 'ping', n: 1 })
  await until(() => heard.length === 1)
  vi.advanceTimersByTime(94_999)
  expect(lines[0]?.readyState).toBe(1)
  vi.advanceTimersByTime(1)
  await until(() => states.at(-1)?.status === 'reconnecting')
})

test('pictures and tracks are fetched one after the other, and other news passes between them', async () => {
  await shared()
  const [picture, track] = FILES.keys()
  const asked = [picture, '/api/tables/keep/notes/x', track, '/api/tables/keep/image/gone']
  for (const [k, path] of asked.entries()) say({ t: 'areq', k, path })
  say({ t: 'ping', n: 1 })
  await until(() => heard.length === 5)
  const body = Buffer.alloc(300_000, 'picture').toString('base64')
  const failures = ['not a picture or a track', 'too large to relay', 'the game said 404']
  expect(heard.filter(({ t }) => t === 'ares')).toEqual([
    { t: 'ares', k: 0, ok: true, type: 'image/png', body },
    ...failures.map((error, i) => ({ t: 'ares', k: i + 1, ok: false, error })),
  ])
  expect(heard.findIndex(({ t }) => t === 'pong')).toBeLessThan(4)
  await tables.close()
  say({ t: 'areq', k: 9, path: PICTURE })
  await until(() => heard.length === 6)
  expect(heard.at(-1)).toMatchObject({
    error: expect.stringMatching(/^couldn’t reach the game \(/),
  })
})

test('a service that asks for pieces gets each by itself, and the game is asked for the file once', async () => {
  await shared()
  const file = Buffer.alloc(300_000, 'picture')
  const pieces = [0, 100_000, 100_001, 200_000]
  for (const [k, from] of pieces.entries())
    say({ t: 'areq', k, path: PICTURE, from, size: 100_000 })
  say({ t: 'areq', k: 9, path: '/api/tables/keep/image/gone', from: 0, size: 100_000 })
  await until(() => heard.length === 5)
  expect(heard.slice(0, 4)).toEqual(
    pieces.map((from, k) => {
      const body = file.subarray(from, from + 100_000).toString('base64')
      return { t: 'ares', k, ok: true, type: 'image/png', body, of: 300_000 }
    }),
  )
  expect(heard[4]).toMatchObject({ ok: false, error: 'the game said 404' })
  expect(fetched.filter((url) => url === PICTURE)).toHaveLength(1)
})
