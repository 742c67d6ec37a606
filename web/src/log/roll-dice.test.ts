import { expect, test } from 'vitest'
import type { DiceGroup } from '../../../protocol/index.ts'
import { extreme, operator } from './roll-dice.ts'

const dice = (sides: number, kept: number[], dropped: number[] = []): DiceGroup => ({
  notation: `${kept.length}d${sides}`,
  sides,
  sign: 1,
  subtotal: 0,
  rolls: [
    ...kept.map((value) => ({ value, dropped: false })),
    ...dropped.map((value) => ({ value, dropped: true })),
  ],
})
const flat = (value: number): DiceGroup => ({ notation: 'modifier', flat: value, subtotal: value })

test.each([
  ['a dropped 1 takes nothing from three sixes', [dice(6, [6, 6, 6], [1])], 'peak'],
  ['all ones are a floor, whatever is added', [dice(20, [1]), flat(7)], 'floor'],
  ['mixed faces are neither', [dice(6, [6]), dice(8, [7])], undefined],
  ['a number alone is neither', [flat(1)], undefined],
])('%s', (_, groups, found) => {
  expect(extreme(groups)).toBe(found)
})

test('only a first group that is taken away has a sign before it', () => {
  expect([operator(flat(-2), true), operator(flat(2), true), operator(flat(2), false)]).toEqual([
    '−',
    null,
    '+',
  ])
})
