import type { StockLine } from '../../../protocol/index.ts'
import type { Asked, TableHandle } from '../table/handle.ts'

type Change = (stock: readonly StockLine[]) => Partial<StockLine>[]

/**
 * The server takes the shelves whole. So each change waits for the one before it, and starts from what that left:
 * or the second of two lines that are quickly taken away would bring back the first.
 */
export function keepShelves(table: TableHandle): (change: Change) => Asked<'shop:set'> {
  let before: Promise<unknown> = Promise.resolve()
  return (change) => {
    const sent = before.then(() => table.setShop({ stock: change(table.state().pot.shop.stock) }))
    before = sent
    return sent
  }
}
