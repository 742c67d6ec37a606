import { afterEach, expect, test, vi } from 'vitest'
import { makeWrongCodes } from './wrong-codes.ts'

afterEach(() => void vi.useRealTimers())

test('a full table that a restart brings back to one house may try its old code again, and nobody goes on guessing', () => {
  vi.useFakeTimers({ toFake: ['performance'] })
  const codes = makeWrongCodes()
  const mayTry = (...tried: string[]) => {
    for (const code of tried) codes.note('a house', code)
    return !codes.tooMany('a house')
  }
  expect(mayTry(...Array(64 * 4).fill('ABC234'))).toBe(true)
  expect(mayTry(...[...'ABCDEFGHJK'].map((last) => `ABC23${last}`))).toBe(true)
  expect(mayTry('ABC23L')).toBe(false)
  vi.advanceTimersByTime(10 * 60_000 + 1)
  expect(mayTry(...Array(11).fill('no code'))).toBe(true)
  expect(mayTry('no code')).toBe(false)
})
