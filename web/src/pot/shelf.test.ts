import { expect, test } from 'vitest'
import type { StockLine } from '../../../protocol/index.ts'
import type { PackFile } from '../sheet/pack-file.ts'
import { priceText, search, waresOf } from './shelf.ts'

const coin = (field: string, worth: number) => ({ field, short: field, worth })
const pack: PackFile = {
  id: 'small',
  name: 'Small',
  currency: { denominations: [coin('cp', 1), coin('gp', 100), coin('ep', 50)] },
  lists: [
    { key: 'notes', columns: [] },
    { key: 'bag', columns: [], catalog: 'things' },
  ],
  catalogs: {
    things: [
      { key: 'oil', name: 'Oil', cost: '1 cp' },
      { key: 'idol', name: 'Idol' },
      ...Array.from({ length: 15 }, (_, at) => ({ key: `coil${at}`, name: `Coil ${at}` })),
    ],
  },
}
const wares = waresOf(pack)

test.each<[Partial<StockLine>, string]>([
  [{ price: 150 }, '1 gp 1 ep'],
  [{ price: 0 }, '0'],
  [{}, '1 cp'],
  [{ ref: 'idol' }, 'ask the GM'],
  [{ ref: 'constructor' }, 'ask the GM'],
])('a line with %j costs %s', (line, text) => {
  const sold = { id: 'a', ref: 'oil', list: 'bag', price: null, left: null }
  expect(priceText(wares, { ...sold, ...line })).toBe(text)
})

test('the books are searched from two letters on, in their own order, and a dozen is enough', () => {
  const names = (typed: string) => search(wares, typed).map(({ name }) => name)
  expect(wares.list).toBe('bag')
  expect(names(' o ')).toEqual([])
  expect(names(' OIL')).toHaveLength(12)
  expect(names('oil').slice(0, 3)).toEqual(['Oil', 'Coil 0', 'Coil 1'])
})
