// The whole app but for its windows and its server: the first is a fake, the second a few lines.
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { editorKey } from '../ground/packs/editor-key.ts'
import { withEditorKey } from '../protocol/index.ts'
import { unusedPort } from '../tests/unused-port.ts'
import { startApp } from './app.ts'
import type { Running } from './running.ts'
import { type FakePage, type FakeShell, makeFakeShell } from './shell/fixtures/shell.ts'

/** Saves a table on its way out. */
const SERVER = `import { writeFileSync } from 'node:fs'
process.on('message', () => {
  writeFileSync(process.env.QUORVELL_DATA + '/tables/keep.json', '{"id":"keep","name":"Late"}')
  process.exit(0)
})
process.send({ type: 'listening', port: +process.env.PORT })`

let home: string
let dataFolder: string
let shell: FakeShell
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'app-'))
  dataFolder = join(home, 'data')
  mkdirSync(join(dataFolder, 'tables'), { recursive: true })
  mkdirSync(join(home, 'server'))
  writeFileSync(join(home, 'server', 'start.js'), SERVER)
  writeFileSync(join(home, 'package.json'), '{"type": "module"}')
  shell = makeFakeShell({ dataFolder })
  vi.stubEnv('QUORVELL_HOME', dataFolder)
  vi.spyOn(console, 'log').mockReturnValue()
})
afterEach(async () => {
  shell.quit()
  await expect.poll(() => shell.exitCode).not.toBeNull()
  vi.restoreAllMocks()
  vi.unstubAllEnvs()
  rmSync(home, { recursive: true })
})

const installed = { dir: '/app', version: '0.4.0', desktop: '/app/desktop' }

async function start(running: Partial<Running> = {}): Promise<void> {
  await startApp(shell, {
    running: { kind: 'shipped', dir: '/app', version: '0.4.0', why: null, installed, ...running },
    installerVersion: '0.0.0.3',
    scripts: join(home, 'desktop'),
  })
}

async function openLauncher(): Promise<FakePage> {
  await start()
  return pageOf('launcher')
}

function pageOf(window: 'launcher' | 'game'): FakePage {
  const found = shell.windows()[window === 'launcher' ? 0 : 1]
  if (!found) throw new Error(`There is no ${window}.`)
  return found.page
}

const did = (name: string) => shell.did.filter(([each]) => each === name).map(([, ...what]) => what)
const loaded = () => did('load').map(([url]) => url)
/** May change the game systems. */
const ownPage = (address: string) => withEditorKey(address, editorKey(dataFolder))

async function host(launcher: FakePage, gameId?: string) {
  const port = await unusedPort()
  const state = await shell.call('server:start', launcher, { port, gameId })
  expect(state).toMatchObject({ running: true })
  return `http://localhost:${Object(state).port}`
}

test('Host opens the game on its own server, and everything is on the disk before the app ends', async () => {
  const launcher = await openLauncher()
  const origin = await host(launcher, 'Dragon Keep & Co')
  expect(loaded().at(-1)).toBe(ownPage(`${origin}/?game=Dragon+Keep+%26+Co&splash=fold`))
  await host(launcher)
  expect(loaded().at(-1)).toBe(ownPage(`${origin}/?host=&splash=fold`))
  expect(shell.windows()).toHaveLength(2)

  shell.quit()
  expect(shell.exitCode).toBeNull()
  await expect.poll(() => shell.exitCode).toBe(0)
  const backup = join(dataFolder, 'backups', 'autosave', 'keep.json')
  expect(readFileSync(backup, 'utf8')).toContain('Late')
})

test('whoever looks in on somebody else’s table finds back to their own, which runs on', async () => {
  const launcher = await openLauncher()
  const origin = await host(launcher, 'keep')
  const state = () => shell.call('server:state', launcher)
  expect(await state()).toMatchObject({ tableClosed: false })
  await shell.call('game:open', launcher, `http://localhost:${await unusedPort()}/g/K7Q2MX`)
  expect(await state()).toMatchObject({ running: true, tableClosed: true })
  await shell.call('server:start', launcher, { port: Number(new URL(origin).port) })
  expect(loaded().at(-1)).toContain(`${origin}/?game=keep`)
  expect(await state()).toMatchObject({ tableClosed: false })
})

