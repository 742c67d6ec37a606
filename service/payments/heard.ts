// What the processor tells, and what is made of it. Its word may come late, twice, or after younger news.
import { isGift } from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import { asSubscription, ending, endOf, layersOf, placeOf } from './layers.ts'
import type { Meaning } from './paddle/events.ts'
import { whatItPays } from './payment.ts'
import type { Till } from './till.ts'

export interface Heard {
  answer: { ok: true; already?: true; unmatched?: true }
  /** A subscription that pays for an account which is gone, and would do so for ever. */
  stray?: string | null
}

const DONE: Heard = { answer: { ok: true } }

export async function hear(till: Till, meaning: Meaning): Promise<Heard> {
  const { accounts, shop } = till
  const { kind, accountId, orderId, eventId, paddleId } = meaning
  if (shop.sawEvent(eventId)) return { answer: { ok: true, already: true } }
  const account = accounts.peek(accountId ?? '')
  if (account && kind === 'cancelled') return cancelled(till, account, meaning)
  if (account) return paid(till, account, meaning)
  const named = accountId ?? 'none'
  const wasDeleted = accountId !== null && shop.orderById(orderId ?? '')?.accountId === accountId
  return {
    ...unmatched(till, meaning, `a paid event named an account we do not have (${named})`),
    stray: kind === 'paid' && wasDeleted ? paddleId : null,
  }
}

async function paid(till: Till, account: Account, meaning: Meaning): Promise<Heard> {
  const { accounts, shop, audit } = till
  const { orderId, eventId, customerId } = meaning
  const order = shop.orderById(orderId ?? '')
  const payment = whatItPays(till, account, order, meaning)
  if (!payment) return unmatched(till, meaning, `paid, but no order matched ${orderId ?? 'none'}`)
  // At once: a wait before it, and the member may have cancelled meanwhile.
  await payment.grant()
  // The customer's id outlives any one membership, and opens the customer portal.
  if (customerId && customerId !== account.paddleCustomerId) {
    await accounts.update(account.id, { paddleCustomerId: customerId })
  }
  // Only now: after a failure on the way the processor tells it again.
  if (order) {
    const status = payment.again ? 'paid-again' : 'complete'
    shop.markOrder(order.id, { ...(!order.settledAt && { status }), note: eventId, eventId })
  } else shop.rememberEvent(eventId)
  const note = payment.note ? ` ${payment.note}` : ''
  const detail = `${payment.itemId} (${eventId || 'no event id'})${note}`
  audit.write('paddle', payment.again ? 'paid-again' : 'payment', account.username, detail)
  return DONE
}

/** It won't renew. What is paid for is never taken away. */
async function cancelled(till: Till, account: Account, meaning: Meaning): Promise<Heard> {
  const { accounts, shop } = till
  const { orderId, eventId, paddleId, periodEndsAt } = meaning
  const layers = layersOf(account)
  const named = placeOf(layers, paddleId, orderId)
  // Without its order, the news is about a membership without a subscription of its own.
  const place =
    named < 0 && !orderId ? layers.findIndex((each) => !each.paddleId && !isGift(each)) : named
  const held = layers[place]
  if (held?.status === 'active') {
    const until = periodEndsAt ?? endOf(held) ?? new Date().toISOString()
    const next = layers.with(place, ending(held, until))
    await accounts.update(account.id, { subscription: asSubscription(next) })
  }
  // Its payment may still be on the way, and must not begin a membership that nobody ends.
  shop.rememberEvent(eventId, paddleId ?? '')
  return DONE
}

/** It is real money, and somebody may be owed something: staff find it among the orders, and in their log. */
function unmatched({ accounts, shop, audit }: Till, meaning: Meaning, why: string): Heard {
  const { accountId, eventId } = meaning
  console.error(`  Paddle: ${why}.`)
  shop.recordOrder({
    accountId: accountId ?? 'unknown',
    item: { id: 'unknown', name: 'Unmatched payment', price: 0 },
    status: 'unmatched',
    provider: 'paddle',
    note: eventId,
  })
  const whose = accounts.peek(accountId ?? '')?.username ?? accountId ?? 'unknown'
  audit.write('paddle', 'unmatched', whose, `${why} (${eventId || 'no event id'})`)
  return { answer: { ok: true, unmatched: true } }
}
