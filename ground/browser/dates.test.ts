import { expect, test } from 'vitest'
import { ago, dateOf } from './dates.ts'

const MINUTE = 60_000
const now = Date.parse('2026-12-30T12:00:00Z')

test.each([
  [-5, 'just now'],
  [0.4, 'just now'],
  [59, '59 min ago'],
  [59 + 40 / 60, '1 h ago'],
  [23.5 * 60, '24 h ago'],
  [24 * 60, dateOf(now - 24 * 60 * MINUTE)],
])('%d minutes ago reads "%s"', (minutes, words) => {
  expect(ago(now - minutes * MINUTE, now)).toBe(words)
  expect(ago(new Date(now - minutes * MINUTE).toISOString(), now)).toBe(words)
})
