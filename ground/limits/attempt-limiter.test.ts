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
