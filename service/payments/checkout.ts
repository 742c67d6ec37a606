// What becomes of a press on Buy or Subscribe. Every try leaves an order, but for what can't be bought at all and for
// somebody who still has to say where they live.
import { own } from '../../engine/records.ts'
import { type CheckoutAnswer, refuse, type ServiceRefusal } from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import { has as hasAddress } from '../accounts/postal-address.ts'
import type { ShopItem } from '../shop/items.ts'
import type { NewOrder } from '../shop/orders.ts'
import { hasItem } from '../shop/ownership.ts'
import { fulfil } from './grants.ts'
import { provider } from './mode.ts'
import { startCheckout } from './paddle/calls.ts'
import type { Till } from './till.ts'

type Answer = CheckoutAnswer | ServiceRefusal

const NOTHING_CHARGED = 'Payments aren’t open yet, so nothing was charged and nothing changed.'

const NO_ADDRESS: ServiceRefusal = {
  ok: false,
  needsAddress: true,
  error:
    'We need a billing address before you can pay. You can add one in your profile — it stays private, and it is only ever used for billing and tax.',
}

export async function checkout(till: Till, account: Account, itemId: string): Promise<Answer> {
  const { accounts, shop } = till
  const item = shop.get(itemId)
  if (!item?.published || item.archived || item.price === null) {
    return refuse('That isn’t for sale.')
  }
  if (hasItem(account, item)) {
    const isPlan = item.kind === 'tier'
    return refuse(isPlan ? 'You’re already on that membership.' : 'You already own that.')
  }
  const record = (more: Pick<NewOrder, 'status' | 'provider' | 'note'>) =>
    shop.recordOrder({ accountId: account.id, item, ...more })

  if (item.price === 0) {
    const order = record({ status: 'free', provider: 'free' })
    await fulfil(accounts, account.id, item, { via: order.id })
    return { ok: true, free: true, order: order.id, message: `${item.name} is yours.` }
  }
  const mode = provider()
  if (mode === 'none') {
    record({ status: 'payments-not-open', provider: 'none' })
    const thanks = 'Thank you for wanting it — we’ve noted the interest.'
    return { ok: false, closed: true, message: `${NOTHING_CHARGED} ${thanks}` }
  }
  if (mode === 'paddle') return checkoutAtPaddle(till, account, item)
  if (!hasAddress(account)) return NO_ADDRESS
  const note = 'test mode: no money taken'
  const order = record({ status: 'complete', provider: 'test', note })
  await fulfil(accounts, account.id, item, { via: order.id })
  const yours = item.kind === 'tier' ? `You’re on ${item.name} now.` : `${item.name} is yours.`
  const message = `${yours} (Test mode: no money was taken.)`
  return { ok: true, test: true, order: order.id, message }
}

/** Grants nothing: whoever comes back from the checkout hasn't paid by that. */
async function checkoutAtPaddle(
  { shop, settings }: Till,
  account: Account,
  item: ShopItem,
): Promise<Answer> {
  const attempt = { accountId: account.id, item, provider: 'paddle' as const }
  // An order that isn't kept couldn't be matched with its payment.
  if (!settings || shop.broken) {
    shop.recordOrder({ ...attempt, status: 'paddle-not-configured' })
    return { ok: false, closed: true, message: NOTHING_CHARGED }
  }
  const priceId = own(settings.prices, item.id)
  if (!priceId) {
    shop.recordOrder({ ...attempt, status: 'no-price' })
    return refuse('That isn’t on sale just now.')
  }
  if (!hasAddress(account)) return NO_ADDRESS
  const order = shop.recordOrder({ ...attempt, status: 'started', priceId })
  const { id: accountId, email } = account
  const started = await startCheckout(settings, { priceId, email, accountId, orderId: order.id })
  if (!started.ok) {
    shop.recordOrder({ ...attempt, status: 'failed', note: started.error })
    return refuse('That could not be started just now. Nothing was charged.')
  }
  return { ok: true, redirect: started.url, order: order.id }
}
