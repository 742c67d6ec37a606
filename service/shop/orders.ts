// Who tried to buy what, and what became of it. Interest counts too, so there is an order also while nothing can be
// paid for.
import { isNumber, isText, orNull, shape } from '../../ground/input/shape.ts'
import type { Cents, IsoTime } from '../../protocol/index.ts'
import { cleanText, newId, type ShopItem } from './items.ts'

export type OrderStatus =
  /** Something priced at nothing, granted at once. */
  | 'free'
  | 'payments-not-open'
  | 'paddle-not-configured'
  /** The processor has no price for it. */
  | 'no-price'
  /** A checkout was asked for. Only the processor's word that it was paid makes it complete. */
  | 'started'
  /** Beside the "started" one, when the processor opened no checkout. */
  | 'failed'
  | 'complete'
  /** A payment that belongs to nobody here. */
  | 'unmatched'
  | 'given-by-admin'
  | 'taken-by-admin'

export type OrderProvider = 'free' | 'none' | 'test' | 'paddle' | 'admin'

export type Order = Readonly<{
  id: string
  at: IsoTime
  /** "unknown" for a payment that names nobody. */
  accountId: string
  /** The item as it was then. */
  itemId: string
  itemName: string
  price: Cents | null
  currency?: string
  interval?: string | null
  status: string
  provider: string
  /** A processor's reason or event, or the admin's name. */
  note: string
  /** The processor's price that a checkout was opened for: a payment counts for this one alone. */
  priceId?: string
  settledAt?: IsoTime
}>

export interface NewOrder {
  accountId: string
  item: Pick<ShopItem, 'id' | 'name' | 'price'> & Partial<Pick<ShopItem, 'currency' | 'interval'>>
  status: OrderStatus
  provider: OrderProvider
  note?: string
  priceId?: string
}

const MAX_NOTE = 200

export const isOrder = shape<Order>(
  {
    id: isText,
    at: isText,
    accountId: isText,
    itemId: isText,
    itemName: isText,
    price: orNull(isNumber),
    status: isText,
    provider: isText,
    note: isText,
  },
  { currency: isText, interval: orNull(isText), priceId: isText, settledAt: isText },
)

export function newOrder({ accountId, item, status, provider, note, priceId }: NewOrder): Order {
  const { currency, interval = null } = item
  return {
    id: newId('order'),
    at: new Date().toISOString(),
    accountId,
    itemId: item.id,
    itemName: item.name,
    price: item.price,
    ...(currency && { currency, interval }),
    status,
    provider,
    note: cleanText(note, MAX_NOTE),
    ...(priceId && { priceId }),
  }
}

/** What is left out stays. */
export function settled(order: Order, status?: OrderStatus, note?: string): Order {
  return {
    ...order,
    status: status ?? order.status,
    note: note === undefined ? order.note : cleanText(note, MAX_NOTE),
    settledAt: new Date().toISOString(),
  }
}
