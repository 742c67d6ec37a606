/*
 * Runs addEntry against a small bag list and checks its three outcomes: a count raised, a row
 * appended, or a refusal when the list is full. The after helper wraps the given rows in a new
 * character, calls addEntry on it and hands back the list that results.
 */
import { expect, test } from 'vitest'
import type { StoredRow } from '../../../../engine/types.ts'
import type { PackListFile } from '../pack-file.ts'
import { addEntry } from './rows.ts'

const counted: PackListFile = {
  key: 'bag',
  maxRows: 2,
  columns: [{ key: 'name' }, { key: 'quantity', type: 'number', default: 1 }],
}
const uncounted: PackListFile = { ...counted, columns: [{ key: 'name' }] }
const torch = { key: 'torch' }
const arrows = { key: 'arrows', quantity: 20 }

const having = (rows: StoredRow[]) => ({
  systemId: 'small',
  systemVersion: '1',
  name: 'Ada',
  fields: {},
  attributes: {},
  skills: {},
  resources: {},
  lists: { bag: rows },
})

function after(list: PackListFile, rows: StoredRow[], entry: { key: string }) {
  const character = having(rows)
  addEntry(character, list, entry)
  return character.lists.bag
}

test('a thing that is owned already is counted, not listed twice', () => {
  expect(after(counted, [{ ref: 'torch' }], torch)).toEqual([{ ref: 'torch', quantity: 2 }])
  // A stored 0 is not a count to build on, so the column's default of 1 is used: 1 + 1 = 2.
  expect(after(counted, [{ ref: 'torch', quantity: 0 }], torch)).toEqual([
    { ref: 'torch', quantity: 2 },
  ])
  expect(after(counted, [{ ref: 'arrows' }], arrows)).toEqual([{ ref: 'arrows', quantity: 21 }])
  expect(after(uncounted, [{ ref: 'torch' }], torch)).toEqual([{ ref: 'torch' }, { ref: 'torch' }])
})

test('a full list takes nothing more, and says so', () => {
  const full = [{ ref: 'torch' }, { name: 'A letter' }]
  expect(after(counted, full, arrows)).toEqual(full)
  // Room is tested before ownership, so even a torch that would only raise a count is refused.
  expect(after(counted, full, torch)).toEqual(full)
  expect(addEntry(having(full), counted, torch)).toBe(false)
  for (const rows of [[], [{ ref: 'torch' }]]) {
    expect(addEntry(having(rows), counted, torch)).toBe(true)
  }
})
