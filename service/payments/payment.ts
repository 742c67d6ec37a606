// What a payment is for. Its buyer knows the order's id and every price, and could open a checkout of their own with
// them: so it counts only for the order that it was asked for, and only at that order's price.
import type { Interval, IsoTime, Subscription } from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import type { Order } from '../shop/orders.ts'
import { fulfil, subscribe } from './grants.ts'
import { endOf, isRunning, layersOf } from './layers.ts'
import { periodFrom } from './length.ts'
import type { Meaning } from './paddle/events.ts'
import { stopSoon } from './renewals.ts'
import type { Till } from './till.ts'

export interface Payment {
  itemId: string
  /** What staff should know of it. */
  note?: string
  grant(): Promise<unknown>
}

/** Null when it belongs to nothing that this account ordered or has. */
export function whatItPays(
  { accounts, shop }: Till,
  account: Account,
  order: Order | null,
  meaning: Meaning,
): Payment | null {
  const { paddleId, priceIds } = meaning
  const layers = layersOf(account)
  const held = layers.find((each) => each.paddleId && each.paddleId === paddleId)
  const paidAt = meaning.paidAt ?? order?.at ?? new Date().toISOString()
  const isStopped = held ? held.status !== 'active' : shop.sawEvent(paddleId ?? '')
  const grantFor = (via: string, interval: Interval | null) => ({
    via,
    paddleId,
    paidAt,
    until: isStopped ? lastPeriod(held, interval, paidAt, meaning) : null,
  })

  if (!order && held) {
    // The oldest orders are dropped, and a subscription names its own for years.
    const { itemId, tier, interval, via } = held
    const grant = grantFor(via, interval)
    const plan = { itemId, tier, interval }
    return { itemId, grant: () => subscribe(accounts, account.id, plan, grant) }
  }
  const item = order?.accountId === account.id ? shop.get(order.itemId) : null
  if (!order || !item) return null
  const newer = layers.find((each) => each.paddleId && isRunning(each))
  if (item.kind === 'tier' && !held && newer && gaveWay(order, paidAt, newer)) {
    return {
      itemId: item.id,
      note: 'paid for a membership that gave way to a newer one',
      grant: async () => isStopped || stopSoon(accounts, account.id, paddleId),
    }
  }
  const isPrice = priceIds === null || priceIds.some((each) => each === order.priceId)
  // The price of a running subscription may have moved.
  if (!isPrice && held?.via !== order.id) return null
  const grant = grantFor(order.id, item.interval)
  return { itemId: item.id, grant: () => fulfil(accounts, account.id, item, grant) }
}

/** Whether a purchase, or the renewal of one, is older than the membership that the account has now. */
const gaveWay = ({ status }: Order, paidAt: IsoTime, newer: Subscription) =>
  status === 'complete' || paidAt < (newer.paidAt ?? newer.since)

/** What is paid for and no more: nobody would ever end a membership whose subscription has ended before. */
function lastPeriod(
  held: Subscription | undefined,
  interval: Interval | null,
  paidAt: IsoTime,
  { periodEndsAt }: Meaning,
): IsoTime {
  const end = periodEndsAt ?? periodFrom(Date.parse(paidAt), interval)
  const before = held && endOf(held)
  return before && before > end ? before : end
}
