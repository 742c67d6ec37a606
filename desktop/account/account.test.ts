// The account client against a service that is made up here: what it sends, what it keeps, and when it gives up.
import { existsSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { createServer, type IncomingHttpHeaders, type Server } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { hold } from '../../ground/files/fixtures/hold.ts'
import { LauncherAccount } from './account.ts'

interface Reply {
  status?: number
  cookies?: string[]
  body?: object | string
}

let folder: string
let service: Server
let origin: string
let replies: Reply[]
let asked: { url: string; headers: IncomingHttpHeaders; body: string }[]

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'account-'))
  ;[replies, asked] = [[], []]
  service = createServer(async (request, response) => {
    let body = ''
    for await (const chunk of request) body += chunk
    asked.push({ url: request.url ?? '', headers: request.headers, body })
    const { status = 200, cookies = [], body: answer = { ok: true } } = replies.shift() ?? {}
    response.writeHead(status, { 'Set-Cookie': cookies })
    response.end(typeof answer === 'string' ? answer : JSON.stringify(answer))
  })
  await new Promise<void>((done) => service.listen(0, '127.0.0.1', done))
  const address = service.address()
  origin = `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}`
})
afterEach(() => {
  service.close()
  rmSync(folder, { recursive: true })
})

const file = () => join(folder, 'session.json')
const kept = () => JSON.parse(readFileSync(file(), 'utf8')).jar
const open = () => new LauncherAccount(folder, origin)
const keep = (held: object) => writeFileSync(file(), JSON.stringify(held))

test('a sign-in is kept for the next start, and the password nowhere', async () => {
  const account = open()
  expect(await account.me()).toEqual({ ok: true, account: null })
  expect(asked).toEqual([])

  replies = [
    {
      cookies: [
        'qv_device=d=1; Expires=Wed, 09 Jun 2032 10:18:14 GMT; HttpOnly',
        'qv_session=new%20one; Domain=quorvell.example; Max-Age=2592000',
        '=nameless',
        // Of an older session, on a narrower address.
        'qv_session=; Max-Age=0',
      ],
      body: { account: { username: 'Ann' } },
    },
  ]
  expect(await account.signIn('ann', 'open sesame')).toMatchObject({
    ok: true,
    status: 200,
    account: { username: 'Ann' },
  })
  expect(asked[0]).toMatchObject({ url: '/api/auth/login', headers: { origin } })
  expect(asked[0]?.headers.cookie).toBeUndefined()
  expect(kept()).toEqual({ qv_device: 'd=1', qv_session: 'new%20one' })
  expect(statSync(file()).mode & 0o777).toBe(0o600)
  expect(readFileSync(file(), 'utf8')).not.toContain('sesame')

  hold(file(), 2)
  const later = open()
  expect(later.cookie).toBe('qv_session=new%20one')
  await later.me()
  expect(asked[1]?.headers.cookie).toBe('qv_device=d=1; qv_session=new%20one')
})

test('an older file is read, and a broken one means that nobody is signed in', () => {
  keep({ cookie: 'qv_session=a=b' })
  expect(open().cookie).toBe('qv_session=a=b')
  for (const text of ['{', '[]', '{"jar": 7}', '{"cookie": "none"}']) {
    writeFileSync(file(), text)
    expect(open().cookieHeader()).toBe('')
  }
})

test.each([
  { ends: 'when the service has forgotten it', status: 401, cookies: [] },
  { ends: 'when its cookie is cleared', status: 200, cookies: ['qv_session=x; max-age=0'] },
])('a session ends $ends, and this computer stays known', async ({ status, cookies }) => {
  keep({ jar: { qv_device: 'd', qv_session: 's' } })
  replies = [{ status, cookies }]
  await open().me()
  expect(kept()).toEqual({ qv_device: 'd' })
})

test('without the service everything is a sentence, and signing out still works', async () => {
  keep({ jar: { qv_session: 's' } })
  service.close()
  const account = open()
  const offline = { ok: false, offline: true, error: 'Can’t reach 127.0.0.1.' }
  expect(await account.me()).toEqual(offline)
  expect(await account.startBrowserSignIn()).toEqual({ ok: false, error: offline.error })
  expect(account.cookie).toBe('qv_session=s')
  expect(await account.signOut()).toEqual({ ok: true })
  expect(account.cookie).toBe('')
  expect(kept()).toEqual({})
})

test('whoever leaves for good is signed out, and nothing of it stays on the computer', async () => {
  keep({ jar: { qv_device: 'd', qv_session: 's' } })
  replies = [{ cookies: ['qv_session=; Max-Age=0'], body: { ok: true } }]
  open().forget()
  expect(kept()).toEqual({})
  rmSync(file())
  await expect.poll(() => asked).toHaveLength(1)
  expect(asked[0]).toMatchObject({
    url: '/api/auth/logout',
    headers: { cookie: 'qv_device=d; qv_session=s' },
  })
  await new Promise((later) => setTimeout(later, 50))
  expect(existsSync(file())).toBe(false)
})

test('whoever hosts isn’t kept waiting for a service that doesn’t answer', async () => {
  keep({ jar: { qv_session: 's' } })
  const account = open()
  replies = [{ body: { account: { tier: 'pro' } } }]
  expect(await account.tier()).toBe('pro')
  service.removeAllListeners('request')
  expect(await account.tier(20)).toBe('pro')
  service.closeAllConnections()
})

test('a page in place of an answer is no answer', async () => {
  replies = [{ status: 503, body: '<h1>Hotel</h1>' }]
  expect(await open().config()).toEqual({ ok: false, status: 503 })
})

const STARTED: Reply = { body: { ok: true, pollToken: 'secret', url: 'https://there/sign-in' } }

test.each<{ polls: Reply[]; result: object }>([
  {
    polls: [
      { status: 500 },
      { body: 'Hotel' },
      { body: { ok: true, state: 'ready', account: {} } },
    ],
    result: { ok: true, account: {} },
  },
  {
    polls: [{ body: { ok: true, state: 'waiting' } }, { status: 410, body: '' }],
    result: { ok: false, error: 'That sign-in took too long. Press Sign in again.' },
  },
])('a sign-in in the browser is waited for, whatever comes between: $result', async (run) => {
  const account = open()
  replies = [STARTED, ...run.polls]
  expect(await account.startBrowserSignIn('sign-up')).toEqual({
    ok: true,
    url: 'https://there/sign-in',
  })
  expect(await account.waitForSignIn({ everyMs: 1 })).toEqual(run.result)
  expect(asked).toHaveLength(1 + run.polls.length)
  expect(await account.waitForSignIn()).toMatchObject({
    error: 'Nothing was waiting to be signed in.',
  })
})

test('a cancelled sign-in asks no more, and doesn’t end the next one', async () => {
  const account = open()
  const started = (pollToken: string) => ({ body: { ok: true, pollToken, url: 'https://there' } })
  replies = [started('first'), { body: { ok: true, state: 'waiting' } }]
  await account.startBrowserSignIn()
  let first: Promise<object> | undefined
  await new Promise((onState) => {
    first = account.waitForSignIn({ onState, everyMs: 50 })
  })
  account.cancelBrowserSignIn()
  replies = [started('second'), { body: { ok: true, state: 'ready' } }]
  await account.startBrowserSignIn()
  expect(await first).toMatchObject({ ok: false, cancelled: true })
  expect(await account.waitForSignIn()).toEqual({ ok: true, account: null })
  expect(asked.at(-1)?.body).toBe('{"pollToken":"second"}')
})
