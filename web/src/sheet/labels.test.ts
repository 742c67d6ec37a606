import { expect, test } from 'vitest'
import { abilityIn, displayValue, formatModifier, labelOf } from './labels.ts'
import type { PackFile } from './pack-file.ts'

const pack: PackFile = {
  id: 'small',
  name: 'Small',
  derived: [{ key: 'witMod', name: 'Quick wits', format: 'modifier' }, { key: 'speed' }],
  fields: [{ key: 'speed', name: 'Typed speed' }],
}

test('a modifier always carries its sign, and a missing one is a dash', () => {
  expect([-3, 0, 2, null, Number.NaN].map(formatModifier)).toEqual(['−3', '+0', '+2', '—', '—'])
  expect(displayValue(pack, 'witMod', 2)).toBe('+2')
  expect([30, null].map((value) => displayValue(pack, 'speed', value))).toEqual(['30', '—'])
})

test('a value without a name of its own is called by its key', () => {
  expect(['witMod', 'speed', 'unknown'].map((key) => labelOf(pack, key))).toEqual([
    'Quick wits',
    'speed',
    'unknown',
  ])
})

test.each([
  ['conMod + hpPerLevel', 'Constitution'],
  ['keel', 'Keel'],
  ['talents.keel + 1', undefined],
  [undefined, undefined],
])('%s adds %s', (formula, ability) => {
  const attributes = [
    { key: 'con', name: 'Constitution' },
    { key: 'keel', name: 'Keel' },
  ]
  expect(abilityIn({ ...pack, attributes }, formula)).toBe(ability)
})
