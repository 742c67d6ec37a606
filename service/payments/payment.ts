// What a payment is for. Its buyer knows the order's id and every price, and could open a checkout of their own with
// them: so it counts only for the order that it was asked for, and only at that order's price.
import { type Interval, isGift, type Subscription } from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import type { ShopItem } from '../shop/items.ts'
import type { Order } from '../shop/orders.ts'
import { entitlementOf, hasItem, stillGoing } from '../shop/ownership.ts'
import { fulfil, subscribe } from './grants.ts'
import { boughtAt, comingBack, isRunning, layersOf } from './layers.ts'
import { periodFrom } from './length.ts'
import type { Paid } from './new-membership.ts'
import type { Meaning } from './paddle/events.ts'
import type { Till } from './till.ts'

export interface Payment {
  itemId: string
  /** What staff should know of it. */
  note?: string
  /** They had it already, and somebody has to look into that. */
  again?: boolean
  grant(): Promise<unknown>
}

/** Null when it belongs to nothing that this account ordered or has. */
export function whatItPays(
  till: Till,
  account: Account,
  order: Order | null,
  meaning: Meaning,
): Payment | null {
  const { accounts, shop, settings } = till
  const { paddleId, priceIds } = meaning
  const held = layersOf(account).find((each) => each.paddleId && each.paddleId === paddleId)
  if (!order && held) {
    // The oldest orders are dropped, and a subscription names its own for years.
    const { itemId, tier, interval, via } = held
    const paid = paidBy(till, account, { held, order, meaning, interval })
    const plan = { itemId, tier, interval }
    return { itemId, grant: () => subscribe(accounts, account.id, plan, { via, paid }) }
  }
  const item = order?.accountId === account.id ? shop.get(order.itemId) : null
  if (!order || !item) return null
  // Orders in an older file, or in one from somebody’s hand, don’t name it.
  const price = order.priceId ?? settings?.prices[item.id]
  const isPrice = priceIds === null || priceIds.some((each) => each === price)
  // The price of a running subscription may have moved.
  if (!isPrice && held?.via !== order.id) return null
  const paid = paidBy(till, account, { held, order, meaning, interval: item.interval })
  return {
    itemId: item.id,
    ...(item.kind === 'tier' && gaveWay(account, held, paid) && { note: GAVE_WAY }),
    again: !held && !order.settledAt && hadBefore(account, item, order),
    grant: () => fulfil(accounts, account.id, item, { via: order.id, paid }),
  }
}

const GAVE_WAY = 'paid for a membership that gave way to a newer one'

function paidBy(
  { shop }: Till,
  { toStop = [] }: Account,
  {
    held,
    order,
    meaning,
    interval,
  }: {
    held: Subscription | undefined
    order: Order | null
    meaning: Meaning
    interval: Interval | null
  },
): Paid {
  const { periodEndsAt } = meaning
  const paddleId = meaning.paddleId ?? ''
  const paidAt = meaning.paidAt ?? order?.at ?? new Date().toISOString()
  return {
    paddleId: meaning.paddleId,
    // An order that was paid before is being renewed.
    at: order?.settledAt ? order.at : paidAt,
    // Told without its period, a payment counts from now on.
    until: periodEndsAt ?? periodFrom(Date.now(), interval),
    renews: held
      ? held.status === 'active'
      : !shop.sawEvent(paddleId) && !toStop.includes(paddleId),
  }
}

/** Whether something else was bought after it. */
function gaveWay(account: Account, held: Subscription | undefined, { at }: Paid): boolean {
  const began = held ? boughtAt(held) : at
  return layersOf(account).some(
    (each) => each !== held && !isGift(each) && isRunning(each) && boughtAt(each) > began,
  )
}

function hadBefore(account: Account, item: ShopItem, { id }: Order): boolean {
  if (item.kind === 'tier') {
    return hasItem(account, item) || comingBack(account)?.tier === item.grants.tier
  }
  const core = entitlementOf(item)
  // Told again after a crash, it is still the same payment.
  const held = account.owns?.find((each) => each.kind === core?.kind && each.id === core.id)
  return held !== undefined && held.via !== id && stillGoing(held)
}
