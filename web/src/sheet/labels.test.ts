import { expect, test, vi } from 'vitest'
import type { Character } from '../../../engine/types.ts'
import {
  displayValue,
  formatModifier,
  labelOf,
  pickerStartFilters,
  shareCallback,
} from './labels.ts'
import type { PackFile } from './packFile.ts'

const pack: PackFile = {
  id: 'small',
  name: 'Small',
  derived: [{ key: 'witMod', name: 'Quick wits', format: 'modifier' }, { key: 'speed' }],
  fields: [
    { key: 'calling', name: 'Calling', type: 'choice', catalog: 'callings' },
    { key: 'speed', name: 'Typed speed' },
  ],
  catalogs: { callings: [{ key: 'sage', name: 'Sage' }] },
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

test('a list of spells opens with those of the character’s class', () => {
  const filters = ['level', { key: 'lists', from: 'calling' }, { key: 'home', from: 'home' }]
  const character = (calling: string): Character => ({
    systemId: 'small',
    systemVersion: '1',
    name: 'Ada',
    fields: { calling, home: '' },
    attributes: {},
    skills: {},
    resources: {},
    lists: {},
  })
  expect(pickerStartFilters(pack, character('sage'), filters)).toEqual({ lists: 'Sage' })
  expect(pickerStartFilters(pack, character('gone'), filters)).toEqual({ lists: 'gone' })
})

test('a row is shared by its place, a catalog’s entry by its name, and nothing without a chat', () => {
  const share = vi.fn(async () => ({ ok: true }))
  const list = { key: 'weapons', columns: [] }
  const values = { name: 'Rapier' }
  const sharing = shareCallback(share, list)
  sharing({ index: 0, values })?.()
  sharing({ values })?.()
  expect(share.mock.calls).toEqual([
    [{ kind: 'row', list: 'weapons', index: 0 }],
    [{ kind: 'catalog', list: 'weapons', name: 'Rapier' }],
  ])
  expect(shareCallback(null, list)({ values })).toBeUndefined()
})
