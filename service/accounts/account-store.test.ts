import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Secrets } from '../../ground/secrets/secrets.ts'
import type { NewAccount } from './account.ts'
import { FileAccountStore, MemoryAccountStore } from './account-store.ts'

let dir: string
beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'accounts-'))
})
afterEach(() => rmSync(dir, { recursive: true, force: true }))

const held = () => readFileSync(join(dir, 'accounts.json'), 'utf8')

const wanted = (username: string): NewAccount => ({
  username,
  usernameKey: username.toLowerCase(),
  email: `${username.toLowerCase()}@example.org`,
  passwordHash: 'scrypt$…',
  termsVersion: '1',
  marketingOptIn: false,
})

test('whoever was answered is still there when the server is killed, and the file names nobody', async () => {
  const secrets = Secrets.ephemeral()
  const store = new FileAccountStore(dir, secrets)
  const [ann, bea] = [await store.create(wanted('Ann')), await store.create(wanted('Bea'))]
  await Promise.all([
    store.update(ann.id, { tier: 'pro' }),
    store.update(ann.id, { emailVerified: true }),
  ])
  await store.remove(bea.id)
  const after = new FileAccountStore(dir, secrets)
  expect(after.all()).toEqual(store.all())
  expect(after.all()).toMatchObject([{ id: ann.id, tier: 'pro', emailVerified: true, admin: true }])
  expect(held()).not.toContain('example.org')
})

test('an account that couldn’t be written leaves its name to whoever tries again', async () => {
  const store = new FileAccountStore(dir, Secrets.ephemeral())
  rmSync(dir, { recursive: true })
  writeFileSync(dir, 'in the way')
  await expect(store.create(wanted('Ann'))).rejects.toThrow()
  expect(store.all()).toEqual([])
  rmSync(dir)
  expect(await store.create(wanted('Ann'))).toMatchObject({ username: 'Ann', admin: true })
})

test('accounts under another key stop the start, and stay as they are', async () => {
  await new FileAccountStore(dir, Secrets.ephemeral()).create(wanted('Ann'))
  const before = held()
  expect(() => new FileAccountStore(dir, Secrets.ephemeral())).toThrow(/not the one they were/)
  expect(held()).toBe(before)
})

test('accounts written by hand are filled in and sealed at once; a slip in one stops the start', () => {
  const file = join(dir, 'accounts.json')
  const createdAt = '2024-02-03T00:00:00.000Z'
  const ann = { id: 'a', username: 'Ann', email: 'ann@example.org', tier: 'pro', createdAt }
  const cleared = { owns: null, devices: null, subscription: null }
  const begun = {
    terms: { version: '1' },
    address: { line1: '1 Mill Lane', line2: null },
    suspended: { reason: 'Spam.' },
    subscription: { paddleId: 'sub_1' },
    owns: [{ id: 'kessary', kind: 'system', until: null }],
  }
  const bo = { ...ann, ...begun, id: 'b', username: 'Bo' }
  writeFileSync(file, JSON.stringify({ accounts: [{ ...ann, ...cleared }, bo] }))
  const store = new FileAccountStore(dir, Secrets.ephemeral())
  expect(store.findByUsernameKey('ann')).toMatchObject({
    ...ann,
    permissions: [],
    marketingUpdatedAt: createdAt,
  })
  expect(store.findByUsernameKey('bo')).toMatchObject({
    address: { line1: '1 Mill Lane', line2: '' },
    suspended: { until: null, reason: 'Spam.' },
    subscription: { paddleId: 'sub_1', tier: 'pro', status: 'active' },
    owns: [{ id: 'kessary', kind: 'system' }],
  })
  expect(held()).toMatch(/^v1\./)

  const slip = JSON.stringify({ accounts: [ann, { ...ann, id: 'b', username: 'Bo', tier: 'Pro' }] })
  for (const [written, said] of [
    [slip, '“Bo”'],
    [slip.replace('[', '[,'), 'isn’t valid JSON'],
  ] as const) {
    writeFileSync(file, written)
    expect(() => new FileAccountStore(dir, Secrets.ephemeral())).toThrow(
      expect.objectContaining({ message: expect.stringContaining(said), plain: true }),
    )
    expect(held()).toBe(written)
  }
})

test('of two who want one name one gets it, and rooms hear of every change and end', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const store = new MemoryAccountStore()
  const both = await Promise.allSettled([store.create(wanted('Ann')), store.create(wanted('ANN'))])
  expect(both.map(({ status }) => status)).toEqual(['fulfilled', 'rejected'])
  const [ann] = store.all()
  const heard: unknown[] = []
  const broken = () => {
    throw new Error('broken')
  }
  store.onUpdate(broken)
  store.onUpdate(({ tier }, changes) => heard.push([tier, changes]))
  store.onRemove(broken)
  store.onRemove(async ({ id }) => void heard.push(store.peek(id)?.username))
  await store.update(ann?.id ?? '', { tier: 'elite' })
  await store.remove(ann?.id ?? '')
  expect(heard).toEqual([['elite', { tier: 'elite' }], 'Ann'])
  expect(store.all()).toEqual([])
})
