// The service's side of the relay, between hosts and players that are made up here.
import { once } from 'node:events'
import { createServer, type Server as HttpServer } from 'node:http'
import { constants, deflateRawSync } from 'node:zlib'
import { Server } from 'socket.io'
import { io, type Socket } from 'socket.io-client'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import type { TableIo } from '../../play/core.ts'
import type { AccountSummary } from '../../protocol/index.ts'
import { IN_PIECES } from '../../protocol/relay/asset-frames.ts'
import { MemoryAccountStore } from '../accounts/account-store.ts'
import { mountRelay, type Relay } from './mount.ts'

const PICTURE = '/api/tables/keep/image/map.png'
const MEMBER: AccountSummary = {
  id: 'ann',
  username: 'Ann',
  tier: 'free',
  admin: false,
  emailVerified: true,
}

let http: HttpServer
let tables: TableIo
let relay: Relay
let account: AccountSummary | null
let maxPlayers: number | null
let opened: { close(): void }[]
let port: number

beforeEach(async () => {
  ;[account, maxPlayers, opened] = [MEMBER, null, []]
  http = createServer()
  // No page is taken for gone because a test moved the clock.
  tables = new Server(http, { pingTimeout: 3_600_000 })
  relay = mountRelay(http, {
    accountFromRequest: () => account,
    allowanceFor: () => ({ maxPlayers }),
  })
  tables.on('connection', (socket) => {
    if (!relay.adoptPlayer(socket)) socket.emit('kicked', { reason: 'at this server' })
  })
  await new Promise<void>((done) => http.listen(0, '127.0.0.1', done))
  const address = http.address()
  port = typeof address === 'object' && address ? address.port : 0
})

afterEach(async () => {
  vi.useRealTimers()
  for (const each of opened) each.close()
  relay.close()
  await tables.close()
})

interface Host {
  line: WebSocket
  heard: Record<string, unknown>[]
  code: string
  say(frame: object): void
}

function dial(path = '/relay', headers: Record<string, string> = {}): WebSocket {
  const line = new WebSocket(`ws://127.0.0.1:${port}${path}`, { headers })
  line.on('error', () => {})
  opened.push(line)
  return line
}

async function host(headers = {}): Promise<Host> {
  const line = dial('/relay?from=test', headers)
  const heard: Host['heard'] = []
  line.on('message', (text) => heard.push(JSON.parse(String(text))))
  await until(() => heard.length === 1)
  const code = String(heard.shift()?.code)
  return {
    line,
    heard,
    code,
    say: (frame) => line.send(JSON.stringify(frame), { compress: false }),
  }
}

/** What a page hears, as "event payload". */
function page(auth: object): { socket: Socket; heard: string[] } {
  const socket = io(`http://127.0.0.1:${port}`, {
    transports: ['websocket'],
    forceNew: true,
    reconnection: false,
    auth,
  })
  const heard: string[] = []
  socket.onAny((event, payload) => heard.push(`${event} ${JSON.stringify(payload)}`))
  opened.push(socket)
  return { socket, heard }
}

async function refusal(code: unknown): Promise<unknown> {
  const { heard } = page({ code })
  await until(() => heard.length > 0)
  return heard[0]
}

/** Polls without a timer, since a test may hold those. */
async function until(found: () => unknown): Promise<void> {
  const giveUp = performance.now() + 15_000
  while (!found()) {
    if (performance.now() > giveUp) throw new Error('It never came.')
    await new Promise((next) => setImmediate(next))
  }
}

const nested = (depth: number) => `${'['.repeat(depth)}${']'.repeat(depth)}`

