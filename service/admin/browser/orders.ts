import type { DeskShop } from '../../../protocol/admin.ts'
import { dateAndTimeOf } from '../../site/browser/kit/dates.ts'
import { fill, make, part } from '../../site/browser/kit/elements.ts'
import { dollars } from '../../site/browser/kit/money.ts'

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
