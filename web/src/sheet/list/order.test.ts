import { expect, test } from 'vitest'
import type { PackListFile } from '../pack-file.ts'
import { groupRows, isWanted, sortRows } from './order.ts'

const row = (name: string, level: unknown, kind = 'Tool') => ({ values: { name, level, kind } })
type Row = ReturnType<typeof row>
const names = (rows: readonly Row[]) => rows.map(({ values }) => values.name)

test('rows stand by their first key, and by the next one where that is equal', () => {
  const rows = [row('Zeal', 2), row('élan', 2), row('Fly', 10), row('Aid', 2)]
  expect(names(sortRows(rows, ['level', 'name']))).toEqual(['Aid', 'élan', 'Zeal', 'Fly'])
})

test('levels stand in their order, and a row of no known group is left out unless there is a group for it', () => {
  const spells: PackListFile = {
    key: 'spells',
    columns: [],
    groupLabels: { '10': 'Epic', '0': 'Cantrips', '2': 'Level 2' },
  }
  const rows = [row('Wish', 10), row('Ray', 0), row('Odd', 12), row('Text', '2')]
  const grouped = (list: PackListFile) =>
    groupRows(list, { key: 'level', type: 'number' }, rows).map((group) => [
      group.name,
      names(group.rows),
    ])
  expect(grouped(spells)).toEqual([
    ['Cantrips', ['Ray']],
    ['Epic', ['Wish']],
  ])
  expect(grouped({ ...spells, groupOther: 'Epic' })).toEqual([
    ['Cantrips', ['Ray']],
    ['Epic', ['Wish', 'Odd', 'Text']],
  ])
  expect(grouped({ ...spells, groupOther: 'Misc' }).at(-1)).toEqual(['Misc', ['Odd', 'Text']])
})

test('a section for some rows only takes those with a wanted value in every column it names', () => {
  const only = { level: [1, 2], kind: ['Tool'] }
  expect(isWanted(only, { level: 2, kind: 'Tool' })).toBe(true)
  expect(isWanted(only, { level: 2, kind: 'Armor' })).toBe(false)
  expect(isWanted(undefined, {})).toBe(true)
})