test('whoever brings a code reaches that game with every event and answer, and nobody else there', async () => {
  const [own, other] = [await host(), await host()]
  const { socket, heard } = page({ code: own.code.toLowerCase() })
  await until(() => own.heard.length === 1)
  const { c } = own.heard[0] ?? {}
  expect(own.heard).toEqual([{ t: 'open', c: expect.any(Number) }])

  const answers: unknown[] = []
  socket.emit('seat:name', 'Bo', (answer: unknown) => answers.push(answer))
  socket.emit('roll', { formula: '1d6' })
  socket.emit('map:token:move', { id: 'owl' }, (...answer: unknown[]) => answers.push(answer))
  await until(() => own.heard.length === 3)
  expect(own.heard.slice(1)).toEqual([
    { t: 'ev', c, e: 'roll', a: [{ formula: '1d6' }] },
    { t: 'ev', c, e: 'map:token:move', a: [{ id: 'owl' }], k: 1 },
  ])
  own.say({ t: 'ack', c, k: 5, a: [] })
  own.say({ t: 'ack', c, k: 1, a: ['moved', 2] })
  own.say({ t: 'ack', c, k: 1, a: ['again'] })
  other.say({ t: 'ev', c, e: 'room', a: ['of another game'] })
  own.say({ t: 'ev', c, e: 'room', a: [{ id: 'keep' }] })
  await until(() => heard.length === 1)
  expect(heard).toEqual(['room {"id":"keep"}'])
  expect(answers).toEqual([['moved', 2]])
  expect(relay.stats()).toEqual({ hosts: 2, players: 1 })

  own.say({ t: 'close', c, why: 'closed for the night' })
  await until(() => heard.length === 2)
  expect(heard[1]).toBe('relay:down {"why":"closed for the night","stillOpen":true}')
  await until(() => socket.disconnected)
  expect(own.heard).toHaveLength(3)
})

test('a page learns from the service whose game it is at, and each of their codes says the same', async () => {
  const names = []
  for (const id of ['ann', 'ann', 'bea']) {
    account = { ...MEMBER, id }
    names.push(await page({ code: (await host()).code }).socket.emitWithAck('relay:host'))
  }
  expect(names).toEqual([expect.any(String), names[0], expect.any(String)])
  expect(names[2]).not.toBe(names[0])
})

test('whatever a host, a player or a stranger sends, everybody else plays on', async () => {
  const game = await host()
  const { socket, heard } = page({ code: game.code })
  await until(() => game.heard.length === 1)
  const { c } = game.heard[0] ?? {}

  const stranger = page({ code: { toString: 1 } })
  await until(() => stranger.heard.length === 1)
  expect(stranger.heard).toEqual(['kicked {"reason":"at this server"}'])

  const answers: unknown[] = []
  const deep = nested(50_000)
  socket.emit('chat', 'x'.repeat(300_000), (answer: unknown) => answers.push(answer))
  // Written by hand: the page's own writer fails on it too.
  socket.io.engine.write(`2["map:clear",${deep}]`)
  socket.emit('roll', 'again', (answer: unknown) => answers.push(answer))
  // Some Nodes can pass the nested one on.
  const others = () => game.heard.filter(({ e }) => e !== 'map:clear')
  await until(() => others().length === 2)
  expect(answers).toEqual([{ error: 'The game went away mid-message.' }])

  for (const e of ['disconnect', 'connect_error', 'newListener']) {
    game.say({ t: 'ev', c, e, a: [] })
  }
  game.line.send(`{"t":"ev","c":${c},"e":"room","a":${deep}}`)
  game.line.send(`{"t":"ev","c":${c},"e":"room","a":[${deep}]}`)
  game.line.send(`{"t":"ack","c":${c},"k":${others()[1]?.k},"a":[${deep}]}`)
  game.line.send(Buffer.alloc(2_000_000, '"body":"'))
  game.line.send('no frame')
  game.say({ t: 'ping', n: 5 })
  await until(() => others().length === 3 && answers.length === 2)
  expect(others()[2]).toEqual({ t: 'pong', n: 5 })
  expect(answers[1]).toEqual({ error: 'The game went away mid-message.' })
  game.say({ t: 'ev', c, e: 'players', a: [[]] })
  await until(() => heard.length === 1)
  expect(heard).toEqual(['players []'])

  // A frame that breaks the rules of the line ends that line alone.
  const { line } = await host()
  line.send(Buffer.alloc(28_000_000))
  await once(line, 'close')
  expect(relay.stats()).toEqual({ hosts: 1, players: 1 })
})

