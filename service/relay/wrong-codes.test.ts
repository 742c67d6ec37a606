import { afterEach, expect, test, vi } from 'vitest'
import { makeWrongCodes } from './wrong-codes.ts'

afterEach(() => void vi.useRealTimers())

test('a full table that a restart brings back to one house may try its old code again, and nobody goes on guessing', () => {
  vi.useFakeTimers({ toFake: ['performance'] })
  const codes = makeWrongCodes()
  const mayTry = (times: number) => {
    for (let tries = 0; tries < times; tries++) codes.note('a house', 'ABC234')
    return !codes.tooMany('a house')
  }
  expect(mayTry(64 * 3)).toBe(true)
  expect(mayTry(64)).toBe(false)
  vi.advanceTimersByTime(30 * 60_000)
  expect(mayTry(11)).toBe(true)
  expect(mayTry(1)).toBe(false)
})
