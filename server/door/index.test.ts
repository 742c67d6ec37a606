import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { connect, type Socket } from 'node:net'
import { setTimeout as pause } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { boundBodies } from './bodies.ts'
import { hearInTurns } from './request-turns.ts'
import { endWhatStandsStill } from './standstill.ts'

let server: ReturnType<typeof createServer>
let answer: (request: IncomingMessage, response: ServerResponse) => void
const guests: Socket[] = []

beforeEach(async () => {
  server = createServer((request, response) => answer(request, response))
  await once(server.listen(0, '127.0.0.1'), 'listening')
})
afterEach(() => {
  for (const guest of guests.splice(0)) guest.destroy()
  server.close()
})

/** Somebody who writes their requests by hand, and all that they are answered. */
async function guest(from = '203.0.113.1') {
  const socket = connect(Object(server.address()).port, '127.0.0.1').on('error', () => {})
  guests.push(socket)
  let heard = ''
  socket.on('data', (bytes) => {
    heard += bytes
  })
  await once(socket, 'connect')
  return {
    socket,
    heard: () => heard,
    ask: (path: string, length = 0) =>
      socket.write(
        `POST ${path} HTTP/1.1\r\nHost: x\r\nCF-Connecting-IP: ${from}\r\nContent-Length: ${length}\r\n\r\n`,
      ),
  }
}

/** Takes the body in, as a route does. */
function takeIn(request: IncomingMessage, response: ServerResponse): void {
  let size = 0
  request
    .on('error', () => {})
    .on('data', ({ length }) => {
      size += length
    })
  request.on('end', () => response.end(`${size} bytes`))
}

test('whoever asks for a lot at once is answered in order, and others in between', async () => {
  const asked: string[] = []
  answer = ({ url = '' }, response) => {
    const until = performance.now() + 10
    while (performance.now() < until);
    asked.push(url)
    response.end(`${url}\n`)
  }
  hearInTurns(server)
  const [busy, other] = [await guest(), await guest('203.0.113.2')]
  for (let place = 0; place < 15; place++) busy.ask(`/${place}`)
  await expect.poll(() => asked.length).toBeGreaterThan(0)
  other.ask('/other')
  await expect.poll(() => asked.length).toBe(16)
  expect(asked.indexOf('/other')).toBeLessThan(10)
  expect(asked.filter((url) => url !== '/other')).toEqual([...Array(15).keys()].map((n) => `/${n}`))
  await expect.poll(() => busy.heard().match(/^\/\d+$/gm)).toHaveLength(15)

  // More than any browser does.
  for (let place = 0; place < 50; place++) busy.ask('/more')
  await once(busy.socket, 'close')
})

test('a line that is gone before its turn ends nothing but itself', async () => {
  const upgraded: string[] = []
  server.on('upgrade', ({ url = '' }, socket) => {
    upgraded.push(url)
    socket.destroy()
  })
  answer = (_request, response) => {
    const until = performance.now() + 50
    while (performance.now() < until);
    response.end()
  }
  hearInTurns(server)
  const [busy, gone, there] = [await guest(), await guest(), await guest()]
  const upgrade = 'GET /line HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n'
  busy.ask('/')
  for (const { socket } of [gone, there]) {
    socket.write(`${upgrade}CF-Connecting-IP: 203.0.113.1\r\n\r\n`)
  }
  gone.socket.resetAndDestroy()
  await expect.poll(() => upgraded).toContain('/line')
  await once(there.socket, 'close')
})

test('a slow upload arrives and a long thought is waited for, while what stands still is ended', async () => {
  const lines = new Map<string | undefined, Socket>()
  answer = async (request, response) => {
    lines.set(request.url, request.socket)
    if (request.url === '/thought') await pause(1500)
    if (request.url === '/file') response.end(Buffer.alloc(30_000_000))
    else takeIn(request, response)
  }
  endWhatStandsStill(server, { bringing: 800, taking: 1000 })
  const [slow, stuck, thinker, deaf] = [await guest(), await guest(), await guest(), await guest()]
  stuck.ask('/stuck', 8)
  stuck.socket.write('1234567')
  thinker.ask('/thought')
  deaf.ask('/file')
  deaf.socket.pause()
  slow.ask('/slow', 8)
  for (let sent = 0; sent < 8; sent++) {
    await pause(150)
    slow.socket.write('x')
  }
  await expect.poll(slow.heard).toContain('8 bytes')
  await expect.poll(thinker.heard).toContain('0 bytes')
  await expect.poll(() => lines.get('/stuck')?.destroyed).toBe(true)
  await expect.poll(() => lines.get('/file')?.destroyed).toBe(true)
})

test('uploads that never end fill no memory, and cost nobody else theirs', async () => {
  answer = takeIn
  boundBodies(server, 2_000_000)
  const greedy = await Promise.all(Array.from({ length: 8 }, () => guest()))
  const other = await guest('203.0.113.2')
  const half = Buffer.alloc(400_000)
  const start = ({ ask, socket }: typeof other) => {
    ask('/', 2 * half.length)
    socket.write(half)
  }
  start(other)
  greedy.forEach(start)
  const open = () => greedy.filter(({ socket }) => !socket.destroyed).length
  await expect.poll(open).toBeLessThan(5)
  other.socket.write(half)
  await expect.poll(other.heard).toContain('800000 bytes')
  expect(open()).toBeGreaterThan(0)
})
