import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { request as ask } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Ask, asking } from '../../ground/http/fixtures/asking.ts'
import { Secrets } from '../../ground/secrets/secrets.ts'
import type { Tier } from '../../protocol/index.ts'
import { Cloud, MAX_FILE } from './cloud.ts'
import { mountCloud } from './routes.ts'

const MB = 1024 * 1024
const secrets = Secrets.ephemeral()
const ann = {
  id: 'ann',
  username: 'Ann',
  email: 'ann@example.org',
  emailVerified: true,
  admin: false,
}

let dir = ''
let cloud: Cloud
let tier: Tier | null = null
let request: Ask

beforeEach(async () => {
  dir = mkdtempSync(join(tmpdir(), 'cloud-'))
  cloud = new Cloud(dir, secrets)
  tier = 'pro'
  const accountFromRequest = () => tier && { ...ann, tier }
  request = await asking((_, app) => {
    mountCloud(app, { enabled: true, accountFromRequest }, cloud)
    app.get('/port', ({ socket }, response) => void response.json(socket.localPort))
  })
})
afterEach(() => {
  vi.restoreAllMocks()
  rmSync(dir, { recursive: true, force: true })
})

const folder = () => cloud.folderFor('ann') ?? ''
const backup = (table: object, more = '') =>
  JSON.stringify({ format: 'quorvell.table', more, table }, null, 2)
const save = (text: string) => request('/api/cloud/save', { backup: text })

/** What the account is said to keep already. */
function keeping(...sizes: number[]) {
  const rows = sizes.map((bytes, index) => {
    const savedAt = new Date(index).toISOString()
    return { id: `old${index}`.padEnd(12, '0'), tableId: `old${index}`, name: '', bytes, savedAt }
  })
  mkdirSync(folder(), { recursive: true })
  writeFileSync(join(folder(), 'index.json'), JSON.stringify(rows))
}

const files = () => cloud.list({ id: 'ann', tier: 'pro' }).files

test('a game comes back as it was sent, and nobody else can read it', async () => {
  const first = backup({ id: 'keep', name: 'Ash & <Embers>: Part 2' }, 'a secret')
  const file = { tableId: 'keep', name: 'Ash & Embers: Part 2', bytes: first.length }
  expect(await save(first)).toMatchObject({ answer: { ok: true, file, replaced: false } })

  await save(backup({ name: '<>' }))
  await save(backup({}))
  const again = backup({ id: 'keep', name: 'Ash & Embers: Part 3' }, 'another secret 🎲')
  expect(await save(again)).toMatchObject({ answer: { ok: true, replaced: true } })
  const { answer } = await request('/api/cloud')
  const names = [{ name: 'Ash & Embers: Part 3' }, { name: 'A game' }, { name: '' }]
  expect(answer).toMatchObject({ ok: true, username: 'Ann', quota: 500 * MB, files: names })

  const id = files()[0]?.id ?? ''
  const { headers, answer: back } = await request(`/api/cloud/file/${id}`)
  expect(headers.get('Content-Disposition')).toContain('"Ash  Embers Part 3.quorvell.json"')
  expect(back).toEqual(JSON.parse(again))
  const kept = readdirSync(folder())
  expect(kept).toHaveLength(4)
  for (const name of kept) expect(readFileSync(join(folder(), name), 'utf8')).toMatch(/^v1\.[^ ]+$/)

  for (const each of files()) await request('/api/cloud/delete', { id: each.id })
  expect(readdirSync(join(dir, 'cloud'))).toEqual([])
})

const small = backup({ id: 'new' })
const largest = backup({ id: 'new' }, 'x'.repeat(MAX_FILE - backup({ id: 'new' }).length))

test.each<[what: string, tier: Tier | null, text: string, kept: number[], answer: object]>([
  ['the largest game', 'pro', largest, [], { status: 200 }],
  ['a larger one', 'pro', `${largest} `, [], { status: 400 }],
  ['what fills the room', 'pro', small, [500 * MB - small.length], { status: 200 }],
  ['what is a byte too much', 'pro', small, [500 * MB - small.length + 1], { status: 402 }],
  ['something else', 'pro', '{"format":"quorvell.table"}', [], { status: 400 }],
  ['anything, without a membership', 'free', '{', [], { answer: { upgrade: true } }],
  ['anything, signed out', null, small, [], { status: 401 }],
])('%s is answered as it should be', async (_what, whose, text, kept, answer) => {
  keeping(...kept)
  tier = whose
  expect(await save(text)).toMatchObject(answer)
})

