import { expect, test } from 'vitest'
import { emberCoast } from '../fixtures/ember-coast.ts'
import type { RestKind } from '../types.ts'
import { sanitizeCharacter } from './clean.ts'
import { applyRest } from './rest.ts'

const pack = emberCoast()
const tired = sanitizeCharacter(pack, {
  fields: { level: 5, calling: 'sage' },
  resources: {
    hp: { value: 2 },
    guard: { value: 7 },
    hitDice: { value: 1 },
    slots1: { value: 900 },
    focus: { value: 0 },
  },
  lists: {
    gifts: [
      { ref: 'rally', uses: 0 },
      { name: 'Dodge', uses: 1, most: 3, refills: 'Short rest' },
      { uses: 0, most: 1, refills: 'Never' },
    ],
  },
})
const rest = (kind: RestKind) =>
  applyRest(pack, tired, kind).changes.map(({ key, name, from, to, max }) =>
    [key, name, from, to, max].join(' '),
  )

test('a short rest gives back what the pack says', () => {
  expect(rest('short')).toEqual(['guard Guard 7 0 50', 'focus Focus 0 3 3', 'gifts:1 Dodge 1 3 3'])
})

test('a long rest gives back more, and never above the most', () => {
  expect(rest('long')).toEqual([
    'hp Hit Points 2 6 6',
    'guard Guard 7 0 50',
    'hitDice Hit Dice 1 3 5',
    'focus Focus 0 3 3',
    'gifts:0 Rally 0 2 2',
    'gifts:1 Dodge 1 3 3',
  ])
})

test('the rested character is a new one', () => {
  const before = JSON.stringify(tired)
  const { character } = applyRest(pack, tired, 'long')
  expect(JSON.stringify(tired)).toBe(before)
  expect(character).toMatchObject({
    resources: { hp: { value: 6 }, slots1: { value: 900 } },
    lists: { gifts: [{ uses: 2 }, { uses: 3 }, { uses: 0 }] },
  })
})
