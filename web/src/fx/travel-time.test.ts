import { expect, test } from 'vitest'
import { travelTime } from './travel-time.ts'

const left = { x: 0, y: 0.5 }
const across = (x: number) => ({ x, y: 0.5 })

test.each([
  ['an arrow over a third of the map', 'arrow', left, across(0.336), 0.45],
  ['a shot at the next square', 'bullet', left, across(0.03), 0.18],
  ['a slow fireball over the whole map', 'fireball', left, across(1), 0.9],
  ['a swing', 'swing', left, across(0.1), 0],
  ['an arrow from somebody unseen', 'arrow', null, across(1), 0],
  ['a bolt into the dark', 'bolt', left, null, 0],
] as const)('%s lands on time', (_what, kind, from, to, seconds) => {
  expect(travelTime(kind, from, to)).toBeCloseTo(seconds)
})
