// What people bring to a table and take away from it, over the addresses that their pages use.
import { existsSync, mkdtempSync, rmSync } from 'node:fs'
import { request } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { folderFor } from '../ground/files/file-names.ts'
import { record, text } from '../ground/input/read.ts'
import { type GameServer, startServer } from './game-server.ts'
import { newToken, type Player, sitDown } from './player.ts'

const PNG = Buffer.from('\x89PNG\r\n\x1a\n and the rest of a picture', 'latin1')
const OGG = Buffer.from('OggS and the rest of a track')
const ID = 'Dragon Keep'
const PATH = `/api/tables/${encodeURIComponent(ID)}`

const home = mkdtempSync(join(tmpdir(), 'files-'))
/** As the desktop app's lies, on some systems. */
const data = join(home, '.config', 'quorvell')
let server: GameServer
let ann: Player
let bo: Player

beforeAll(async () => {
  server = await startServer({ data, env: { QUORVELL_HOST_TIER: 'pro' } })
  ann = await sitDown(server.url, 'Ann', { roomId: ID })
  bo = await sitDown(server.url, 'Bo', { roomId: ID })
})
afterAll(async () => {
  await server.stop()
  rmSync(home, { recursive: true })
})

interface Answer {
  status: number
  headers: Record<string, string>
  bytes: Buffer
  /** What a JSON answer holds. */
  said: Record<string, unknown>
}

async function ask(path: string, options?: RequestInit): Promise<Answer> {
  const response = await fetch(server.url + path, options)
  const headers = Object.fromEntries(response.headers)
  const bytes = Buffer.from(await response.arrayBuffer())
  const isJson = headers['content-type']?.includes('json')
  const said = isJson ? record(JSON.parse(bytes.toString())) : {}
  return { status: response.status, headers, bytes, said }
}

function upload(kind: string, token: string, body: Buffer): Promise<Answer> {
  const headers = { 'x-seat-token': token, 'x-file-name': 'Old%20m%C3%A1p.png' }
  return ask(`${PATH}/${kind}`, { method: 'POST', headers, body })
}

test('a picture and a track reach everybody, also from a hidden folder and after a restart', async () => {
  const map = await upload('map', ann.token, PNG)
  expect(map.said).toMatchObject({ ok: true, map: { label: 'Old máp.png' } })
  const portrait = await upload('portrait', bo.token, PNG)
  const track = await upload('music', ann.token, OGG)
  expect(track.said).toMatchObject({ ok: true, track: { bytes: OGG.length } })
  const files = [
    [text(record(map.said.map).url), 'image/png', PNG],
    [`${PATH}/image/${portrait.said.portrait}`, 'image/png', PNG],
    [`${PATH}/music/${record(track.said.track).file}`, 'audio/ogg', OGG],
  ] as const
  await bo.until(() => JSON.stringify(bo.last('players')).includes(text(portrait.said.portrait)))

  await server.stop()
  server = await startServer({ data, env: { QUORVELL_HOST_TIER: 'pro' } })
  for (const [path, type, bytes] of files) {
    const served = await ask(path)
    expect(served).toMatchObject({ status: 200, bytes })
    expect(served.headers).toMatchObject({
      'content-type': type,
      'cache-control': 'public, max-age=31536000, immutable',
      'x-content-type-options': 'nosniff',
      'content-security-policy': "default-src 'none'; sandbox",
    })
  }
  // A track starts where everybody else is.
  const part = await ask(files[2][0], { headers: { range: 'bytes=4-7' } })
  expect([part.status, part.bytes.toString()]).toEqual([206, ' and'])
  expect((await ask(`${PATH}/image/map-1-ff.png`)).status).toBe(404)
  expect((await ask(`${PATH}/music/track-1-ff.ogg`)).status).toBe(404)
  ann = await sitDown(server.url, 'Ann', { roomId: ID, token: ann.token })
  bo = await sitDown(server.url, 'Bo', { roomId: ID, token: bo.token })
})

test('only whoever may bring something is let in with it', async () => {
  const cases: [string, string, Buffer, number, string][] = [
    ['portrait', newToken(), PNG, 403, 'Take a seat at this table first.'],
    ['map', bo.token, PNG, 403, 'Only the GM can change the map.'],
    ['music', bo.token, OGG, 403, 'Only the GM puts music on the table.'],
    ['portrait', bo.token, Buffer.alloc(0), 400, 'That upload arrived empty.'],
    ['portrait', bo.token, Buffer.alloc(5_000_000), 413, 'That was too large to send.'],
  ]
  for (const [kind, token, bytes, status, error] of cases) {
    expect(await upload(kind, token, bytes)).toMatchObject({ status, said: { error } })
  }
})

test('nothing packed is taken, since a few bytes can unpack to megabytes', async () => {
  const body = gzipSync(Buffer.alloc(1_000_000))
  const headers = { 'x-seat-token': ann.token, 'content-encoding': 'gzip' }
  const json = { ...headers, 'content-type': 'application/json' }
  const refused = { status: 415, said: { error: expect.stringContaining('does not accept') } }
  for (const path of [`${PATH}/portrait`, `${PATH}/map`, '/api/tables/restore']) {
    expect(await ask(path, { method: 'POST', headers, body })).toMatchObject(refused)
  }
  expect(await ask('/api/support', { method: 'POST', headers: json, body })).toMatchObject(refused)
})

