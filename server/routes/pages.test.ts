import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import type { Server } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import express from 'express'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { mountNotBuilt, mountPagesOfTheGame } from './pages.ts'

const webDir = mkdtempSync(join(tmpdir(), 'web-'))
let server: Server
let url: string

beforeAll(async () => {
  mkdirSync(join(webDir, 'assets'))
  writeFileSync(join(webDir, 'index.html'), 'the page')
  writeFileSync(join(webDir, 'assets', 'a-1f.js'), 'a script')
  const app = express()
  mountPagesOfTheGame(app, webDir)
  mountNotBuilt(app)
  await new Promise<void>((done) => {
    server = app.listen(0, '127.0.0.1', () => done())
  })
  const address = server.address()
  url = `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}`
})
afterAll(() => {
  server.close()
  rmSync(webDir, { recursive: true, force: true })
})

async function get(path: string): Promise<string> {
  const response = await fetch(url + path, { redirect: 'manual' })
  const { status, headers } = response
  const cache = headers.get('cache-control')
  if (status === 302) return `to ${headers.get('location')}`
  return status === 404 ? 'nothing' : `${status} ${await response.text()} (${cache})`
}

test.each([
  ['/', '200 the page (no-store)'],
  ['/game/Table-1', '200 the page (no-store)'],
  [`/game/${'a'.repeat(64)}`, '200 the page (no-store)'],
  [`/game/${'a'.repeat(65)}`, 'nothing'],
  ['/game/-x', 'nothing'],
  ['/g/abc2ef', '200 the page (no-store)'],
  ['/g/ABCDE0', 'nothing'],
  ['/sign-in', '200 the page (no-store)'],
  ['/login?reset=x', 'to /sign-in?reset=x'],
  ['/Signup/', 'to /sign-up'],
  ['/assets/a-1f.js', '200 a script (public, max-age=31536000, immutable)'],
])('%s is answered with: %s', async (path, answer) => {
  expect(await get(path)).toBe(answer)
})

test('before the page is built, the front door says what to run', async () => {
  rmSync(join(webDir, 'index.html'))
  expect(await get('/')).toMatch(/^503 Quorvell is running, but the player page has not been built/)
  expect(await get('/sign-in')).toBe('500  (null)')
})
