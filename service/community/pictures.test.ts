import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Ask, asking } from '../../ground/http/fixtures/asking.ts'
import { record } from '../../ground/input/read.ts'
import { Secrets } from '../../ground/secrets/secrets.ts'
import type { Account } from '../accounts/account.ts'
import { MemoryAccountStore } from '../accounts/account-store.ts'
import { Audit } from '../accounts/staff/audit-log.ts'
import { mountCommunity } from './routes.ts'
import { Community } from './store.ts'

const PNG = '\x89PNG\r\n\x1a\n'

let dir: string
let accounts: MemoryAccountStore
let community: Community
let ask: Ask
let ann: Account | null
/** Whoever the next request comes from; asked once before its body and once after. */
let signedIn: () => Account | null

beforeEach(async () => {
  dir = mkdtempSync(join(tmpdir(), 'pictures-'))
  accounts = new MemoryAccountStore()
  community = new Community(dir, Secrets.ephemeral())
  const wanted = { username: 'Ann', usernameKey: 'ann', email: 'ann@example.org' }
  const { id } = await accounts.create({
    ...wanted,
    passwordHash: '',
    termsVersion: '',
    marketingOptIn: false,
  })
  ann = await accounts.update(id, { emailVerified: true })
  signedIn = () => ann
  const auth = { enabled: true, accounts, accountFromRequest: () => signedIn(), post() {} }
  ask = await asking((_, app) =>
    mountCommunity(app, auth, { community, audit: new Audit(null), tickets: null, discord: null }),
  )
})
afterEach(() => {
  community.flush()
  rmSync(dir, { recursive: true, force: true })
})

const files = () => readdirSync(join(dir, 'avatars')).sort()

function send(kind: 'avatar' | 'banner', start: string, length = 40, type = 'image/png') {
  const bytes = Buffer.alloc(length)
  bytes.write(start, 'latin1')
  return ask(`/api/community/${kind}`, bytes, { headers: { 'Content-Type': type } })
}

test('a picture is shown to everybody as what it is, and a new one leaves nothing of the old', async () => {
  const first = await send('avatar', PNG)
  expect(first).toMatchObject({ status: 200, answer: { ok: true } })
  const avatar = String(record((await send('avatar', 'GIF89a')).answer).avatar)
  const banner = await send('banner', 'GIF89a', 300_000, 'application/octet-stream')
  expect(banner.answer).toMatchObject({ moves: true })
  expect(files()).toHaveLength(2)

  signedIn = () => null
  const shown = await ask(avatar)
  expect(shown.status).toBe(200)
  expect(Object.fromEntries(shown.headers)).toMatchObject({
    'content-type': 'image/gif',
    'x-content-type-options': 'nosniff',
    'content-security-policy': "sandbox; default-src 'none'",
    'cache-control': 'public, max-age=86400, immutable',
  })
  for (const name of ['..%2fcommunity.json', avatar.slice(-24).toUpperCase()]) {
    expect(await ask(`/api/community/avatar/${name}`)).toMatchObject({
      status: 404,
      answer: { error: 'No such picture.' },
    })
  }
  signedIn = () => ann
  expect(await ask('/api/community/avatar/remove', {})).toMatchObject({ answer: { ok: true } })
  expect(files()).toHaveLength(1)
  expect(await ask('/api/community')).toMatchObject({
    answer: { me: { avatar: null, bannerMoves: true } },
  })
})

test('a picture that unfolds is refused, and one that was kept before is shown to nobody', async () => {
  // 23,000 pixels square, in a few bytes.
  const large = Buffer.from('89504e470d0a1a0a0000000d49484452000059d8000059d8', 'hex')
  expect(await send('banner', large.toString('latin1'))).toMatchObject({
    status: 400,
    answer: { error: expect.stringContaining('23,000 × 23,000 pixels') },
  })
  const avatar = String(record((await send('avatar', PNG)).answer).avatar)
  writeFileSync(join(dir, 'avatars', avatar.slice(-24)), large)
  expect((await ask(avatar)).status).toBe(404)
})

test('what isn’t a picture, is too large or comes too often is refused', async () => {
  expect(await send('avatar', PNG, 40, 'text/plain')).toMatchObject({
    status: 415,
    answer: { error: 'Send the picture itself.' },
  })
  const unknown = 'That isn’t a picture we can show. PNG, JPEG, GIF and WebP all work.'
  for (const start of ['<svg xmlns="http://www.w3.org/2000/svg">', '\0\0\0\x1cftypheic']) {
    expect(await send('avatar', start)).toMatchObject({ status: 400, answer: { error: unknown } })
  }
  expect(await send('avatar', PNG, 0)).toMatchObject({
    status: 400,
    answer: { error: 'That upload arrived empty.' },
  })
  expect(await send('avatar', PNG, 300_000)).toMatchObject({ status: 413 })
  for (let sent = 4; sent < 12; sent++) expect((await send('banner', PNG)).status).toBe(200)
  expect(await send('banner', PNG)).toMatchObject({
    status: 429,
    answer: { error: 'That’s a lot of pictures. Give it a few minutes.' },
  })
})

test('a deleted account takes its pictures with it, one that was just arriving too', async () => {
  await send('avatar', PNG)
  await send('banner', PNG)
  const names = files()
  const here = [ann]
  signedIn = () => here.pop() ?? null
  expect(await send('banner', 'GIF89a')).toMatchObject({ status: 401 })
  expect(files()).toEqual(names)
  await accounts.remove(ann?.id ?? '')
  expect(files()).toEqual([])
  expect(readFileSync(join(dir, 'community.json'), 'utf8')).toMatch(/^v1\./)
  expect(community.profile(ann?.id ?? '')).toMatchObject({ avatar: null, banner: null })
})