test('strangers bring back twenty games an hour and a hundred files of a kind, the host without end', async () => {
  const headers = { 'x-seat-token': ann.token, 'cf-connecting-ip': '203.0.113.7' }
  const sent = async (path: string, times: number, from: Record<string, string>) => {
    const answers: number[] = []
    while (answers.length < times) {
      answers.push((await ask(path, { method: 'POST', headers: from, body: '{' })).status)
    }
    return answers
  }
  for (const [path, most] of [
    ['/api/tables/restore', 20],
    [`${PATH}/portrait`, 100],
    [`${PATH}/map`, 100],
    [`${PATH}/music`, 100],
  ] as const) {
    // None of these can be read, and each is counted all the same.
    expect(await sent(path, most + 2, headers)).toEqual([...Array(most).fill(400), 429, 429])
    expect(await sent(path, 1, { 'x-seat-token': ann.token })).toEqual([400])
  }
})

test('a picture that arrives after its table was deleted does not bring the table back', async () => {
  const gm = await sitDown(server.url, 'Cy', { roomId: 'short-lived', gameName: 'Short' })
  const late = request(`${server.url}/api/tables/short-lived/map`, {
    method: 'POST',
    headers: { 'x-seat-token': gm.token, 'content-length': PNG.length },
  })
  const status = new Promise((resolve) => late.on('response', (from) => resolve(from.statusCode)))
  late.write(PNG.subarray(0, 10))
  // Somebody else is answered meanwhile, so the server has seen the head of the request.
  await ask('/api/games')
  expect(await gm.ask('gm:table:delete', { confirm: 'Short' })).toEqual({ ok: true })
  late.end(PNG.subarray(10))
  expect(await status).toBe(404)
  expect(existsSync(folderFor(join(data, 'tables'), 'short-lived'))).toBe(false)
})

test('a GM takes the table away as a file and brings it back beside the old one', async () => {
  expect((await ask(`${PATH}/backup`, { headers: { 'x-seat-token': bo.token } })).status).toBe(403)
  const backup = await ask(`${PATH}/backup`, { headers: { 'x-seat-token': ann.token } })
  expect(backup.headers['content-disposition']).toMatch(
    /^attachment; filename="ann-s-game-\d{4}-\d\d-\d\d\.quorvell\.json"$/,
  )
  const restore = (body: string, name = 'The%20Keep%2C%20again') =>
    ask('/api/tables/restore', {
      method: 'POST',
      headers: { 'content-type': 'application/json', 'x-table-name': name },
      body,
    })
  // Larger than any other JSON may be.
  const file = backup.bytes.toString() + ' '.repeat(200_000)
  const { said } = await restore(file)
  expect(said).toMatchObject({ ok: true, name: 'The Keep, again', seats: 2, missingImages: [] })
  const { said: moved } = await restore(file.replaceAll(ID, 'Elsewhere'))
  expect(moved.missingImages).toHaveLength(2)
  expect(moved.note).toMatch(/^The game is back\. Its pictures were not in the file/)
  // Before anybody sits there, and under a name that a camera gave it.
  const headers = { 'x-seat-token': ann.token, 'x-file-name': 'Tile_W09.png' }
  const map = { method: 'POST', headers, body: PNG }
  expect(await ask(`/api/tables/${said.id}/map`, map)).toMatchObject({
    said: { ok: true, map: { label: 'New map' } },
  })
  const back = await sitDown(server.url, 'Ann', { roomId: text(said.id), token: ann.token })
  expect(back.reply).toMatchObject({ you: { isGM: true }, room: { name: 'The Keep, again' } })
  expect(back.reply.history.slice(0, -1)).toEqual(ann.reply.history)

  expect(await restore('{')).toMatchObject({
    status: 400,
    said: { error: expect.stringContaining('isn’t readable') },
  })
  const elsewhere = file.replaceAll('fantasy-d20', 'chess')
  expect(await restore(elsewhere)).toMatchObject({
    status: 400,
    said: { error: expect.stringContaining('"chess", which isn\'t installed') },
  })
})

test('a banned player’s picture goes with them, unless a token wears it', async () => {
  const roomId = 'gallery'
  const path = `/api/tables/${roomId}`
  const gm = await sitDown(server.url, 'Ann', { roomId })
  const ban = async (name: string, worn: boolean) => {
    const guest = await sitDown(server.url, name, { roomId })
    const headers = { 'x-seat-token': guest.token }
    const { said } = await ask(`${path}/portrait`, { method: 'POST', headers, body: PNG })
    const art = text(said.portrait)
    if (worn) await gm.ask('map:token:add', { label: name, art })
    await gm.ask('gm:moderate', { action: 'ban', seatId: guest.reply.you.id })
    return art
  }
  const [worn, gone] = [await ban('Di', true), await ban('Ed', false)]
  const stays = (art: string) => existsSync(join(folderFor(join(data, 'tables'), roomId), art))
  await gm.until(() => !stays(gone), 'that the picture went with the next save')
  expect(stays(worn)).toBe(true)
  const type = async (art: string) => (await ask(`${path}/image/${art}`)).headers['content-type']
  expect(await type(gone)).toMatch('text/plain')
  expect(await type(worn)).toBe('image/png')
})

test('a GM plays by their own copy of the largest game, and hears that it changed', async () => {
  const edit = (deed: string, sent: object) =>
    ask(`/api/editor/${deed}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', ...server.mayEdit },
      body: JSON.stringify(sent),
    })
  const { id } = (await edit('copy', { id: 'srd-5-2' })).said
  const gm = await sitDown(server.url, 'Gia', { roomId: 'Own rules', systemId: id })
  const { said } = await ask(`/api/editor/pack/${id}`, { headers: server.mayEdit })
  const pack = { ...record(said.pack), name: 'Salt and Iron' }
  expect((await edit('save', { pack, originalId: id })).said).toMatchObject({ ok: true })
  const news = 'The rules for Salt and Iron were updated.'
  await gm.until(() => JSON.stringify(gm.lines()).includes(news), news)
})
