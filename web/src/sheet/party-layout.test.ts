import { expect, test } from 'vitest'
import type { Character } from '../../../engine/types.ts'
import type { PackFile } from './pack-file.ts'
import { partyLayout, partySubtitle } from './party-layout.ts'

const pack: PackFile = {
  id: 'small',
  name: 'Small',
  fields: [
    { key: 'name', name: 'Name', type: 'text' },
    { key: 'calling', name: 'Calling', type: 'choice', catalog: 'callings' },
    { key: 'level', name: 'Level', type: 'number' },
    { key: 'home', name: 'Home', type: 'text' },
  ],
  catalogs: { callings: [{ key: 'sage', name: 'Sage' }] },
  sheet: {
    tabs: [
      { sections: [{ type: 'columns', of: [{ type: 'statRow', stats: ['hidden'] }] }] },
      {
        sections: [
          { type: 'identity', fields: ['calling', 'level', 'home', 'more'] },
          { type: 'resourceBar', resources: ['hp', 'luck', 'more'] },
        ],
      },
    ],
  },
}

test('a game system without a card of its own shows what its sheet begins with', () => {
  expect(partyLayout(pack)).toEqual({
    subtitle: ['calling', 'level', 'home'],
    resources: ['hp', 'luck'],
    stats: [],
  })
  expect(partyLayout({ ...pack, party: { stats: [{ stat: 'ac' }] } })).toMatchObject({
    subtitle: [],
    stats: [{ stat: 'ac' }],
  })
})

test('the small line names choices and counts, and leaves out what is empty and the name above it', () => {
  const character: Character = {
    systemId: 'small',
    systemVersion: '1',
    name: 'Ada',
    fields: { name: 'Ada', calling: 'sage', level: 3, home: '', gone: 'x' },
    attributes: {},
    skills: {},
    resources: {},
    lists: {},
  }
  const layout = { ...partyLayout(pack), subtitle: ['name', 'gone', 'calling', 'home', 'level'] }
  expect(partySubtitle(pack, layout, character)).toBe('Sage · Level 3')
})
