// Every way in which a game server is started, and what its host reads when it can't.
import { once } from 'node:events'
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { networkInterfaces, tmpdir } from 'node:os'
import { join } from 'node:path'
import { io } from 'socket.io-client'
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { JoinReply, SeenEntry } from '../protocol/index.ts'
import { type GameServer, launch, startServer } from './game-server.ts'
import { newToken, sitDown } from './player.ts'

let data: string
const running: GameServer[] = []

beforeEach(() => {
  data = mkdtempSync(join(tmpdir(), 'start-'))
})
afterEach(async () => {
  for (const server of running.splice(0)) await server.kill()
  rmSync(data, { recursive: true, force: true })
})

async function start(options: Parameters<typeof startServer>[0] = {}): Promise<GameServer> {
  const server = await startServer({ data, ...options })
  running.push(server)
  return server
}

const controlFile = () => join(data, 'host-control.json')

async function get(url: string): Promise<unknown> {
  return (await fetch(url)).json()
}

async function post(url: string, body: object): Promise<{ status: number; answer: unknown }> {
  const response = await fetch(url, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  })
  return { status: response.status, answer: await response.json() }
}

test('started by hand, it says where to play, and a signal stops it', async () => {
  const server = await start({ channel: false })
  expect(server.printed()).toMatch(`  On this machine:  http://localhost:${server.port}/#editor=`)
  expect(server.printed()).toContain('  Rulesets loaded:  fantasy-d20, kessary, srd-5-2\n')
  const { port } = server
  expect(await get(`${server.url}/api/status`)).toMatchObject({ ok: true, app: 'quorvell', port })

  // Nothing would start it again, so nobody may ask it to restart.
  expect(existsSync(controlFile())).toBe(false)
  expect((await post(`${server.url}/api/restart`, {})).status).toBe(404)
  server.child.kill('SIGINT')
  expect(await server.ended).toBe(0)
})

test('the app that starts it hears its addresses, and stops it without losing a word', async () => {
  const server = await start({ env: { QUORVELL_HOST_TIER: 'pro' } })
  const { port } = server
  expect(server.messages).toEqual([
    expect.objectContaining({ type: 'listening', port, local: `http://localhost:${port}` }),
  ])
  const ada = await sitDown(server.url, 'Ada')
  ada.say('chat', { text: 'One last thing.' })
  await ada.until(() => ada.lines().some(({ type }) => type === 'chat'))
  server.child.send('shutdown')
  server.child.send('shutdown')
  expect(await server.ended).toBe(0)

  const again = await start()
  const back = await sitDown(again.url, 'Ada', { token: ada.token })
  expect(back.reply.history).toContainEqual(expect.objectContaining({ text: 'One last thing.' }))
  expect(back.reply.you).toMatchObject({ id: ada.reply.you.id, isGM: true })
  back.close()
})

test('the game goes on when the app that started it is gone', async () => {
  const server = await startServer({ data })
  const ann = await sitDown(server.url, 'Ann')
  const bo = await sitDown(server.url, 'Bo')
  server.child.disconnect()
  for (const stream of [server.child.stdout, server.child.stderr]) stream?.destroy()
  // Each of them is a line that nobody reads.
  for (let report = 0; report < 5; report++) {
    expect(await bo.ask('report', { seatId: ann.reply.you.id })).toMatchObject({ ok: true })
  }
  const exit = once(server.child, 'exit')
  server.child.kill('SIGTERM')
  expect(await exit).toEqual([0, null])
})

