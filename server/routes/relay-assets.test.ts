import express from 'express'
import { afterEach, expect, test, vi } from 'vitest'
import { makeAssetLimiter, mountRelayAssets } from './relay-assets.ts'

afterEach(() => void vi.useRealTimers())

test('a relayed page may ask for sixty files at once, then for six a second', () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const allowed = makeAssetLimiter()
  const asked = (times: number) => Array.from({ length: times }, () => allowed('page'))
  expect(asked(61).filter(Boolean)).toHaveLength(60)
  expect(allowed('another page')).toBe(true)
  vi.advanceTimersByTime(1000)
  expect(asked(10).filter(Boolean)).toHaveLength(6)
})

test('what a host sends is handed on as nothing but a file', async () => {
  const app = express()
  const sent = new Map([
    ['/api/tables/keep/image/a.png', { type: 'image/png', body: Buffer.from('hello') }],
    ['/api/tables/keep/image/b.png', { type: 'image/png', body: null }],
  ])
  mountRelayAssets(app, {
    stats: () => ({ hosts: 1, players: 0 }),
    fetchAsset: async (code, path) => (code === 'ABC234' ? (sent.get(path) ?? null) : null),
  })
  const server = app.listen(0, '127.0.0.1')
  await new Promise((done) => server.once('listening', done))
  const address = server.address()
  const port = typeof address === 'object' ? address?.port : 0
  const get = async (code: string, path: string) => {
    const response = await fetch(
      `http://127.0.0.1:${port}/relay/${code}/asset?path=${encodeURIComponent(path)}`,
    )
    const policy = response.headers.get('content-security-policy')
    return [response.status, await response.text(), policy]
  }
  const [a = '', b = ''] = sent.keys()
  expect(await get('abc234', a)).toEqual([200, 'hello', "default-src 'none'; sandbox"])
  expect(await get('abc234', b)).toMatchObject([502, 'The game sent something unreadable.', null])
  expect(await get('XYZ234', a)).toMatchObject([404, 'Not found.', null])
  expect(await get('abc234', '/api/status')).toMatchObject([400, 'Not a picture or a track.', null])
  server.close()
})
