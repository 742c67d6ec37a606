import { expect, test } from 'vitest'
import { digitsOf, wholeNumber } from './whole-number.ts'

test.each([
  ['12a', {}, 12],
  ['50', { max: 30 }, 30],
  ['2', { min: 3, max: 20 }, 3],
  ['-4', { min: -5 }, -4],
  ['-', {}, null],
  ['', {}, null],
  ['3-', {}, null],
  ['9'.repeat(16), {}, null],
])('typing %j into a box of %j passes on %j', (typed, range, passed) => {
  expect(wholeNumber(digitsOf(typed), range)).toBe(passed)
})
