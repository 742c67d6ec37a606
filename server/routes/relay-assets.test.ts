import express from 'express'
import { afterEach, expect, test, vi } from 'vitest'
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

/** Asks for a file of the game ABC234 through the proxy, and tells how often that game was asked. */
async function openProxy() {
  const app = express()
  const files = new Map([
    [PICTURE, { type: 'image/png', body: Buffer.from('hello') }],
    [BROKEN, { type: 'image/png', body: null }],
    [TRACK, { type: 'audio/ogg', body: Buffer.from('la la la') }],
  ])
  const asked: string[] = []
  mountRelayAssets(app, {
    stats: () => ({ hosts: 1, players: 0 }),
    async fetchAsset(code, path) {
      asked.push(path)
      return code === 'ABC234' ? (files.get(path) ?? null) : null
    },
  })
  const server = app.listen(0, '127.0.0.1')
  await new Promise((done) => server.once('listening', done))
  const address = server.address()
  const port = typeof address === 'object' ? address?.port : 0
  return {
    asked,
    get(code: string, path: string, headers: Record<string, string> = {}) {
      const query = `path=${encodeURIComponent(path)}`
      return fetch(`http://127.0.0.1:${port}/relay/${code}/asset?${query}`, { headers })
    },
    close: () => server.close(),
  }
}

test('what a host sends is handed on as nothing but a file', async () => {
  const proxy = await openProxy()
  const get = async (code: string, path: string) => {
    const response = await proxy.get(code, path)
    const policy = response.headers.get('content-security-policy')
    return [response.status, await response.text(), policy]
  }
  expect(await get('abc234', PICTURE)).toEqual([200, 'hello', "default-src 'none'; sandbox"])
  expect(await get('abc234', BROKEN)).toMatchObject([
    502,
    'The game sent something unreadable.',
    null,
  ])
  expect(await get('XYZ234', PICTURE)).toMatchObject([404, 'Not found.', null])
  expect(await get('abc234', '/api/status')).toMatchObject([400, 'Not a picture or a track.', null])
  proxy.close()
})

test('a player of music may go to any place of a track, which is fetched once', async () => {
  const proxy = await openProxy()
  const part = async (range: string) => {
    const response = await proxy.get('abc234', TRACK, { Range: range })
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
