import { expect, test } from 'vitest'
import { when } from './when.ts'

const HOUR = 60 * 60 * 1000
const now = Date.parse('2026-12-30T12:00:00')

test.each([
  [-5, 'today'],
  [23, 'today'],
  [47, 'yesterday'],
  [48, '2 days ago'],
  [30 * 24 - 1, '29 days ago'],
])('a game saved %d hours ago reads "%s"', (hours, words) => {
  expect(when(now - hours * HOUR, now)).toBe(words)
})

test('an older one reads as its day and month, and one without a time as nothing', () => {
  expect(when(now - 30 * 24 * HOUR, now)).toMatch(/^(30 \S+|\S+ 30)$/)
  expect(when(0, now)).toBe('')
})
