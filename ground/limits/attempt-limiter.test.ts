import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AttemptLimiter } from './attempt-limiter.ts'

const MINUTE = 60_000

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('each lock of a key is twice as long, up to a ceiling, and others are let in', () => {
  const limiter = new AttemptLimiter({ max: 2, windowMs: 60 * MINUTE, lockMs: 4 * MINUTE })
  const locks = [1, 2, 3, 4].map(() => {
    limiter.fail('guesser')
    expect(limiter.wait('guesser')).toBe(0)
    limiter.fail('guesser')
    const wait = limiter.wait('guesser')
    vi.advanceTimersByTime(wait)
    return wait / MINUTE
  })
  expect(locks).toEqual([4, 8, 15, 15])
  expect(limiter.wait('somebody else')).toBe(0)
})

test('attempts long ago don’t count', () => {
  const limiter = new AttemptLimiter({ max: 2, windowMs: MINUTE })
  limiter.fail('slow')
  vi.advanceTimersByTime(MINUTE)
  limiter.fail('slow')
  expect(limiter.wait('slow')).toBe(0)
})

test('a flood is forgotten once it is over, and whoever was locked long ago with it', () => {
  const limiter = new AttemptLimiter({ max: 1, windowMs: MINUTE, lockMs: MINUTE })
  const lockOf = (key: string) => {
    limiter.fail(key)
    return limiter.wait(key) / MINUTE
  }
  expect([lockOf('guesser'), lockOf('guesser')]).toEqual([1, 2])
  for (let key = 0; key < 10_000; key++) limiter.fail(`visitor ${key}`)
  vi.advanceTimersByTime(2 * MINUTE + 1)
  limiter.fail('somebody else')
  expect(lockOf('guesser')).toBe(1)
})