test('whoever opens many games can’t fill the service’s memory with files that never end', async () => {
  const calm = await host()
  account = { ...MEMBER, id: 'eve' }
  const games = await Promise.all(Array.from({ length: 12 }, host))
  const file = Buffer.alloc(25_000_000, ' ')
  for (const { line } of games) line.send(file, { fin: false, compress: false })
  await until(() => relay.stats().hosts < 13)
  await until(() => games.every(({ line }) => line.bufferedAmount === 0))
  expect(relay.stats().hosts).toBeLessThanOrEqual(10)
  expect(relay.isOpen(calm.code)).toBe(true)
})

test('nobody fills the service’s memory with a little that unfolds to a lot', async () => {
  const folded = deflateRawSync(Buffer.alloc(27_000_000, ' '), {
    finishFlush: constants.Z_SYNC_FLUSH,
  })
  // Half a message: text that is folded, its length, and a mask that changes nothing.
  const start = Buffer.from([0x41, 0xff, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0])
  start.writeUInt32BE(folded.length, 6)
  const games = await Promise.all(Array.from({ length: 8 }, () => host()))
  games.push(await host(IN_PIECES))
  for (const { line } of games) Reflect.get(line, '_socket').write(Buffer.concat([start, folded]))
  await until(() => relay.stats().hosts === 4)
})

test('a page that takes nothing in is cut off before it fills the service’s memory', async () => {
  const game = await host()
  const pages = [page({ code: game.code }), page({ code: game.code })]
  await until(() => game.heard.length === 2)
  const [stuck, well] = game.heard.map(({ c }) => c)
  const network = Reflect.get(pages[0]?.socket.io.engine.transport ?? {}, 'ws')._socket
  network.pause()
  const view = 'x'.repeat(200_000)
  for (let sent = 0; sent < 200 && relay.stats().players === 2; sent++) {
    game.say({ t: 'ev', c: stuck, e: 'room', a: [view] })
    game.say({ t: 'ev', c: well, e: 'room', a: [view] })
    await until(() => pages[1]?.heard.length === sent + 1)
  }
  await until(() => game.heard.length === 3)
  expect(game.heard[2]).toEqual({ t: 'close', c: stuck, why: 'the player left' })
  network.resume()
})

test('a page that says more at once than any page does is cut off', async () => {
  const game = await host()
  const [loud, calm] = [page({ code: game.code }), page({ code: game.code })]
  await until(() => game.heard.length === 2)
  for (let said = 0; said < 20_000; said++) loud.socket.emit('chat', 'Hey!')
  await until(() => loud.socket.disconnected)
  calm.socket.emit('chat', 'At last.')
  await until(() => JSON.stringify(game.heard.at(-1)).includes('At last.'))
  expect(game.heard.length).toBeLessThan(10_000)
})

test('a host who says a lot is heard a little at a time, and every other host in between', async () => {
  const [loud, calm] = [await host(), await host()]
  for (const { code } of [loud, calm]) page({ code })
  await until(() => loud.heard.length === 1 && calm.heard.length === 1)
  const passed: unknown[] = []
  for (const socket of tables.sockets.sockets.values())
    socket.onAnyOutgoing((_, from) => passed.push(from))
  const say = ({ heard, say }: Host, from: string) =>
    say({ t: 'ev', c: heard[0]?.c, e: 'players', a: [from] })
  for (let said = 0; said < 1000; said++) say(loud, 'loud')
  await until(() => passed.length > 10)
  say(calm, 'calm')
  await until(() => passed.length === 1001)
  expect(passed.indexOf('calm')).toBeLessThan(100)
})

