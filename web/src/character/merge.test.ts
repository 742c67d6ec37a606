import { expect, test } from 'vitest'
import type { StoredRow } from '../../../engine/types.ts'
import { STORED } from './fixtures/stored.ts'
import { mergeCharacters, type Side } from './merge.ts'

const withBag = (...bag: StoredRow[]) => ({ ...STORED, lists: { bag } })
const [torch, bell, gem] = [{ name: 'Torch' }, { name: 'Bell' }, { name: 'Gem' }]

test.each<[Side, StoredRow[]]>([
  ['theirs', [{ name: 'Torch', count: 3 }, gem, bell]],
  ['mine', [{ name: 'Rope', count: 2 }, { name: 'Torch', count: 3 }, gem, bell]],
])('where %s wins, both keep what they did to one list', (wins, bag) => {
  const began = withBag({ name: 'Rope' }, torch)
  const mine = withBag({ name: 'Rope', count: 2 }, { name: 'Torch', count: 3 }, gem)
  const merged = mergeCharacters(mine, withBag(torch, bell), [began], wins)
  expect(merged.lists.bag).toEqual(bag)
})
