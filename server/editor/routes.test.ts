import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Ask, asking } from '../../ground/http/fixtures/asking.ts'
import { record } from '../../ground/input/read.ts'
import { TERMS } from '../../ground/language/terms.ts'
import { packPath, packText, writePackFile } from '../../ground/packs/pack-files.ts'
import { template } from '../../ground/packs/template.ts'
import { EDITOR_KEY_HEADER, markOf } from '../../protocol/index.ts'
import { mayEditWith } from './guard.ts'
import { mountSystemEditor } from './routes.ts'

const KEY = 'the key of this computer'

let home: string
let userDir: string
let builtInDir: string
let host: string | null
let ask: Ask
const reload = vi.fn()
const onSaved = vi.fn()

beforeEach(async () => {
  home = mkdtempSync(join(tmpdir(), 'editor-'))
  userDir = join(home, 'yours')
  builtInDir = join(home, 'built-in')
  host = null
  const send = await asking((_routes, app) => {
    app.use((request, _response, next) => {
      if (host) request.headers.host = host
      next()
    })
    mountSystemEditor(app, { userDir, builtInDir, mayEdit: mayEditWith(KEY), reload, onSaved })
  })
  ask = (address, payload, { headers, ...more } = {}) =>
    send(address, payload, { ...more, headers: { [EDITOR_KEY_HEADER]: KEY, ...headers } })
})
afterEach(() => {
  rmSync(home, { recursive: true })
  vi.clearAllMocks()
})

const game = (id: string, more: object = {}) => ({
  ...template({ id, name: 'Harbour', pool: false }),
  ...more,
})
const makeNew = (name: string, pool: unknown = false) => ask('/api/editor/new', { name, pool })
const save = (pack: unknown, originalId: unknown) => ask('/api/editor/save', { pack, originalId })
const read = async (id: string) => record(record((await ask(`/api/editor/pack/${id}`)).answer).pack)
const own = (name: string) => join(userDir, name)

const PUBLIC = { 'x-forwarded-for': '203.0.113.9' }
const KEYLESS = { [EDITOR_KEY_HEADER]: '' }
const FORM = { 'Content-Type': 'text/plain' }

test.each([
  ['a stranger through the tunnel', null, PUBLIC, 404, 'Not found.'],
  [
    'a stranger through a tunnel that only passes bytes on',
    'localhost',
    KEYLESS,
    404,
    'Not found.',
  ],
  ['a foreign name that leads here', 'evil.example:80', {}, 404, 'Not found.'],
  ['a form', null, FORM, 415, 'Send JSON.'],
  ['a form through the tunnel', null, { ...FORM, ...PUBLIC }, 404, 'Not found.'],
  [
    'a page of another port',
    'localhost:80',
    { origin: 'http://localhost:81' },
    403,
    'That request didn’t come from this page.',
  ],
  ['a page of this server', 'localhost:81', { origin: 'http://localhost:81' }, 200, undefined],
])('%s may not change a game', async (_who, from, headers, status, error) => {
  host = from
  const asked = await ask('/api/editor/new', { name: 'Harbour' }, { headers })
  expect([asked.status, record(asked.answer).error]).toEqual([status, error])
  expect(asked.headers.get('cache-control')).toBe('no-store')
  expect(existsSync(own('harbour.system.json'))).toBe(status === 200)
})

test('strangers learn nothing but that they may not, and nothing they send is read', async () => {
  const allowed = async (headers = {}) => {
    return (await ask('/api/editor/allowed', undefined, { headers })).answer
  }
  expect(await allowed()).toMatchObject({
    allowed: true,
    functions: expect.arrayContaining(['if']),
  })
  for (const headers of [PUBLIC, KEYLESS, { [EDITOR_KEY_HEADER]: `${KEY}!` }]) {
    expect(await allowed(headers)).toMatchObject({ allowed: false })
    expect((await ask('/api/editor/packs', undefined, { headers })).status).toBe(404)
  }
  const large = { pack: 'x'.repeat(6 * 1024 * 1024) }
  expect((await ask('/api/editor/check', large, { headers: PUBLIC })).status).toBe(404)
  expect((await ask('/api/editor/check', large)).status).toBe(413)
})

test('a new game can be read, changed and saved, and only while it works', async () => {
  expect((await makeNew('Night Harbour', true)).answer).toEqual({ ok: true, id: 'night-harbour' })
  const file = own('night-harbour.system.json')
  const pack = await read('night-harbour')
  expect(pack).toMatchObject({ name: 'Night Harbour', dice: { successOn: 5 } })

  const changed = { ...pack, name: 'Day Harbour', more: { kept: true } }
  reload.mockReturnValue('what was loaded')
  expect((await save(changed, 'night-harbour')).answer).toEqual({
    ok: true,
    savedAt: expect.any(Number),
    problems: [],
  })
  expect(readFileSync(file, 'utf8')).toBe(packText(changed))
  expect(onSaved.mock.calls).toEqual([['what was loaded']])

  const broken = { ...pack, skillMod: 'rank +' }
  const wrong = { ...pack, name: TERMS[0]?.term }
  const refusals = [
    await save(null, 'night-harbour'),
    await save({ ...pack, id: 'harbour' }, 'night-harbour'),
    await save(game('harbour'), 'harbour'),
    await save(broken, 'night-harbour'),
    await save(wrong, 'night-harbour'),
  ]
  expect(refusals.map(({ status, answer }) => [status, answer])).toMatchObject([
    [400, { error: 'Nothing to save.' }],
    [400, { error: 'A game’s id can’t change once it exists. Make a copy instead.' }],
    [404, { error: 'That game isn’t one of yours.' }],
    [
      422,
      {
        ok: false,
        error: 'Fix the marked boxes first — nothing was saved.',
        problems: [{ path: 'skillMod', severity: 'error', hint: expect.any(String) }],
      },
    ],
    [422, { error: expect.stringMatching(/^That game name can’t/), problems: [{ path: 'name' }] }],
  ])
  expect(readFileSync(file, 'utf8')).toBe(packText(changed))
  expect(readdirSync(userDir)).toEqual(['night-harbour.system.json'])
})