test.each([
  [null, {}, 4401, ''],
  [MEMBER, { origin: 'https://elsewhere.example' }, 4401, ''],
  [{ ...MEMBER, emailVerified: false }, {}, 4403, 'confirm-email'],
])('who may not host is told why, and holds no code', async (who, headers, code, why) => {
  account = who
  const [closed, reason] = await once(dial('/relay', headers), 'close')
  expect([closed, String(reason)]).toEqual([code, why])
  expect(relay.stats().hosts).toBe(0)
})

test('twelve wrong codes shut somebody out for ten minutes, but not whoever waits for a game', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'performance'] })
  maxPlayers = 1
  const game = await host()
  const gone = await host()
  gone.line.close()
  await until(() => relay.stats().hosts === 1)
  expect(page({ code: game.code }).heard).toEqual([])
  await until(() => game.heard.length === 1)
  for (let tries = 0; tries < 13; tries++) {
    expect(await refusal(gone.code)).toMatch(/isn’t open right now/)
    expect(await refusal(game.code)).toBe(
      'relay:down {"why":"That game is full.","stillOpen":true}',
    )
  }
  for (let guess = 0; guess < 12; guess++) {
    expect(await refusal('nonsense')).toMatch(/isn’t one of ours/)
    if (guess === 0) vi.advanceTimersByTime(300_000)
  }
  expect(await refusal(game.code)).toMatch(/Too many wrong game codes/)
  vi.advanceTimersByTime(300_001)
  expect(await refusal(game.code)).toMatch(/full/)
})

test('a page whose line died without a word has its own place at a full game, and nobody else’s', async () => {
  maxPlayers = 1
  const game = await host()
  const own = { code: game.code, page: 'known to one tab' }
  const dead = page(own)
  await until(() => game.heard.length === 1)
  expect(await refusal(game.code)).toMatch(/full/)
  const again = page(own)
  await until(() => game.heard.length === 3)
  expect(game.heard.map(({ t }) => t)).toEqual(['open', 'close', 'open'])
  await until(() => dead.heard.length > 0)
  expect([dead.heard, again.heard]).toEqual([['replaced undefined'], []])
})

test('when a host goes, its players and whoever waits for a file are told at once', async () => {
  const game = await host()
  const pages = [page({ code: game.code }), page({ code: game.code })]
  await until(() => game.heard.length === 2)
  const asset = relay.fetchAsset(game.code, PICTURE)
  game.line.terminate()
  expect(await asset).toBeNull()
  await until(() => pages.every(({ heard }) => heard.length === 1))
  for (const { heard } of pages) expect(heard).toEqual(['relay:down {"why":"The host went away."}'])
  expect(relay.stats()).toEqual({ hosts: 0, players: 0 })
  expect(relay.isOpen(game.code)).toBe(false)
})

test('the games of whoever is suspended or deleted end, and nobody else’s', async () => {
  relay.close()
  const accounts = new MemoryAccountStore()
  relay = mountRelay(http, { accountFromRequest: () => account, accounts })
  const game = async (username: string) => {
    const usernameKey = username.toLowerCase()
    const about = { email: usernameKey, passwordHash: '', termsVersion: '', marketingOptIn: false }
    const { id } = await accounts.create({ ...about, username, usernameKey })
    account = { ...MEMBER, id }
    return { id, ...(await host()) }
  }
  const [ann, eve, mal] = [await game('Ann'), await game('Eve'), await game('Mal')]
  const ends = [eve, mal].map(({ line }) => once(line, 'close'))
  const suspended = { until: null, reason: '', by: '', at: 0 }
  await accounts.update(ann.id, { suspended: { ...suspended, until: 1 } })
  await accounts.update(eve.id, { suspended })
  await accounts.remove(mal.id)
  expect((await Promise.all(ends)).map(([code]) => code)).toEqual([4401, 4401])
  await until(() => relay.stats().hosts === 1)
  expect(relay.isOpen(ann.code)).toBe(true)
})