test('a second launch brings the first copy forward and touches nothing', async () => {
  writeFileSync(join(dataFolder, 'tables', 'keep.json'), '{"id":"keep"}')
  shell.lock = async () => false
  await start()
  expect(shell.exitCode).toBe(0)
  expect(shell.windows()).toEqual([])
  expect(readdirSync(dataFolder)).toEqual(['tables'])

  shell = makeFakeShell({ dataFolder })
  await start()
  shell.emit('second-launch')
  expect(shell.did.slice(-2)).toEqual([['restore'], ['focus']])
  expect(shell.windows()).toHaveLength(1)

  await host(pageOf('launcher'))
  shell.windows()[0]?.close()
  shell.emit('second-launch')
  expect(loaded().at(-1)).toContain('launcher')
})

test('whoever opens the app while it still saves gets it once it has ended', async () => {
  await host(await openLauncher())
  shell.quit()
  shell.emit('second-launch')
  expect(did('relaunch')).toHaveLength(1)
})

test('only the launcher is answered, and what fails is written down', async () => {
  const launcher = await openLauncher()
  await host(launcher)
  await expect(shell.call('account:service', pageOf('game'))).rejects.toThrow('Only')
  expect(await shell.call('app:info', launcher)).toMatchObject({ installerVersion: '0.0.0.3' })

  rmSync(join(dataFolder, 'systems'), { recursive: true })
  writeFileSync(join(dataFolder, 'systems'), '')
  await expect(shell.call('systems:folder', launcher)).rejects.toThrow('EEXIST')
  const log = readFileSync(join(dataFolder, 'trouble.log'), 'utf8')
  expect(log).toContain('QV-MAIN-THROW  systems:folder: Error: EEXIST')
})

test('a new game system opens in the editor, which isn’t left with unsaved changes unasked', async () => {
  const launcher = await openLauncher()
  const origin = await host(launcher)
  const made = Object(await shell.call('systems:create', launcher, 'Salt Roads', false))
  expect(made).toMatchObject({ ok: true, id: 'salt-roads' })
  expect(loaded().at(-1)).toBe(ownPage(`${origin}/?edit-system=salt-roads`))
  expect(did('confirmLeaving')).toMatchObject([[{ preset: 1, cancel: 1 }]])
  expect(await shell.call('systems:create', launcher, 'Salt Roads', false)).toMatchObject({
    ok: false,
  })

  await shell.call('systems:open', launcher, made.file)
  const outside = join(dataFolder, 'session.json')
  expect(await shell.call('systems:open', launcher, outside)).toMatchObject({ ok: false })
  expect(did('openPath')).toEqual([[made.file]])
})

test('the game window opens as it was chosen, as far as the screen allows', async () => {
  const launcher = await openLauncher()
  const choose = (id: unknown) => shell.call('window:choose', launcher, id)
  expect(await choose('3840x2160')).toEqual({ ok: false, chosen: 'fit' })
  expect(await choose('1600x900')).toEqual({ ok: true, chosen: '1600x900' })
  await host(launcher)
  expect(shell.did.slice(-2)).toEqual([['contentSize', 1600, 900], ['center']])
})

test('old versions go, and the newest stays when it only couldn’t start this time', async () => {
  for (const version of ['0.3.0', '0.5.0', '0.6.0']) {
    mkdirSync(join(dataFolder, 'versions', version), { recursive: true })
  }
  writeFileSync(join(dataFolder, 'versions.json'), '{"current":"0.5.0"}')
  shell.packaged = true
  await start()
  expect(readdirSync(join(dataFolder, 'versions'))).toEqual(['0.5.0'])
})

test('a version that was changed on the disk isn’t run', async () => {
  const dir = join(dataFolder, 'versions', '0.5.0')
  mkdirSync(dir, { recursive: true })
  await start({ kind: 'downloaded', version: '0.5.0', dir })
  expect(did('question')).toMatchObject([
    [{ message: 'Version 0.5.0 was changed after it was downloaded, so it won’t be run.' }],
  ])
  expect(did('relaunch')).toHaveLength(1)
  expect([shell.exitCode, shell.windows()]).toEqual([0, []])
  expect(existsSync(dir)).toBe(false)
})
