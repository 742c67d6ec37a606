import { expect, test } from 'vitest'
import type { Character } from '../../../../engine/types.ts'
import type { PackFile } from '../pack-file.ts'
import { pickerStartFilters } from './picker-start-filters.ts'

const pack: PackFile = {
  id: 'small',
  name: 'Small',
  fields: [{ key: 'calling', name: 'Calling', type: 'choice', catalog: 'callings' }],
  catalogs: { callings: [{ key: 'sage', name: 'Sage' }] },
}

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
