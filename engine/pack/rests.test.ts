/*
 * Checks how a pack's rests are read: the defaults of a hit die, and the reports for an unknown
 * resource and a broken formula.
 */
import { expect, test } from 'vitest'
import { problemsOf, tinyPack } from '../fixtures/tiny-pack.ts'

const resources = [{ key: 'hp', name: 'Hit Points', max: 10 }]

test('a hit die heals at least 1 unless the pack says otherwise', () => {
  // The tree for a die or bonus that isn't written: a plain 0.
  const none = { type: 'number', value: 0 }
  const rests = { hitDice: { resource: 'hp', heals: 'hp' } }
  expect(tinyPack({ resources, rests }).rests).toEqual({
    hitDice: { resource: 'hp', heals: 'hp', minimum: 1, die: none, bonus: none },
  })
  // An empty block stays an empty object; only a missing one gives null.
  expect(tinyPack({ rests: {} }).rests).toEqual({})
  expect(tinyPack({}).rests).toBeNull()
})

test('unknown resources and broken formulas of a rest are reported', () => {
  const rests = { hitDice: { resource: 'hitDice', heals: 'hp', die: '1 +' } }
  expect(problemsOf({ resources, rests })).toEqual([
    'rests.hitDice.resource: rests.hitDice.resource: no resource called "hitDice"',
    'rests.hitDice.die: rests.hitDice.die: unexpected the end of the formula',
  ])
})
