import { expect, test } from 'vitest'
import { runningTime } from './running-time.ts'

test.each([
  [20, '0 min'],
  [59 * 60 + 29, '59 min'],
  [59 * 60 + 40, '1 h 0 min'],
  [89 * 60, '1 h 29 min'],
  [26 * 3600, '26 h 0 min'],
])('after %d seconds a game runs for %s', (seconds, words) => {
  expect(runningTime(0, seconds * 1000)).toBe(words)
})
