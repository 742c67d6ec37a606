// Who tried to buy what, and what became of it. Interest counts too, so there is an order also while nothing can be
// paid for.
import { isNumber, isText, orNull, shape } from '../../ground/input/shape.ts'
import type { Cents, IsoTime, Milliseconds } from '../../protocol/index.ts'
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
  /** The processor was asked and says that it is paid. Its own word of that, by which it counts, is still to come. */
  | 'paid'
  /** Beside the "started" one, when the processor opened no checkout. */
  | 'failed'
  | 'complete'
  /** As complete, for something that its buyer had already. Somebody has to look into it. */
  | 'paid-again'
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
  /** Where it can be paid. */
  checkout?: Checkout
  settledAt?: IsoTime
}>

export interface Checkout {
  /** The processor's transaction. */
  id: string
  url: string
  /** When we learnt that it is paid. */
  paid?: IsoTime
}

export interface NewOrder {
  accountId: string
  item: Pick<ShopItem, 'id' | 'name' | 'price'> & Partial<Pick<ShopItem, 'currency' | 'interval'>>
  status: OrderStatus
  provider: OrderProvider
  note?: string
  priceId?: string
}

const MAX_NOTE = 200
const MAX_ORDERS = 5000
/** Nobody goes back to a checkout that they left longer ago, and by then somebody has looked into the others. */
const MATTERS_FOR: Milliseconds = 90 * 86_400_000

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
  {
    currency: isText,
    interval: orNull(isText),
    priceId: isText,
    checkout: shape({ id: isText, url: isText }, { paid: isText }),
    settledAt: isText,
  },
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

/** Whether somebody is at its checkout, may come back to it, or has paid there without our having heard of it. */
export const isOpen = ({ status, checkout }: Order) =>
  status === 'paid' || (status === 'started' && checkout !== undefined)

/** A payment to look into: it has to be given back, or what it was for to be given. */
export const isOdd = (order: Order, now: Milliseconds) =>
  (order.status === 'unmatched' || order.status === 'paid-again') && isRecent(order, now)

const isRecent = ({ at }: Order, now: Milliseconds) => now - Date.parse(at) < MATTERS_FOR

/** The oldest go first, and never one that a payment may still come for, or that staff have to look into. */
export function withoutOldest(orders: readonly Order[], now: Milliseconds): readonly Order[] {
  const isNeeded = (order: Order) => isOdd(order, now) || (isOpen(order) && isRecent(order, now))
  const others = orders.filter((order) => !isNeeded(order))
  if (others.length <= MAX_ORDERS) return orders
  const newest = new Set(others.slice(-MAX_ORDERS))
  return orders.filter((order) => newest.has(order) || isNeeded(order))
}