test('a silent host is given up, and one with a slow line is not', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'performance', 'setInterval', 'clearInterval'] })
  relay.close()
  relay = mountRelay(http, { accountFromRequest: () => account })
  const [silent, slow] = [await host(), await host()]
  const closed = once(silent.line, 'close')
  for (let beat = 1; beat <= 4; beat++) {
    // A piece of a track that takes its time.
    slow.line.send('"', { fin: false })
    const seen = relay.hosts.get(slow.code)
    await until(() => seen?.lastSeen === performance.now())
    // Somebody puts the computer's clock right.
    vi.setSystemTime(Date.now() + 3_600_000)
    vi.advanceTimersByTime(25_000)
  }
  const [code, why] = await closed
  expect([code, String(why)]).toEqual([1001, 'quiet too long'])
  await until(() => relay.stats().hosts === 1)
  expect(relay.isOpen(slow.code)).toBe(true)
})

test('a file crosses the host’s line once for all who ask for it, and is read whole or not at all', async () => {
  const game = await host()
  let pictures = 0
  const answer = async (frame: object) => {
    const path = `/api/tables/keep/image/map-${++pictures}.png`
    const ask = () => relay.fetchAsset(game.code.toLowerCase(), path)
    const asked = [ask(), ask(), ask()]
    await until(() => game.heard.length > 0)
    const requests = game.heard.splice(0)
    expect(requests).toEqual([{ t: 'areq', k: expect.any(Number), path }])
    game.say({ t: 'ares', k: requests[0]?.k, ...frame })
    const [first, ...others] = await Promise.all(asked)
    for (const other of others) expect(other).toBe(first)
    return first
  }
  for (const size of [0, 1, 100, 2_000_000, 3_000_001]) {
    const file = Buffer.alloc(size, 'a picture')
    const asset = await answer({ ok: true, type: 'image/png', body: file.toString('base64') })
    expect(asset?.type).toBe('image/png')
    expect(asset?.body?.equals(file)).toBe(true)
  }
  expect(await answer({ ok: false, error: 'the game said 404' })).toBeNull()
  for (const body of ['no base64!', '#'.repeat(2_000_000)]) {
    expect(await answer({ ok: true, type: 'image/png', body })).toMatchObject({ body: null })
  }
  expect(await relay.fetchAsset('XYZ234', PICTURE)).toBeNull()
  expect(await relay.fetchAsset(game.code, PICTURE, { timeoutMs: 20 })).toBeNull()
})

test('a file that crosses a slow line is waited for as long as it comes, and so are the answers behind it', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'performance', 'setTimeout', 'clearTimeout'] })
  const game = await host()
  const answers: unknown[] = []
  page({ code: game.code }).socket.emit('join', {}, (answer: unknown) => answers.push(answer))
  await until(() => game.heard.length === 2)
  const question = game.heard.pop()
  const file = Buffer.alloc(1_200_000, 'a picture')
  const asset = relay.fetchAsset(game.code, PICTURE)
  await until(() => game.heard.length === 2)
  const k = game.heard[1]?.k
  const body = file.toString('base64')
  const text = JSON.stringify({ t: 'ares', k, ok: true, type: 'image/png', body })
  const seen = relay.hosts.get(game.code)
  for (let at = 0; at < text.length; at += 200_000) {
    const fin = at + 200_000 >= text.length
    game.line.send(text.slice(at, at + 200_000), { fin, compress: false })
    await until(() => fin || (seen && seen.underWay > at + 200_000))
    if (!fin) vi.advanceTimersByTime(10_000)
  }
  game.say({ t: 'ack', c: question?.c, k: question?.k, a: ['welcome'] })
  expect((await asset)?.body?.equals(file)).toBe(true)
  await until(() => answers.length === 1)
})

