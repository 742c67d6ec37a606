// Servers of a few lines each: what they say and how they end is all that the app goes by.
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, type Server } from 'node:http'
import { createServer as createListener } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { holdLock, lockFor } from '../../ground/folder-lock.ts'
import { readEditorKey } from '../../ground/packs/editor-key.ts'
import { unusedPort } from '../../tests/unused-port.ts'
import type { ServerState } from '../bridge-contract.ts'
import { freePort } from './find-server.ts'
import { makeHosting } from './hosting.ts'

let dir: string
let states: ServerState[]
let stops: number
beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'hosting-'))
  ;[states, stops] = [[], 0]
  vi.spyOn(process.stdout, 'write').mockReturnValue(true)
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  rmSync(dir, { recursive: true })
})

function hosting(script: string) {
  const entry = join(dir, 'server.mjs')
  writeFileSync(entry, script)
  return makeHosting({
    entry,
    dataFolder: dir,
    relaySecret: 'secret',
    tier: async () => 'pro',
    onState: (state) => states.push(state),
    onStopped: () => {
      stops += 1
    },
    trouble: () => ({ watchServer() {} }),
  })
}

const LISTENS = `process.send({ type: 'listening', port: +process.env.PORT, lan: ['http://10.0.0.2:1', 7] })
process.on('message', () => process.exit(0))`

test('one server is started, however often somebody presses Host, and told to end', async () => {
  const env = `import { appendFileSync } from 'node:fs'
const { PORT, QUORVELL_DATA, QUORVELL_RELAY_SECRET, QUORVELL_HOST_TIER, NODE_ENV } = process.env
appendFileSync(QUORVELL_DATA + '/started', [QUORVELL_RELAY_SECRET, QUORVELL_HOST_TIER, PORT > 0] + ' ')\n`
  const { startServer, stopServer, endServer, state } = hosting(env + LISTENS)
  const port = await unusedPort()
  const [first, second] = await Promise.all([startServer(port), startServer(port)])
  expect(second).toBe(first)
  expect(first).toEqual({
    running: true,
    starting: false,
    port,
    local: `http://localhost:${port}`,
    lan: ['http://10.0.0.2:1'],
    lanPrimary: null,
    external: false,
    error: null,
    tier: 'pro',
  })
  expect(await startServer(port)).toBe(first)
  expect(readFileSync(join(dir, 'started'), 'utf8')).toBe('secret,pro,true ')

  stopServer()
  await endServer()
  expect(state()).toMatchObject({ running: false, lan: [], error: null })
  expect(states.map(({ running, starting }) => [running, starting])).toEqual([
    [false, true],
    [true, false],
    [false, false],
  ])
  expect(stops).toBeGreaterThan(0)
})

test.each([
  ["process.send({ type: 'error', message: 'No room.' }, () => process.exit(1))", 'No room.'],
  ['process.exit(75)', 'Server stopped unexpectedly (code 75).'],
  ["process.kill(process.pid, 'SIGKILL')", 'Server stopped unexpectedly (SIGKILL).'],
  ['process.exit(0)', null],
])('a server that doesn’t get far says why: %s', async (script, error) => {
  const { startServer, state } = hosting(script)
  await startServer(await unusedPort())
  await expect.poll(() => stops).toBe(1)
  expect(state()).toMatchObject({ running: false, starting: false, error })
})

test('a server that won’t end is ended', async () => {
  const deaf = `process.on('SIGTERM', () => {})\n${LISTENS.replace('process.exit(0)', '{}')}`
  const { startServer, endServer, state } = hosting(deaf)
  await startServer(await unusedPort())
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const ended = endServer()
  vi.advanceTimersByTime(30_000)
  await ended
  expect(state()).toMatchObject({ running: false, error: null })
})

test('a server that saves on a slow disk, and can’t say a word meanwhile, is waited for', async () => {
  const slow = `import { writeFileSync } from 'node:fs'
process.on('message', () => {
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 2500)
  writeFileSync(process.env.QUORVELL_DATA + '/saved', '')
  process.exit(0)
})
process.send({ type: 'listening', port: +process.env.PORT })`
  const { startServer, endServer } = hosting(slow)
  await startServer(await freePort(41_250))
  await endServer()
  expect(existsSync(join(dir, 'saved'))).toBe(true)
})

test('Stop counts also while the server is only about to start', async () => {
  const { startServer, stopServer, state } = hosting(LISTENS)
  const started = startServer(await unusedPort())
  stopServer()
  expect(await started).toMatchObject({ running: false, starting: false })
  expect(state()).toMatchObject({ running: false, starting: false })
})

async function answering(port: number, app: string): Promise<Server> {
  const server = createServer((_request, response) => response.end(JSON.stringify({ app, port })))
  await new Promise<void>((done) => server.listen(port, '127.0.0.1', done))
  return server
}

test('a server that runs already is used, never stopped, and missed when it goes', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  const port = await unusedPort()
  const other = await answering(port, 'quorvell')
  const { startServer, stopServer, state, editorKey } = hosting('')
  const local = `http://localhost:${port}`
  expect(await startServer(port)).toMatchObject({ running: true, external: true, local })
  expect(stopServer()).toMatchObject({ running: true })
  // It has game systems of its own.
  expect(editorKey()).toBeNull()

  other.closeAllConnections()
  await new Promise((closed) => other.close(closed))
  await vi.waitFor(() => {
    vi.advanceTimersByTime(5000)
    expect(state()).toMatchObject({ running: false, external: false, error: null })
  })
  expect(stops).toBe(1)
})

test('the server that a crashed app has left is found on whichever port, and its editor opens', async () => {
  const [usual, port] = [await unusedPort(), await unusedPort()]
  const left = await answering(port, 'quorvell')
  const lock = await holdLock(lockFor(dir, 'games'), () => {}, String(port))
  const { startServer, editorKey } = hosting('')
  expect(await startServer(usual)).toMatchObject({ running: true, external: true, port })
  expect(editorKey()).toBe(readEditorKey(dir))
  for (const server of [left, lock]) server?.close()
})

test('where something else listens, the next free port is taken', async () => {
  const port = await unusedPort()
  const other = createListener().listen(port, '0.0.0.0')
  const { startServer, endServer } = hosting(LISTENS)
  const started = await startServer(port)
  expect(started).toMatchObject({ running: true, external: false })
  expect(started.port).toBeGreaterThan(port)
  await endServer()
  other.close()
  expect(await freePort(99_999)).toBe(99_999)
})
