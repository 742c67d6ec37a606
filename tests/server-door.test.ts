// Who gets in, from where, and what the server says about itself.
import { request } from 'node:http'
import { afterAll, beforeAll, expect, test } from 'vitest'
import WebSocket from 'ws'
import { type GameServer, removeData, startServer } from './game-server.ts'
import { connect, newToken, sitDown } from './player.ts'

let server: GameServer
beforeAll(async () => {
  server = await startServer({ env: { QUORVELL_RELAY_SECRET: 'secret-of-the-app' } })
})
afterAll(async () => {
  await server.stop()
  removeData(server)
})

async function ask(path: string, options?: RequestInit) {
  const response = await fetch(server.url + path, options)
  return { status: response.status, body: await response.text() }
}

test('only pages of this server, and programs, open a table connection', async () => {
  const opens = (origin?: string) =>
    new Promise<boolean>((resolve) => {
      const address = `ws://127.0.0.1:${server.port}/socket.io/?EIO=4&transport=websocket`
      const socket = new WebSocket(address, origin === undefined ? {} : { origin })
      socket.on('open', () => resolve(true)).on('error', () => resolve(false))
      socket.on('open', () => socket.close())
    })
  const answers = [
    [undefined, true],
    [`http://127.0.0.1:${server.port}`, true],
    [`http://127.0.0.1:${server.port + 1}`, false],
    ['http://elsewhere.example', false],
    ['null', false],
  ] as const
  for (const [origin, open] of answers)
    expect([origin, await opens(origin)]).toEqual([origin, open])
})

async function joinWith(relay: unknown, roomId = 'locked') {
  const socket = connect(server.url)
  socket.auth = { relay }
  socket.disconnect().connect()
  const wanted = { roomId, name: `Bo ${relay}`, token: newToken() }
  const answer = await socket.timeout(15_000).emitWithAck('join', wanted)
  socket.disconnect()
  return answer
}

test('a player sent by the app with the game’s code is never asked for the password', async () => {
  await sitDown(server.url, 'Ann', { roomId: 'locked', password: 'open' })
  expect(await joinWith('guess')).toMatchObject({ error: { code: 'password' } })
  expect(await joinWith('')).toMatchObject({ error: { code: 'password' } })
  expect(await joinWith('secret-of-the-app')).toMatchObject({ you: { isGM: false } })
})

test('who came by the code can’t fill the host’s disk with new tables', async () => {
  const open = (place: number) => joinWith('secret-of-the-app', `new ${place}`)
  const answers = await Promise.all(Array.from({ length: 70 }, (_, place) => open(place)))
  expect(answers.filter(({ error }) => error?.code === 'busy')).toHaveLength(6)
  expect(await joinWith('', 'new at home')).toMatchObject({ you: { isGM: true } })
})

test.each(['x-forwarded-for', 'cf-connecting-ip', 'cf-ray'])(
  'a request with %s comes from outside, and learns no addresses',
  async (header) => {
    const headers = { [header]: '203.0.113.7' }
    expect((await ask('/api/status')).body).toContain(`"port":${server.port}`)
    expect((await ask('/api/status', { headers })).body).not.toContain('"port"')
    expect(await ask('/api/systems/reload', { method: 'POST', headers })).toEqual({
      status: 403,
      body: '{"error":"Only the host can reload rulesets."}',
    })
  },
)

/** Under a name of its own for the server, which `fetch` doesn't allow. */
function askAs(path: string, method: string, headers: Record<string, string>): Promise<string> {
  return new Promise((resolve) => {
    request({ port: server.port, path, method, headers }, async (response) => {
      let body = `${response.statusCode} `
      for await (const part of response) body += part
      resolve(body)
    }).end()
  })
}

test.each([
  ['localhost', undefined, true],
  ['127.0.0.1', 'http://127.0.0.1', true],
  ['[::1]', undefined, true],
  ['localhost', 'http://127.0.0.1', false],
  ['localhost', 'http://elsewhere.example', false],
  ['localhost', 'null', false],
  // Another site's name that was pointed at this computer.
  ['elsewhere.example', 'http://elsewhere.example', false],
  ['localhost.elsewhere.example', undefined, false],
])('what is for this computer alone, asked as %s by a page of %s: %s', async (name, site, may) => {
  const host = `${name}:${server.port}`
  const headers = {
    host,
    ...(site && { origin: site === 'null' ? site : `${site}:${server.port}` }),
  }
  expect((await askAs('/api/status', 'GET', headers)).includes('"port"')).toBe(may)
  // What a page sends names its site, so without one a program asks.
  const mayReload = may || site === undefined
  const reloaded = await askAs('/api/systems/reload', 'POST', headers)
  expect(reloaded).toMatch(mayReload ? /^200 / : /^403 /)
})

test('the list of games shows those that are on and want to be seen', async () => {
  const players = [
    await sitDown(server.url, 'Ann', { roomId: 'hidden', gameName: 'Hidden', listed: false }),
    await sitDown(server.url, 'Ann', { roomId: 'full', gameName: 'Full', password: 'open' }),
    await sitDown(server.url, 'Bo', { roomId: 'small', gameName: 'Small' }),
    await sitDown(server.url, 'Cy', { roomId: 'small' }),
  ]
  const left = await sitDown(server.url, 'Di', { roomId: 'left', gameName: 'Left' })
  left.say('leave')
  expect(await left.ask('gm:party')).toHaveProperty('error')
  const { body } = await ask('/api/games')
  const games: { name: string }[] = JSON.parse(body).games
  expect(games.filter(({ name }) => name !== "Ann's Game")).toMatchObject([
    { name: 'Small', gm: 'Bo', players: 2, online: 2, locked: false, system: 'Fantasy d20' },
    { name: 'Full', gm: 'Ann', players: 1, online: 1, locked: true },
  ])
  expect(await left.ask('games:list')).toEqual({ games })
  for (const { token } of players) expect(body).not.toContain(token)
})

test('a plea for help is taken, until somebody sends too many', async () => {
  const send = (sent: object) =>
    ask('/api/support', {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify(sent),
    })
  const good = { body: 'The map stays dark.', email: 'ann@example.org' }
  expect((await send({ ...good, body: 'Help!' })).body).toMatch('Tell us a bit more')
  expect((await send({ ...good, email: 'ann' })).body).toMatch('We need an address')
  for (let sent = 0; sent < 5; sent++) {
    expect((await send(good)).body).toMatch(/^\{"ok":true,"id":"T-[A-HJ-NP-Z2-9]{5}"\}$/)
  }
  expect(await send(good)).toMatchObject({ status: 429 })
  expect(server.printed()).toMatch(/ {2}Support: T-\w{5} from a•••@example\.org\n/)
})

test('a GM without a membership reads where to get one for music of their own', async () => {
  const gm = await sitDown(server.url, 'Ann', { roomId: 'quiet' })
  const answer = await ask('/api/tables/quiet/music', {
    method: 'POST',
    headers: { 'x-seat-token': gm.token },
    body: 'OggS',
  })
  expect(answer).toMatchObject({ status: 403, body: expect.stringContaining('"upgrade":true') })
})