test('a page that says what it opened replaces nothing that was written since', async () => {
  await makeNew('Harbour')
  const pack = await read('harbour')
  const saveFrom = async (was: unknown, name: string) => {
    const sent = { pack: { ...pack, name }, originalId: 'harbour', was: was && markOf(was) }
    return (await ask('/api/editor/save', sent)).status
  }
  expect(await saveFrom(pack, 'Day Harbour')).toBe(200)
  expect(await saveFrom(pack, 'Night Harbour')).toBe(409)
  expect(await read('harbour')).toMatchObject({ name: 'Day Harbour' })
  expect(await saveFrom({ ...pack, name: 'Day Harbour' }, 'Night Harbour')).toBe(200)
  expect(await saveFrom(undefined, 'Harbour')).toBe(200)
})

test('no new game takes the name of another', async () => {
  writeGame(builtInDir, game('srd-5-2'))
  await makeNew('Harbour')
  const taken = { error: 'You already have a game with that name. Pick another name.' }
  expect(await makeNew('harbour')).toMatchObject({ status: 400, answer: taken })
  expect(await makeNew('SRD 5.2')).toMatchObject({ status: 400, answer: taken })
  expect((await makeNew('???')).answer).toEqual({ error: 'Give the game a name.' })

  // Copied there by hand: no table would ever play it.
  writeGame(userDir, game('srd-5-2'))
  expect((await save(game('srd-5-2'), 'srd-5-2')).answer).toEqual({
    error: expect.stringMatching(/so no table would find yours/),
  })
})

test('a copy brings its monsters, and never lands on anybody’s work', async () => {
  writeGame(builtInDir, game('coast', { version: '3.1.0', more: 7 }))
  writeFileSync(join(builtInDir, 'coast.bestiary.json'), '{"creatures": []}')
  const copy = async (id: string) => (await ask('/api/editor/copy', { id })).answer
  const slip = '{"id": "coast-mine",'
  writeGame(userDir, game('harbour'))
  writeFileSync(own('coast-mine.system.json'), slip)
  writeFileSync(own('coast-mine-2.bestiary.json'), slip)
  writeFileSync(own('renamed.system.json'), '{"id": "coast-mine-3"}')

  expect(await copy('coast')).toEqual({ ok: true, id: 'coast-mine-4' })
  expect(await copy('coast')).toEqual({ ok: true, id: 'coast-mine-5' })
  expect(await read('coast-mine-5')).toEqual(
    game('coast-mine-5', { name: 'Harbour (my version)', version: '0.1.0', more: 7 }),
  )
  expect(readFileSync(own('coast-mine-5.bestiary.json'), 'utf8')).toBe('{"creatures": []}')
  expect(readFileSync(own('coast-mine.system.json'), 'utf8')).toBe(slip)
  expect(readFileSync(own('coast-mine-2.bestiary.json'), 'utf8')).toBe(slip)

  writeFileSync(own('strange.system.json'), '{"id": "../../strange"}')
  for (const id of ['nowhere', '../../strange']) {
    expect(await copy(id)).toEqual({ error: 'No game with that id.' })
  }
  expect(readdirSync(home).sort()).toEqual(['built-in', 'yours'])
})

test('files with a slip are listed, and say what is wrong when they are opened or saved', async () => {
  writeGame(userDir, game('harbour'))
  writeGame(builtInDir, game('coast'))
  for (const folder of [userDir, builtInDir]) writeFileSync(packPath(folder, 'slip'), '{"id":')
  expect((await ask('/api/editor/packs')).answer).toEqual({
    yours: [
      {
        file: own('harbour.system.json'),
        source: 'yours',
        id: 'harbour',
        name: 'Harbour',
        readable: true,
      },
      { file: own('slip.system.json'), source: 'yours', id: null, name: 'slip', readable: false },
    ],
    builtIn: [expect.objectContaining({ id: 'coast', source: 'built-in' })],
  })
  writeFileSync(own('old-slip.system.json'), '{"id": "slip"}')
  const { status, answer } = await ask('/api/editor/pack/slip')
  expect([status, record(answer).error]).toEqual([
    422,
    expect.stringMatching(
      /^This game’s file can’t be read as it is \(slip\.system\.json: .+ \(line 1, column 7\)\)\. Fix it from/,
    ),
  ])
  expect((await save({ id: 'slip' }, 'slip')).answer).toEqual(answer)
  expect((await ask('/api/editor/copy', { id: 'slip' })).answer).toEqual({
    ok: true,
    id: 'slip-mine',
  })
  expect(await ask('/api/editor/pack/coast')).toMatchObject({
    status: 404,
    answer: { error: 'That game isn’t one of yours. Make a copy of it to change it.' },
  })
})

function writeGame(folder: string, pack: { id: string }): void {
  writePackFile(packPath(folder, pack.id), packText(pack))
}
