import { expect, test } from 'vitest'
import { STORED } from './fixtures/stored.ts'
import { type PoolRule, withoutFullPools } from './full-pools.ts'

const RULES: PoolRule[] = [
  { key: 'hp' },
  { key: 'slots', start: 'full' },
  { key: 'tired', start: 0 },
]
const SHEET = [
  { key: 'hp', max: 10 },
  { key: 'slots', max: 0 },
  { key: 'tired', max: 6 },
]

test.each([
  ['full pools, also those the character had none of', 10, 0, ['tired']],
  ['no pool that was drawn on', 7, 1, ['hp', 'slots', 'tired']],
])('a save leaves out %s', (_, hp, slots, kept) => {
  const resources = { hp: { value: hp }, slots: { value: slots }, tired: { value: 6 } }
  const character = { ...STORED, resources }
  expect(Object.keys(withoutFullPools(character, SHEET, RULES).resources)).toEqual(kept)
})
