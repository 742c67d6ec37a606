import { dateAndTimeOf } from '../../../ground/browser/dates.ts'
import { fill, make, part } from '../../../ground/browser/elements.ts'
import { dollars } from '../../../ground/browser/money.ts'
import type { DeskShop } from '../../../protocol/admin.ts'

/** A log to read across: the blanks between its columns are there for whoever copies a line. */
export function drawOrders({ orders }: DeskShop): void {
  const lines = orders.map(({ at, username, itemName, price, status, note }) => {
    const cells = [
      dateAndTimeOf(at),
      username,
      itemName,
      price === null ? '' : dollars(price),
      status,
      note && `(${note})`,
    ]
    return make('div', {}, ...cells.flatMap((cell) => [make('span', {}, cell), '  ']))
  })
  fill(
    part('orders', HTMLElement),
    ...(lines.length > 0 ? lines : ['Nobody has tried to buy anything yet.']),
  )
}
