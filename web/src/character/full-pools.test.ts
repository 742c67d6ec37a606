import { expect, test } from 'vitest'
import { STORED } from './fixtures/stored.ts'
import { type PoolRule, withoutFullPools } from './full-pools.ts'

const RULES: PoolRule[] = [
  { key: 'hp' },
  { key: 'slots', start: 'full' },
  { key: 'tired', start: 0 },
  { key: 'luck' },
]
const SHEET = [
  { key: 'hp', value: 10, max: 10 },
  { key: 'slots', value: 0, max: 0 },
  { key: 'tired', value: 6, max: 6 },
  { key: 'luck', value: 1, max: 3 },
]

// Its luck was just filled.
test.each([
  ['full pools, also those the character had none of', 10, 0, ['tired', 'luck']],
  ['no pool that was drawn on', 7, 1, ['hp', 'slots', 'tired', 'luck']],
])('a save leaves out %s', (_, hp, slots, kept) => {
  const resources = {
    hp: { value: hp },
    slots: { value: slots },
    tired: { value: 6 },
    luck: { value: 3 },
  }
  const character = { ...STORED, resources }
  expect(Object.keys(withoutFullPools(character, SHEET, RULES).resources)).toEqual(kept)
})
