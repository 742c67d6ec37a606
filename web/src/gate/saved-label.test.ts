import { expect, test } from 'vitest'
import { savedLabel } from './saved-label.ts'

const saved = (id: string, day: number, minute = 0, more = {}) => ({
  id,
  name: 'Duel',
  gm: 'Ada',
  savedAt: new Date(2026, 2, day, 20, minute).getTime(),
  ...more,
})
const labels = (...games: Parameters<typeof savedLabel>[0][]) =>
  games.map((game) => savedLabel(game, games))
const CLOCK = /\d\d?:\d\d/

test('games of one name under different GMs need no label', () => {
  expect(
    labels(saved('a', 1), saved('b', 1, 0, { gm: 'Bo' }), saved('c', 1, 0, { gm: null })),
  ).toEqual(['', '', ''])
})

test('games of one name and GM are told apart by day, else by minute, else by their ids', () => {
  const byDay = labels(saved('a', 1), saved('b', 2))
  expect(new Set(byDay).size).toBe(2)
  expect(byDay.join()).not.toMatch(CLOCK)

  const byMinute = labels(saved('a', 1, 5), saved('b', 1, 6))
  expect(new Set(byMinute).size).toBe(2)
  for (const label of byMinute) expect(label).toMatch(CLOCK)

  const [first, second] = labels(saved('duel-aaaa', 1), saved('duel-bbbb', 1))
  expect(first).toMatch(/:.* · aaaa$/)
  expect(second).toMatch(/:.* · bbbb$/)
})

test('a game that was never saved shows its id', () => {
  const never = { savedAt: Number.NaN }
  expect(labels(saved('duel-aaaa', 1), saved('duel-bbbb', 1, 0, never))[1]).toBe('· bbbb')
  expect(labels(saved('duel-aaaa', 1, 0, never), saved('duel-bbbb', 1, 0, never))).toEqual([
    '· aaaa',
    '· bbbb',
  ])
})
