import { expect, test } from 'vitest'
import { itemFacts, longTexts } from '../../../../protocol/index.ts'
import type { PackEntry, PackListFile } from '../pack-file.ts'
import { indexCatalog, type Search, searchCatalog, usableChoices } from './catalog-index.ts'
import { pictureAddress } from './picture-address.ts'

const columns = [
  { key: 'name' },
  { key: 'school', name: 'School', options: ['Abjuration', 'Evocation', 'Illusion'] },
  { key: 'damageType', name: 'Damage type', default: 'Fire' },
]
const entry = (name: string, group: string, more: Partial<PackEntry> = {}): PackEntry => ({
  key: name.toLowerCase(),
  name,
  group,
  ...more,
})
const items = [
  entry('Wall of Ice', 'Level 6', { school: 'Evocation', classes: 'Wizard' }),
  entry('Shield', 'Level 1', { school: 'Abjuration', classes: 'Sorcerer, Wizard' }),
  entry('Burning Hands', 'Level 1', { school: 'Evocation', damageType: 'Fire', classes: '—' }),
  entry('Ring of Ice', 'Level 1', { rarity: 'Rare' }),
]
const index = indexCatalog(
  items,
  { key: 'spells', columns, variants: { prop: 'rarity' } },
  ['school', 'damageType'],
  ['school', 'damageType', { key: 'classes', name: 'Class', split: ',' }],
)
const found = (search: Partial<Search>) =>
  searchCatalog(index, { query: '', chosen: {}, variants: false, ...search }).map((group) => [
    group.name,
    group.entries.map(({ name }) => name),
  ])

test('a catalog keeps the order of its groups and puts the entries of each in order', () => {
  expect(found({ variants: true })).toEqual([
    ['Level 6', ['Wall of Ice']],
    ['Level 1', ['Burning Hands', 'Ring of Ice', 'Shield']],
  ])
})

test.each<[Partial<Search>, string[]]>([
  [{ query: ' FIRE ' }, ['Burning Hands']],
  [{ query: 'ice' }, ['Wall of Ice']],
  [{ query: 'ice', variants: true }, ['Wall of Ice', 'Ring of Ice']],
  [{ chosen: { classes: 'Wizard' } }, ['Wall of Ice', 'Shield']],
  [{ chosen: { classes: 'Wizard', school: 'Abjuration' } }, ['Shield']],
  [{ chosen: { classes: '' }, query: 'hands' }, ['Burning Hands']],
])('searching for %j finds %j', (search, names) => {
  expect(found(search).flatMap(([, entries]) => entries)).toEqual(names)
})

test('only filters that part the entries are offered, each with the values that occur', () => {
  expect(index.filters).toEqual([
    { key: 'school', name: 'School', options: ['Abjuration', 'Evocation'] },
    { key: 'classes', name: 'Class', options: ['Sorcerer', 'Wizard'] },
  ])
  expect(usableChoices(index, { classes: 'Wizard', school: 'Illusion' })).toEqual({
    classes: 'Wizard',
  })
})

test('a card lists what sets the thing apart, and leaves out how it is kept', () => {
  const list: PackListFile = {
    key: 'gear',
    cardSkip: ['kind'],
    detail: ['description', 'higher'],
    columns: [
      { key: 'name' },
      { key: 'state' },
      { key: 'kind' },
      { key: 'weight', name: 'Pounds' },
      { key: 'cap', default: 99 },
      { key: 'magic', name: 'Magic' },
      { key: 'cost' },
      { key: 'description', name: 'Description' },
      { key: 'higher', name: 'At Higher Levels' },
    ],
  }
  const plain = { name: 'Rope', state: 'Carried', kind: 'Gear', weight: 0, cap: 99, cost: '—' }
  expect(itemFacts(list, plain)).toEqual([])
  expect(itemFacts(list, { ...plain, weight: 5, cap: 2, magic: true })).toEqual([
    { name: 'Pounds', value: '5' },
    { name: 'cap', value: '2' },
    { name: 'Magic', value: 'Yes' },
  ])
  expect(longTexts(list, { description: 'Fifty feet.', higher: 'More.' })).toEqual([
    { name: 'Description', text: 'Fifty feet.' },
    { name: 'At Higher Levels', text: 'More.' },
  ])
})

test.each([
  [{ values: { art: 'rope & hook.png' } }, '/api/systems/my%20game/assets/rope%20%26%20hook.png'],
  [{ values: { image: 'HTTPS://example.org/a.png' } }, 'HTTPS://example.org/a.png'],
  [{ values: { art: '/own.png', image: 'other.png' } }, '/own.png'],
  [{ ref: 'lamp', values: { name: 'My lamp' } }, '/lamp.png'],
  [{ values: {} }, null],
])('the picture of %j is asked for at %j', (row, address) => {
  const pack = {
    id: 'my game',
    name: '',
    catalogs: { gear: [{ key: 'lamp', image: '/lamp.png' }] },
  }
  expect(pictureAddress(pack, { key: 'gear', catalog: 'gear', columns }, row)).toBe(address)
})