test('under a supervisor it restarts after a notice, and everybody comes back by themselves', async () => {
  // A minute takes 20 ms.
  const env = { QUORVELL_CHILD: '1', QUORVELL_RESTART_SCALE: String(1 / 3000) }
  const first = await start({ env })
  const control = JSON.parse(readFileSync(controlFile(), 'utf8'))
  expect(control).toMatchObject({ port: first.port, pid: first.child.pid })

  const token = newToken()
  const seats: string[] = []
  const read: string[] = []
  const page = io(first.url, { transports: ['websocket'], reconnectionDelay: 50 })
  page.on('event', (line: SeenEntry) => line.type === 'system' && read.push(line.text))
  const seated = (times: number) => expect.poll(() => seats.length).toBe(times)
  page.on('connect', async () => {
    const reply: JoinReply = await page.emitWithAck('join', { name: 'Ada', token })
    seats.push(reply.you.id)
  })
  await seated(1)

  const wrong = { key: `${control.key.slice(0, -1)}!` }
  expect((await post(`${first.url}/api/restart`, wrong)).status).toBe(404)
  // Whatever this computer is called there.
  const restart = `http://0.0.0.0:${first.port}/api/restart`
  const asked = await post(restart, { key: control.key, minutes: '10' })
  expect(asked.answer).toMatchObject({ ok: true, immediate: false, people: 1 })
  expect(await first.ended).toBe(75)
  expect(existsSync(controlFile())).toBe(false)
  expect(read).toEqual([
    'Ada joined the table.',
    'Quorvell is updating. The server restarts in 10 minutes — you will be reconnected automatically, and nothing is lost.',
    'The server restarts in 5 minutes.',
    'The server restarts in 1 minute.',
    'Restarting now — back in a moment.',
  ])

  const second = await start({ env, port: first.port })
  await seated(2)
  expect(seats[1]).toBe(seats[0])
  expect(await get(`${second.url}/api/games`)).toMatchObject({
    games: [{ name: "Ada's Game" }, { name: 'Realm of Tutorial' }],
  })

  // Every game can be stopped at once; then nobody plays, and a restart needs no notice.
  const kicked = new Promise((resolve) => page.once('kicked', resolve))
  const { key } = JSON.parse(readFileSync(controlFile(), 'utf8'))
  const stopped = await post(`${second.url}/api/games/stop-all`, { key, reason: 'maintenance' })
  expect(stopped.answer).toEqual({ ok: true, stopped: 2, people: 1 })
  expect(await kicked).toEqual({
    kind: 'ended',
    reason:
      'This session was ended by Quorvell staff: maintenance. Nothing was lost — the game is saved and the GM can host it again.',
  })
  expect(await get(`${second.url}/api/games`)).toMatchObject({
    games: [{ name: 'Realm of Tutorial' }],
  })
  page.close()
  const now = await post(`${second.url}/api/restart`, { key })
  expect(now.answer).toMatchObject({ ok: true, immediate: true, people: 0 })
  expect(await second.ended).toBe(75)
})

test.each([
  ['shutdown', 1],
  [{ type: 'restart' }, 75],
])(
  'a game that can’t be saved is told to its GM alone, and ends %j with %i',
  async (asked, code) => {
    const server = await start({ env: { QUORVELL_GRACE_MS: '1' } })
    const [ann, bo] = [await sitDown(server.url, 'Ann'), await sitDown(server.url, 'Bo')]
    const tables = join(data, 'tables')
    rmSync(tables, { recursive: true, force: true })
    writeFileSync(tables, 'in the way')
    const heard = ({ lines }: typeof ann) =>
      lines().filter((line) => 'text' in line && line.text.includes('isn’t being saved')).length
    ann.say('chat', { text: 'Is this kept?' })
    await ann.until(() => heard(ann) === 1)
    expect(heard(bo)).toBe(0)
    for (const { socket } of [ann, bo]) socket.disconnect()
    await expect.poll(() => get(`${server.url}/api/games`)).toEqual({ games: [] })
    server.child.send(asked)
    expect(await server.ended).toBe(code)
    expect(server.printed()).toContain('Stopped without saving table "table-1"')
  },
)

test('accounts asked for by a settings file are waited for, unless the starter for a preview runs', async () => {
  const accounts = { mode: 'on', dir: '/locked' }
  writeFileSync(join(data, 'quorvell.local.json'), JSON.stringify({ accounts }))
  const waiting = { type: 'accounts-waiting', dir: '/locked' }
  const supervised = { QUORVELL_CHILD: '1' }
  const guests = await start({ env: supervised })
  expect(guests.messages).toContainEqual(waiting)
  // What the supervisor sends once the accounts can be read.
  guests.child.send({ type: 'restart', reason: 'the accounts' })
  expect(await guests.ended).toBe(75)
  const preview = await start({ env: supervised, node: ['build/server/preview-accounts.js'] })
  expect(preview.messages).not.toContainEqual(waiting)
  await expect(sitDown(preview.url, 'Ada')).rejects.toThrow('Sign in to host a new table')
})

