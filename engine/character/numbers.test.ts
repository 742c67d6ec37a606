import { expect, test } from 'vitest'
import { clamp, numberOr, plainDecimal, readNumber } from './numbers.ts'

test.each([
  [true, 7, 1],
  [null, 7, 0],
  [' 12 ', 7, 12],
  ['-3.5', 7, -3.5],
  ['', 7, 0],
  ['abc', 7, 7],
  ['9'.repeat(400), 7, 7],
  [Number.NaN, 7, 7],
  [undefined, 7, 7],
  [{ toString: 1 }, 7, 7],
  [[5], 7, 7],
  ['abc', 'no number either', 0],
])('%j with the fallback %j reads as %j', (value, fallback, expected) => {
  expect(readNumber(value, fallback)).toBe(expected)
})

test('where no text is expected, text that holds a number is none', () => {
  expect([numberOr('3', 5), numberOr(3, 5), numberOr(false, 5)]).toEqual([5, 3, 0])
})

test('the upper bound wins over a lower one above it', () => {
  expect([clamp(5, 8, 3), clamp(-1, 0, null), clamp(9, null, 4)]).toEqual([3, 0, 4])
})

test.each([
  [1e21, '1000000000000000000000'],
  [-1.25e22, '-12500000000000000000000'],
  [2.5e-7, '0.00000025'],
  [-0, '0'],
  [0.1, '0.1'],
])('%d is written as %s', (value, expected) => {
  expect(plainDecimal(value)).toBe(expected)
})

test('many digits that end in a letter hold nobody up', () => {
  expect(readNumber(`${'0'.repeat(200_000)}x`, 7)).toBe(7)
})
