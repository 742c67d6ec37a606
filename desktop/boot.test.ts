import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { hold } from '../ground/files/fixtures/hold.ts'
import { installedApp } from '../tests/installed-app.ts'
import { choose } from './boot.ts'
import { throwAwayKey } from './update/fixtures/keys.ts'

let app: Awaited<ReturnType<typeof installedApp>>
beforeEach(async () => {
  app = await installedApp('0.4.0')
})

const clean = { trying: null, bad: [] }

test('a fresh install runs itself, and writes nothing', async () => {
  expect(await app.start()).toEqual({
    kind: 'shipped',
    dir: app.dir,
    version: '0.4.0',
    why: null,
    installed: { dir: app.dir, version: '0.4.0', desktop: join(app.dir, 'desktop') },
  })
  expect(existsSync(app.stateFile)).toBe(false)
})

test('the version that an update brought runs, and finds itself on record while it is loaded', async () => {
  const dir = await app.download('0.4.10')
  app.record({ current: '0.4.10', ...clean })
  const runs = { kind: 'downloaded', dir, version: '0.4.10', why: null }
  expect(await app.start()).toMatchObject({ ...runs, installed: { version: '0.4.0' } })
  expect(app.recorded()).toEqual({ current: '0.4.10', ...clean })
})

test('a program installed over an older download isn’t put back', async () => {
  await app.download('0.4')
  app.record({ current: '0.4', ...clean })
  expect(await app.start()).toMatchObject({ kind: 'shipped', why: null })
})

test.each([
  [
    'was changed on the disk',
    async () =>
      writeFileSync(join(await app.download('0.5'), 'desktop/main.js'), 'console.log("mine")'),
    'version 0.5 was damaged (desktop/main.js is damaged), so the installed one is running',
  ],
  [
    'a stranger signed',
    () => app.download('0.5', undefined, throwAwayKey().privateKey),
    'version 0.5 was refused (it was signed by a key this app does not trust), so the installed one is running',
  ],
  [
    'throws while it is loaded',
    () => app.download('0.5', 'throw new Error("no dice")'),
    'version 0.5 wouldn’t start (no dice), so the installed one is running',
  ],
])('a version that %s gives way to the installed one, for good', async (_, spoil, why) => {
  await spoil()
  app.record({ current: '0.5', trying: null, bad: ['0.4.9'] })
  expect(await app.start()).toMatchObject({ kind: 'shipped', dir: app.dir, version: '0.4.0', why })
  expect(app.recorded()).toEqual({ current: null, trying: null, bad: ['0.4.9', '0.5'] })
  expect(await app.start()).toMatchObject({ kind: 'shipped', why: null })
})

test('a version of which another program holds a file is no damaged one', async () => {
  const file = join(await app.download('0.5'), 'desktop/main.js')
  app.record({ current: '0.5', ...clean })
  vi.stubEnv('QUORVELL_HOME', app.home)
  onTestFinished(() => void vi.unstubAllEnvs())
  const trustedKeys = [app.trusted]
  for (const read of [file, app.stateFile]) {
    hold(read, 2)
    expect(choose({ trustedKeys })).toMatchObject({ kind: 'downloaded' })
  }
  hold(file)
  expect(choose({ trustedKeys })).toMatchObject({
    kind: 'shipped',
    why: 'another program holds a file of version 0.5, so the installed one is running',
  })
  expect(app.recorded()).toEqual({ current: '0.5', ...clean })
})

test('a version that takes the whole app down does it once', async () => {
  await app.download('0.5', 'process.kill(process.pid, "SIGKILL"); await new Promise(() => {})')
  app.record({ current: '0.5', ...clean })
  await expect(app.start()).rejects.toThrow()
  expect(await app.start()).toMatchObject({ kind: 'shipped', why: null })
  expect(app.recorded()).toEqual({ current: null, trying: null, bad: ['0.5'] })
})

test('a second press while the app is still loading spoils no good version', async () => {
  const slow = 'await new Promise((loaded) => setTimeout(loaded, 500)); console.log("{}")'
  await app.download('0.5', slow)
  app.record({ current: '0.5', ...clean })
  const first = app.start()
  await expect.poll(app.recorded).toMatchObject({ trying: '0.5' })
  await Promise.all([first, app.start()])
  expect(app.recorded()).toEqual({ current: '0.5', ...clean })
})

test('where nothing can be noted down, the installed copy runs', async () => {
  await app.download('0.5')
  app.record({ current: '0.5', ...clean })
  // A folder in the way keeps the record from being written, as a full disk would.
  mkdirSync(`${app.stateFile}.tmp`)
  expect(await app.start()).toMatchObject({
    kind: 'shipped',
    why: expect.stringContaining('version 0.5 wouldn’t start'),
  })
  app.record({ current: '0.5', trying: '0.5', bad: [] })
  const why = 'the version record could not be written'
  expect(await app.start()).toMatchObject({ kind: 'shipped', why })
})