test('nothing large is taken in from a stranger', async () => {
  tier = null
  const port = Number((await request('/port')).answer)
  const headers = { 'Content-Type': 'application/json', 'Content-Length': 25 * MB }
  const sent = ask({ port, path: '/api/cloud/save', method: 'POST', headers })
  sent.on('error', () => {}).flushHeaders()
  const status = await new Promise((answered) => {
    sent.once('response', ({ statusCode }) => answered(statusCode))
  })
  sent.destroy()
  expect(status).toBe(401)
})

test('whoever asks for large games and takes none in fills no memory, and keeps nobody waiting', async () => {
  // More than a connection holds by itself.
  const large = backup({ id: 'new' }, 'x'.repeat(10 * MB))
  await save(large)
  const path = `/api/cloud/file/${files()[0]?.id}`
  const port = Number((await request('/port')).answer)
  const read = vi.spyOn(cloud, 'read')
  const before = process.memoryUsage().arrayBuffers
  const asked = Array.from({ length: 40 }, () => ask({ port, path }).on('error', () => {}))
  const answered = asked.slice(0, 8).map((each) => {
    each.end()
    return new Promise((begun) => each.once('response', begun))
  })
  await Promise.all(answered)
  expect((process.memoryUsage().arrayBuffers - before) / MB).toBeLessThan(25)

  // These are gone before their turn.
  for (const each of asked.slice(8)) each.end()
  await request('/api/cloud')
  for (const each of asked) each.destroy()
  expect((await request(path)).answer).toEqual(JSON.parse(large))
  // One may have been under way.
  expect(read.mock.calls.length).toBeLessThanOrEqual(10)
})

test('games that an account sends at once are all kept, also while another one is stuck on its way', async () => {
  const port = Number((await request('/port')).answer)
  const headers = { 'Content-Type': 'application/json', Expect: '100-continue' }
  const stuck = ask({ port, path: '/api/cloud/save', method: 'POST', headers })
  stuck.on('error', () => {}).flushHeaders()
  await new Promise((heard) => stuck.once('continue', heard))
  const sent = await Promise.all([save(small), save(small), save(backup({ id: 'other' }))])
  sent.push(await save(small))
  stuck.destroy()
  expect(sent.map(({ status }) => status)).toEqual([200, 200, 200, 200])
  expect(files()).toHaveLength(2)
})

test('no failure costs a save that was there', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  await save(backup({ id: 'old' }))
  const list = join(folder(), 'index.json')
  const saves = () => readdirSync(folder()).filter((name) => /^\w{12}\.json$/.test(name))

  // As while a sync client holds it.
  renameSync(list, `${list}.held`)
  mkdirSync(list)
  expect(await save(small)).toMatchObject({ status: 503 })
  expect(await request('/api/cloud')).toMatchObject({ answer: { unavailable: expect.anything() } })
  rmSync(list, { recursive: true })
  renameSync(`${list}.held`, list)
  expect(files()).toMatchObject([{ tableId: 'old' }])

  // A broken list names nothing, but what it named stays for a person.
  writeFileSync(list, 'v1.a.b.c')
  expect(await save(small)).toMatchObject({ status: 200 })
  expect(files()).toMatchObject([{ tableId: 'new' }])
  await request('/api/cloud/delete', { id: files()[0]?.id })
  expect(saves()).toHaveLength(1)
})

test('an empty file that a synced drive left isn’t handed out as a game', async () => {
  await save(small)
  const id = files()[0]?.id ?? ''
  writeFileSync(join(folder(), `${id}.json`), '')
  expect(await request(`/api/cloud/file/${id}`)).toMatchObject({ status: 404 })
})

test('an account that is deleted leaves nothing, not even what was on its way', async () => {
  await save(small)
  const late = save(backup({ id: 'late' }))
  await new Promise((soon) => setTimeout(soon, 20))
  cloud.forget('ann')
  expect(await late).toMatchObject({ status: 401 })
  expect(readdirSync(join(dir, 'cloud'))).toEqual([])
})

test('while the drive is away, everybody is told so and nothing is written elsewhere', async () => {
  cloud = new Cloud(dir, secrets, { at: join(dir, 'drive') })
  expect(await cloud.save({ id: 'ann', tier: 'free' }, Buffer.from('{}'))).toMatchObject({
    error: expect.stringContaining('isn’t there'),
  })
  expect(cloud.list({ id: 'ann', tier: 'pro' })).toMatchObject({ quota: 0, files: [] })
  expect(existsSync(join(dir, 'drive'))).toBe(false)
})
