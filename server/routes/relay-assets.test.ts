import { once } from 'node:events'
import { createServer, get } from 'node:http'
import express from 'express'
import { afterEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import type { AccountSummary } from '../../protocol/index.ts'
import { mountRelay } from '../../service/relay/mount.ts'
import { makeAssetLimiter, mountRelayAssets } from './relay-assets.ts'

afterEach(() => void vi.useRealTimers())

test('a relayed page may ask for sixty files at once, then for six a second', () => {
  vi.useFakeTimers({ toFake: ['Date', 'performance'] })
  const allowed = makeAssetLimiter()
  const asked = (times: number) => Array.from({ length: times }, () => allowed('page'))
  expect(asked(61).filter(Boolean)).toHaveLength(60)
  expect(allowed('another page')).toBe(true)
  vi.advanceTimersByTime(1000)
  expect(asked(10).filter(Boolean)).toHaveLength(6)
})

const PICTURE = '/api/tables/keep/image/a.png'
const BROKEN = '/api/tables/keep/image/b.png'
const TRACK = '/api/tables/keep/music/c.ogg'

const LARGE = '/api/tables/keep/image/d.png'
const OTHER = '/api/tables/keep/image/e.png'

/** Asks for a file of a game through the proxy, and tells how often that game was asked. */
async function openProxy(other = { type: 'image/gif', body: '' }) {
  const files = new Map([
    [PICTURE, { type: 'image/png', body: btoa('hello') }],
    [BROKEN, { type: 'image/png', body: 'no base64!' }],
    [TRACK, { type: 'audio/ogg', body: btoa('la la la') }],
    [OTHER, other],
    [LARGE, { type: 'image/png', body: Buffer.alloc(12_000_000, 'a map').toString('base64') }],
  ])
  const app = express()
  const server = createServer(app)
  const member: AccountSummary = {
    id: 'ann',
    username: 'Ann',
    tier: 'free',
    admin: false,
    emailVerified: true,
  }
  const relay = mountRelay(server, { accountFromRequest: () => member })
  mountRelayAssets(app, relay)
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
  const address = server.address()
  const port = typeof address === 'object' ? address?.port : 0

  const line = new WebSocket(`ws://127.0.0.1:${port}/relay`)
  const [hello] = await once(line, 'message')
  const asked: string[] = []
  line.on('message', (message) => {
    const { k, path } = JSON.parse(String(message))
    asked.push(path)
    const file = files.get(path)
    line.send(JSON.stringify({ t: 'ares', k, ok: file !== undefined, error: 'gone', ...file }))
  })
  const pathOf = (code: string, path: string) =>
    `/relay/${code}/asset?path=${encodeURIComponent(path)}`
  return {
    asked,
    port,
    pathOf,
    code: String(JSON.parse(String(hello)).code),
    get: (code: string, path: string, headers: Record<string, string> = {}) =>
      fetch(`http://127.0.0.1:${port}${pathOf(code, path)}`, { headers }),
    close() {
      relay.close()
      server.close()
    },
  }
}

test('what a host sends is handed on as nothing but a file', async () => {
  const proxy = await openProxy()
  const get = async (code: string, path: string) => {
    const response = await proxy.get(code, path)
    const policy = response.headers.get('content-security-policy')
    return [response.status, await response.text(), policy]
  }
  const code = proxy.code.toLowerCase()
  expect(await get(code, PICTURE)).toEqual([200, 'hello', "default-src 'none'; sandbox"])
  expect(await get(code, BROKEN)).toMatchObject([502, 'The game sent something unreadable.', null])
  expect(await get('XYZ234', PICTURE)).toMatchObject([404, 'Not found.', null])
  expect(await get(code, `${PICTURE}.bak`)).toMatchObject([404, 'Not found.', null])
  expect(await get(code, '/api/status')).toMatchObject([400, 'Not a picture or a track.', null])
  proxy.close()
})

test.each([
  ['image/png', 'image/png'],
  ['audio/mpeg', 'audio/mpeg'],
  ['text/html', 'application/octet-stream'],
  ['image/SVG+xml', 'application/octet-stream'],
  ['image/png;, text/html', 'application/octet-stream'],
])('a file that its host calls %s is shown as %s', async (type, shown) => {
  const proxy = await openProxy({ type, body: btoa('<h1>Sign in') })
  const response = await proxy.get(proxy.code, OTHER)
  expect(response.headers.get('content-type')).toBe(shown)
  proxy.close()
})

test('a player of music may go to any place of a track, which is fetched once', async () => {
  const proxy = await openProxy()
  const part = async (range: string) => {
    const response = await proxy.get(proxy.code, TRACK, { Range: range })
    return [response.status, await response.text(), response.headers.get('content-range')]
  }
  const parts = await Promise.all(['bytes=0-1', 'bytes=3-', 'bytes=0-1,3-4', 'bytes=9-'].map(part))
  expect(parts).toEqual([
    [206, 'la', 'bytes 0-1/8'],
    [206, 'la la', 'bytes 3-7/8'],
    [200, 'la la la', null],
    [416, '', 'bytes */8'],
  ])
  expect(proxy.asked).toEqual([TRACK])
  proxy.close()
})

test('however many ask for a map and take none of it in, it lies in memory once', async () => {
  const proxy = await openProxy()
  const ask = async (spelt = LARGE) => {
    const path = proxy.pathOf(proxy.code, spelt)
    const [response] = await once(get({ port: proxy.port, path, agent: false }), 'response')
    return response.pause()
  }
  const first = await ask()
  const before = process.memoryUsage().arrayBuffers
  const others = []
  for (let more = 0; more < 10; more++) {
    others.push(await ask(), await ask(LARGE.replace('keep', more % 2 ? 'kee%70' : '%6bee%70')))
  }
  expect(process.memoryUsage().arrayBuffers - before).toBeLessThan(12_000_000)
  expect(proxy.asked).toEqual([LARGE])
  for (const response of [first, ...others]) response.destroy()
  proxy.close()
})