const hasBoth = Object.values(networkInterfaces()).some((all) =>
  all?.some(({ address }) => address === '::1'),
)

test.runIf(hasBoth)(
  '“localhost” is answered at whichever address a browser tries first, until the server ends',
  async () => {
    const { child, port, ended } = await start()
    for (const host of ['127.0.0.1', '[::1]']) {
      expect(await get(`http://${host}:${port}/api/status`)).toMatchObject({ app: 'quorvell' })
    }
    child.send('shutdown')
    expect(await ended).toBe(0)
  },
)

const loading = (script: string) => [
  '--import',
  `data:text/javascript,${encodeURIComponent(script)}`,
]

const LOCKED = `import fs, { constants } from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
fs.accessSync = (_, mode) => { if (mode === constants.W_OK) throw new Error('EACCES') }
syncBuiltinESMExports()`

test.each([
  ['a service', { QUORVELL_CHILD: '1' }, []],
  ['a copy that nothing can be written to', {}, loading(LOCKED)],
])(
  '%s comes back as it was built, whatever setting of its pages has changed',
  async (_, env, first) => {
    const changed = { ...env, QUORVELL_SERVICE: 'https://changed.example' }
    const { printed } = await start({ env: changed, node: [...first, 'tools/start.mjs'] })
    expect(printed()).not.toContain('Building')
  },
)

test('a host reads in one sentence why the server can’t start and what to do', async () => {
  const taken = await start()
  const message = `Port ${taken.port} is already in use. Another copy of the server may be running.`
  for (const folder of [data, join(data, 'beside')]) {
    const second = await launch({ data: folder, port: taken.port })
    expect(await second.ended).toBe(1)
    expect(second.messages).toEqual([{ type: 'error', message }])
    expect(second.printed()).toBe(
      `  Server error: ${message}\n  Use the one that is running, or stop it, or choose another port with PORT.\n`,
    )
  }

  const open = `The games in ${data} are already open on another server, at ${taken.url.replace('127.0.0.1', 'localhost')}.`
  const third = await launch({ data })
  expect(await third.ended).toBe(1)
  expect(third.messages).toEqual([{ type: 'error', message: open }])
  expect(third.printed()).toContain('Use that one, or stop it.')
  await taken.kill()
  await start()

  writeFileSync(join(data, 'file'), '')
  const locked = await launch({ data: join(data, 'file'), channel: false })
  expect(await locked.ended).toBe(1)
  expect(locked.printed()).toMatch(
    /^ {2}Server error: Games can’t be saved in .+ QUORVELL_DATA\.\n$/,
  )

  const noPort = await launch({ data: join(data, 'beside'), port: 99_999, channel: false })
  expect(await noPort.ended).toBe(1)
  expect(noPort.printed()).toMatch(/^ {2}Server error: .*65536.*\n$/)

  const older = `Object.defineProperty(process, 'versions', { value: { node: '18.20.1' } })`
  const old = await launch({
    data,
    channel: false,
    node: [...loading(older), 'tools/start.mjs'],
  })
  expect(await old.ended).toBe(1)
  expect(old.printed().trim()).toMatch(
    /^Quorvell needs Node [\d.]+ or newer, and this is 18\.20\.1\. Install/,
  )
})

test('the public service goes on where no game can be saved, and says so', async () => {
  writeFileSync(join(data, 'tables'), '')
  const service = await start({ env: { QUORVELL_CHILD: '1' } })
  expect(service.printed()).toContain(`  Games can’t be saved in ${join(data, 'tables')}: `)
  expect(await get(`${service.url}/api/status`)).toMatchObject({ ok: true })
})
