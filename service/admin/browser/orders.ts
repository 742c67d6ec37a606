import { dateAndTimeOf } from '../../../ground/browser/dates.ts'
import { fill, make, part } from '../../../ground/browser/elements.ts'
import { dollars } from '../../../ground/browser/money.ts'
import type { DeskOrder, DeskShop } from '../../../protocol/admin.ts'

export function drawOrders({ orders, odd }: DeskShop): void {
  part('odd', HTMLElement).hidden = odd.length === 0
  fill(part('odd-orders', HTMLElement), ...odd.map(line))
  const nobody = 'Nobody has tried to buy anything yet.'
  fill(part('orders', HTMLElement), ...(orders.length > 0 ? orders.map(line) : [nobody]))
}

/** Of a log to read across: the blanks between its columns are there for whoever copies it. */
function line({ at, username, itemName, price, status, note }: DeskOrder): HTMLElement {
  const cells = [
    dateAndTimeOf(at),
    username,
    itemName,
    price === null ? '' : dollars(price),
    status,
    note && `(${note})`,
  ]
  return make('div', {}, ...cells.flatMap((cell) => [make('span', {}, cell), '  ']))
}
