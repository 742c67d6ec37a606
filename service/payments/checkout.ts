// What becomes of a press on Buy or Subscribe. Every try leaves an order, but for what can't be bought at all, for
// somebody who still has to say where they live, and while there is something to be read first.
import { type CheckoutAnswer, refuse, type ServiceRefusal } from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import { has as hasAddress } from '../accounts/postal-address.ts'
import type { NewOrder } from '../shop/orders.ts'
import { NO_ADDRESS, whatComesBefore } from './before-buying.ts'
import { checkoutAtPaddle } from './checkout-at-paddle.ts'
import { fulfil } from './grants.ts'
import { provider } from './mode.ts'
import type { Till } from './till.ts'

export async function checkout(
  till: Till,
  account: Account,
  itemId: string,
  sure: boolean,
): Promise<CheckoutAnswer | ServiceRefusal> {
  const { accounts, shop } = till
  const item = shop.get(itemId)
  if (!item?.published || item.archived || item.price === null) {
    return refuse('That isn’t for sale.')
  }
  const first = whatComesBefore(account, item, sure)
  if (first && 'error' in first) return first
  const record = (more: Pick<NewOrder, 'status' | 'provider' | 'note'>) =>
    shop.recordOrder({ accountId: account.id, item, ...more })

  if (item.price === 0) {
    if (first) return first
    const order = record({ status: 'free', provider: 'free' })
    await fulfil(accounts, account.id, item, { via: order.id })
    return { ok: true, free: true, order: order.id, message: `${item.name} is yours.` }
  }
  const mode = provider()
  if (mode === 'none') {
    record({ status: 'payments-not-open', provider: 'none' })
    const closed = 'Payments aren’t open yet, so nothing was charged and nothing changed.'
    const thanks = 'Thank you for wanting it — we’ve noted the interest.'
    return { ok: false, closed: true, message: `${closed} ${thanks}` }
  }
  if (mode === 'paddle') return checkoutAtPaddle(till, account, item, sure)
  if (!hasAddress(account)) return NO_ADDRESS
  if (first) return first
  const note = 'test mode: no money taken'
  const order = record({ status: 'complete', provider: 'test', note })
  await fulfil(accounts, account.id, item, { via: order.id })
  const yours = item.kind === 'tier' ? `You’re on ${item.name} now.` : `${item.name} is yours.`
  const message = `${yours} (Test mode: no money was taken.)`
  return { ok: true, test: true, order: order.id, message }
}
