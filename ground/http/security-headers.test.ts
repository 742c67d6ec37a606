import { createHash } from 'node:crypto'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { request } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import express from 'express'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { addressKey } from './addresses.ts'
import { httpsThroughTunnel } from './https.ts'
import { loosenOpener, securityHeaders } from './security-headers.ts'

const folder = mkdtempSync(join(tmpdir(), 'page-'))
const webIndex = join(folder, 'index.html')
const app = express()
const server = app.listen(0, '127.0.0.1')

beforeAll(() => {
  writeFileSync(webIndex, '<script src="/a.js"></script><script>dark()</script>')
  app.use(httpsThroughTunnel, securityHeaders({ webIndex }))
  app.use('/opens', (_asked, response, next) => {
    loosenOpener(response, 'same-origin-allow-popups')
    next()
  })
  app.use((asked, response) => void response.send(addressKey(asked)))
})
afterAll(() => {
  server.close()
  rmSync(folder, { recursive: true })
})

interface Answer {
  status: number | undefined
  headers: Record<string, string | string[] | undefined>
  body: string
}

/** With a Host header of its own, which `fetch` doesn't allow. */
function get(path: string, headers: Record<string, string> = {}): Promise<Answer> {
  const address = server.address()
  const port = typeof address === 'object' ? address?.port : 0
  return new Promise((resolve) => {
    request({ port, path, headers: { host: 'play.example', ...headers } }, (response) => {
      let body = ''
      response.on('data', (part) => {
        body += part
      })
      response.on('end', () =>
        resolve({ status: response.statusCode, headers: response.headers, body }),
      )
    }).end()
  })
}

test('plain http that came through the tunnel is sent to https, a home network never is', async () => {
  const outside = { 'cf-ray': '1', 'cf-visitor': '{"scheme":"http"}' }
  const sent = await get('/g/ABC234?x=1', outside)
  expect([sent.status, sent.headers.location]).toEqual([308, 'https://play.example/g/ABC234?x=1'])
  const secure = await get('/', { 'cf-ray': '1', 'x-forwarded-proto': 'https' })
  expect(secure.headers['strict-transport-security']).toMatch(/^max-age=/)
  const home = await get('/')
  expect([home.status, home.headers['strict-transport-security']]).toEqual([200, undefined])
})

test('a page may run its own scripts and nobody else’s', async () => {
  const hash = createHash('sha256').update('dark()').digest('base64')
  const policy = (path: string) =>
    get(path).then(({ headers }) => headers['content-security-policy'])
  expect(await policy('/')).toContain(`script-src 'self' 'sha256-${hash}';`)
  expect(await policy('/')).toContain("connect-src 'self' ws://play.example wss://play.example;")
  expect(await policy('/sign-in')).toMatch(/script-src [^;]+ https:\/\/challenges\./)
})

test('a page that opens another site’s page keeps its tie to it', async () => {
  const tie = (path: string, host: string) =>
    get(path, { host }).then(({ headers }) => headers['cross-origin-opener-policy'])
  expect(await tie('/', 'localhost:31337')).toBe('same-origin')
  expect(await tie('/opens', 'localhost:31337')).toBe('same-origin-allow-popups')
  expect(await tie('/opens', '192.168.1.20:31337')).toBe('same-origin-allow-popups')
})

test('visitors behind the tunnel are told apart, and none by an address', async () => {
  const key = (address: string) =>
    get('/', { 'cf-connecting-ip': address }).then(({ body }) => body)
  const visitors = [await key('203.0.113.7'), await key('203.0.113.8'), (await get('/')).body]
  expect(new Set(visitors).size).toBe(3)
  for (const visitor of visitors) expect(visitor).toMatch(/^addr:[\w-]{22}$/)
  expect(await key('203.0.113.7')).toBe(visitors[0])
})
