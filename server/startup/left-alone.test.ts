import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { endAfterTheLast } from './left-alone.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a server without its app plays on, and ends a while after the last player', () => {
  const end = vi.fn()
  const players = [0, 2, 0, 1, 0, 0, 0]
  endAfterTheLast(() => players.shift() ?? 0, end)
  vi.advanceTimersByTime(5 * 60_000)
  expect(end).not.toHaveBeenCalled()
  vi.advanceTimersByTime(5 * 60_000)
  expect(end).toHaveBeenCalledTimes(1)
})