test('whoever waits behind many small files is sent theirs too', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'performance', 'setTimeout', 'clearTimeout'] })
  const game = await host()
  const files = ['a', 'b', 'c', 'd'].map((name) =>
    relay.fetchAsset(game.code, `/api/tables/keep/image/${name}`),
  )
  await until(() => game.heard.length === files.length)
  for (const [place, { k }] of game.heard.entries()) {
    vi.advanceTimersByTime(10_000)
    game.say({ t: 'ares', k, ok: true, type: 'image/png', body: 'aGVsbG8=' })
    expect(await files[place]).toMatchObject({ type: 'image/png' })
  }
})

const FILES: Record<string, Buffer> = {
  '/api/tables/keep/image/none.png': Buffer.alloc(0),
  '/api/tables/keep/image/face.png': Buffer.alloc(20_000, 'a face'),
  [PICTURE]: Buffer.alloc(200_001, 'a map'),
}

/** A host that sends the pieces of its files that it is asked for. */
async function hostInPieces(change: (frame: { from: number; of: number }) => object = () => ({})) {
  const game = await host(IN_PIECES)
  const asked: unknown[] = []
  game.line.on('message', (message) => {
    const { t, k, path, from, size } = JSON.parse(String(message))
    if (t !== 'areq') return
    asked.push(`${path} ${from}`)
    const file = FILES[path] ?? Buffer.alloc(0)
    const body = file.subarray(from, from + size).toString('base64')
    const frame = { t: 'ares', k, ok: true, type: 'image/png', body, of: file.length }
    game.say({ ...frame, ...change({ from, of: file.length }) })
  })
  return { ...game, asked }
}

test('files come in pieces, and what is nearly there comes first', async () => {
  const { code } = await hostInPieces()
  const order: string[] = []
  const wanted = Object.keys(FILES).reverse()
  const fetched = wanted.map(async (path) => {
    const asset = await relay.fetchAsset(code, path)
    order.push(path)
    expect(asset?.body?.equals(FILES[path] ?? Buffer.alloc(1))).toBe(true)
  })
  await Promise.all(fetched)
  expect(order).toEqual(Object.keys(FILES))
})

test('of what nobody waits for any more no piece is asked, and whoever comes back gets the rest', async () => {
  const page = new AbortController()
  const { code, asked } = await hostInPieces(({ from }) => {
    if (from > 100_000) page.abort()
    return {}
  })
  expect(await relay.fetchAsset(code, PICTURE, { gone: page.signal })).toBeNull()
  await new Promise((later) => setTimeout(later, 50))
  expect(asked.length).toBeLessThan(20)
  expect((await relay.fetchAsset(code, PICTURE))?.body?.length).toBe(200_001)
  // Each of them once.
  expect(asked).toHaveLength(25)
})

test.each([
  [
    'stops between two pieces',
    ({ from }: { from: number }) => from > 50_000 && { t: 'silence' },
    null,
  ],
  [
    'no longer has it',
    ({ from }: { from: number }) => from > 50_000 && { ok: false, error: '404' },
    null,
  ],
  ['sends another file’s piece', ({ from }: { from: number }) => from > 50_000 && { of: 7 }, {}],
  ['sends more than was asked for', () => ({ body: 'bGFsYQ=='.repeat(5000) }), {}],
  ['sends nonsense', () => ({ body: '#'.repeat(10_924) }), {}],
])('a host that %s keeps no page waiting', async (_, change, found) => {
  const { code } = await hostInPieces((frame) => Object(change(frame)))
  const asset = await relay.fetchAsset(code, PICTURE, { timeoutMs: 300 })
  expect(asset).toEqual(found && { type: 'image/png', body: null })
})

test('other connections of the server are left alone', async () => {
  const elsewhere = dial('/elsewhere')
  http.on('upgrade', (request, socket) => {
    if (request.url === '/elsewhere') socket.end('HTTP/1.1 418 Teapot\r\n\r\n')
  })
  const [, response] = await once(elsewhere, 'unexpected-response')
  expect(response.statusCode).toBe(418)
})
