// A public service with accounts, as whoever runs it starts and loses it.
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type GameServer, launch, startServer } from './game-server.ts'
import { connect, newToken } from './player.ts'

const PASSWORD = 'nine lanterns under the bridge'
const data = mkdtempSync(join(tmpdir(), 'service-'))
const dir = join(data, 'accounts')
const env = { QUORVELL_ACCOUNTS: 'on', QUORVELL_ACCOUNTS_DIR: dir, QUORVELL_PWNED: '0' }

let server: GameServer
beforeAll(async () => {
  mkdirSync(dir)
  server = await startServer({ data, env })
})
afterAll(async () => {
  await server.stop()
  rmSync(data, { recursive: true, force: true })
})

/** Answers the cookies that a browser would keep. */
async function post(address: string, body: object, from: string, Cookie = '') {
  const response = await fetch(`${server.url}/api/auth/${address}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', 'CF-Connecting-IP': from, Cookie },
    body: JSON.stringify(body),
  })
  const cookies = response.headers.getSetCookie().map((cookie) => cookie.split(';')[0])
  return { status: response.status, cookie: cookies.join('; ') }
}

const signUp = (username: string, from: string) => {
  const email = `${username}@example.org`
  const passwords = { password: PASSWORD, passwordConfirm: PASSWORD }
  return post('register', { username, email, ...passwords, acceptTerms: true }, from)
}

test('everybody who was told that they have an account has one after the power fails', async () => {
  const answered: { username: string; from: string; cookie: string }[] = []
  const names = Array.from({ length: 8 }, (_, place) => `member-${place}`)
  const signUps = names.map(async (username, place) => {
    const from = `10.0.0.${place}`
    answered.push({ username, from, cookie: (await signUp(username, from)).cookie })
  })
  const ended = Promise.allSettled(signUps)
  await expect.poll(() => answered.length, { timeout: 20_000 }).toBeGreaterThan(3)
  await server.kill()
  await ended
  server = await startServer({ data, env })
  for (const { username, from, cookie } of answered) {
    const signedIn = await post('login', { login: username, password: PASSWORD }, from, cookie)
    expect([username, signedIn.status]).toEqual([username, 200])
  }
})

test('a member hosts a table once their address is confirmed', async () => {
  const { cookie } = await signUp('ann', '10.0.1.1')
  const host = async () => {
    const socket = connect(server.url)
    socket.disconnect()
    socket.io.opts.extraHeaders = { Cookie: cookie }
    socket.connect()
    const wanted = { name: 'Ann', roomId: 'keep', token: newToken() }
    const answer = await socket.timeout(15_000).emitWithAck('join', wanted)
    socket.disconnect()
    return answer
  }
  expect(await host()).toMatchObject({ error: { code: 'confirm-email' } })
  const outbox = join(dir, 'outbox')
  const mails = readdirSync(outbox).map((name) => readFileSync(join(outbox, name), 'utf8'))
  const mail = mails.find((each) => each.startsWith('To: ann@example.org\n')) ?? ''
  const [, token] = /verify=(\S+)/.exec(mail) ?? []
  expect((await post('verify', { token }, '10.0.1.1')).status).toBe(200)
  expect(await host()).toMatchObject({ you: { isGM: true, tier: 'free' } })
})

test('with another key the service refuses to start, and says why in a sentence', async () => {
  const key = Buffer.alloc(32, 7).toString('base64')
  await server.stop()
  const before = readFileSync(join(dir, 'accounts.json'), 'utf8')
  const other = await launch({ data, env: { ...env, QUORVELL_ACCOUNT_KEY: key } })
  expect(await other.ended).toBe(1)
  expect(other.printed()).toMatch(/\n\n {2}The accounts in \S+ could not be opened .+\.\n\n$/)
  expect(other.printed()).not.toContain(key)
  expect(readFileSync(join(dir, 'accounts.json'), 'utf8')).toBe(before)

  writeFileSync(join(data, 'account-key.json'), '{}')
  const broken = await launch({ data, env })
  expect(await broken.ended).toBe(1)
  expect(broken.printed()).toContain("doesn't contain a 32-byte key.")
})
