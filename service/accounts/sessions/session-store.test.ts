import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { Secrets } from '../../../ground/secrets/secrets.ts'
import { FileSessionStore, MemorySessionStore } from './session-store.ts'

const DAY = 24 * 60 * 60 * 1000

afterEach(() => void vi.useRealTimers())

test.each([
  { remember: false, used: 'never again', lasts: 7 },
  { remember: false, used: 'daily', lasts: 30 },
  { remember: true, used: 'never again', lasts: 90 },
  { remember: true, used: 'daily', lasts: 365 },
])('a session (remembered: $remember) that is used $used lasts $lasts days', (each) => {
  vi.useFakeTimers()
  const store = new MemorySessionStore()
  const token = store.create('ann', each)
  for (let day = 1; day < each.lasts; day++) {
    vi.advanceTimersByTime(DAY)
    if (each.used === 'daily') expect(store.check(token)).toBe('ann')
  }
  vi.advanceTimersByTime(DAY)
  if (each.used === 'daily') expect(store.check(token)).toBe('ann')
  vi.advanceTimersByTime(1)
  expect(store.check(token)).toBeNull()
})

test('of an account’s hundred sessions the one unused for longest makes way for another', () => {
  vi.useFakeTimers()
  const store = new MemorySessionStore()
  const others = store.create('bea')
  const tokens = Array.from({ length: 100 }, () => {
    vi.advanceTimersByTime(1)
    return store.create('ann')
  })
  vi.advanceTimersByTime(1)
  expect(store.check(tokens[0] ?? null)).toBe('ann')
  store.create('ann')
  const ended = tokens.filter((token) => store.check(token) === null)
  expect(ended).toEqual([tokens[1]])
  expect(store.check(others)).toBe('bea')
})

test('a clock that is months ahead for a minute signs nobody out for good', () => {
  vi.useFakeTimers({ toFake: ['Date', 'performance'] })
  const dir = mkdtempSync(join(tmpdir(), 'sessions-'))
  const secrets = Secrets.ephemeral()
  const store = new FileSessionStore(dir, secrets)
  const token = store.create('ann')
  vi.advanceTimersByTime(DAY)
  const right = Date.now()
  vi.setSystemTime(right + 100 * DAY)
  expect(store.check(token)).toBeNull()
  store.flush()
  const restarted = new FileSessionStore(dir, secrets)
  restarted.create('bea')
  restarted.flush()
  vi.setSystemTime(right)
  expect(new FileSessionStore(dir, secrets).check(token)).toBe('ann')
  rmSync(dir, { recursive: true })
})

test('whoever was thrown out stays out, also when the service crashes the next moment', async () => {
  const dir = mkdtempSync(join(tmpdir(), 'sessions-'))
  const secrets = Secrets.ephemeral()
  const store = new FileSessionStore(dir, secrets, { delayMs: 60_000 })
  const token = store.create('ann')
  await store.writeNow()
  const afterCrash = () => new FileSessionStore(dir, secrets).check(token)
  expect(afterCrash()).toBe('ann')
  store.revokeAll('ann')
  await expect.poll(afterCrash).toBeNull()
  store.flush()
  rmSync(dir, { recursive: true })
})

test('sessions outlive a restart, but not those that ended, and the file opens nobody’s', async () => {
  const dir = mkdtempSync(join(tmpdir(), 'sessions-'))
  const secrets = Secrets.ephemeral()
  const open = (key = secrets) => new FileSessionStore(dir, key, { delayMs: 1 })
  const store = open()
  const [here, there, other] = ['ann', 'ann', 'bea'].map((id) => store.create(id))
  await expect.poll(() => open().check(other ?? null)).toBe('bea')
  store.revokeOthers('ann', here ?? null)
  store.flush()
  const after = open()
  expect([here, there, other].map((token) => after.check(token ?? null))).toEqual([
    'ann',
    null,
    'bea',
  ])
  // Nobody is kept from signing in by a file that can't be read.
  const anew = open(Secrets.ephemeral())
  expect(anew.check(here ?? null)).toBeNull()
  const token = anew.create('ann')
  anew.flush()
  expect(readFileSync(join(dir, 'sessions.json'), 'utf8')).not.toContain(token)
  rmSync(dir, { recursive: true })
})
