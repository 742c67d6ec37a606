// The way to the processor's checkout. Nothing is granted here: whoever comes back from it hasn't paid by that.
import { own } from '../../engine/records.ts'
import { type CheckoutAnswer, refuse, type ServiceRefusal } from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import { has as hasAddress } from '../accounts/postal-address.ts'
import type { ShopItem } from '../shop/items.ts'
import type { Order } from '../shop/orders.ts'
import { NO_ADDRESS, whatComesBefore } from './before-buying.ts'
import { askAbout, awaitedBy, waitingFor } from './open-checkouts.ts'
import { startCheckout } from './paddle/calls.ts'
import type { Till } from './till.ts'

export async function checkoutAtPaddle(
  till: Till,
  { id }: Pick<Account, 'id'>,
  item: ShopItem,
  sure: boolean,
): Promise<CheckoutAnswer | ServiceRefusal> {
  const { accounts, shop, settings } = till
  const attempt = { accountId: id, item, provider: 'paddle' as const }
  // An order that isn't kept couldn't be matched with its payment.
  if (!settings || shop.broken) {
    shop.recordOrder({ ...attempt, status: 'paddle-not-configured' })
    const message = 'Payments aren’t open yet, so nothing was charged and nothing changed.'
    return { ok: false, closed: true, message }
  }
  const priceId = own(settings.prices, item.id)
  if (!priceId) {
    shop.recordOrder({ ...attempt, status: 'no-price' })
    return refuse('That isn’t on sale just now.')
  }
  if (!hasAddress(accounts.peek(id))) return NO_ADDRESS

  /** An order for the same thing, or for another membership in its place. */
  const competes = ({ itemId }: Order) =>
    itemId === item.id || (item.kind === 'tier' && shop.get(itemId)?.kind === 'tier')
  const open = shop.openOrders(id).filter(competes)
  // The last few are asked about. Without its own among them, each press would leave one more.
  open.sort((one, other) => Number(one.itemId === item.id) - Number(other.itemId === item.id))
  const payable = await askAbout(till, open)
  // What was paid may have been heard of meanwhile.
  const account = accounts.peek(id)
  if (!account) return refuse('That account is gone.')
  const awaited = awaitedBy(till, account).filter(competes)
  if (awaited.length > 0) return refuse(waitingFor(awaited))
  const first = whatComesBefore(account, item, sure)
  if (first) return first
  // Two checkouts of one thing could both be paid.
  const left = payable.findLast(
    (order) => order.itemId === item.id && order.price === item.price && order.priceId === priceId,
  )
  if (left?.checkout) return { ok: true, redirect: left.checkout.url, order: left.id }

  const order = shop.recordOrder({ ...attempt, status: 'started', priceId })
  const { email } = account
  const started = await startCheckout(settings, {
    priceId,
    email,
    accountId: id,
    orderId: order.id,
  })
  if (!started.ok) {
    shop.recordOrder({ ...attempt, status: 'failed', note: started.error })
    return refuse('That could not be started just now. Nothing was charged.')
  }
  const { transactionId, url } = started
  shop.noteCheckout(order.id, { checkout: { id: transactionId, url } })
  return { ok: true, redirect: url, order: order.id }
}
