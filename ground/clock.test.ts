import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { makePatientClock } from './clock.ts'

const HOUR = 3_600_000
const MONTH = 30 * 24 * HOUR

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date', 'performance'] }))
afterEach(() => void vi.useRealTimers())

test('nothing ends by a clock that was just started, or is wrong for a while', () => {
  const now = makePatientClock()
  const told = (after: number, jump = 0) => {
    vi.advanceTimersByTime(after)
    vi.setSystemTime(Date.now() + jump)
    return now() === Date.now()
  }
  expect(told(HOUR - 1)).toBe(false)
  expect(told(1)).toBe(true)
  // The network puts every clock right by a little.
  expect(told(60_000, -2000)).toBe(true)
  expect(told(60_000, MONTH)).toBe(false)
  expect(told(60_000, -MONTH)).toBe(false)
  expect(told(HOUR)).toBe(true)
  // It was put right for good.
  expect(told(60_000, MONTH)).toBe(false)
  expect(told(HOUR)).toBe(true)
})
