// Between a payment and the processor's word of it lie seconds, or days when something is broken. Nobody who has paid
// may be let pay again meanwhile, so the processor is asked how the checkouts stand that somebody left.
import { setTimeout as pause } from 'node:timers/promises'
import { reasonOf } from '../../ground/input/reason.ts'
import { makeKeyLimiter } from '../../ground/limits/rate-limiter.ts'
import type { Milliseconds } from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import type { Order } from '../shop/orders.ts'
import { hasItem } from '../shop/ownership.ts'
import { checkoutState } from './paddle/calls.ts'
import type { Till } from './till.ts'

/** The shop shows nothing until then. */
const PATIENCE: Milliseconds = 2_000
/** Whoever left one longer ago is asked for once they want to buy something again. */
const JUST_LEFT: Milliseconds = 3 * 86_400_000
const MOST_ASKED = 5
/** Then the processor has long given up telling us, and staff have had to help. */
const WAITED_FOR: Milliseconds = 14 * 86_400_000

/** Asks how the newest checkouts stand, and answers those that can still be paid. */
export async function askAbout(
  { shop, settings }: Till,
  orders: readonly Order[],
): Promise<Order[]> {
  const newest = orders.slice(-MOST_ASKED)
  const states = await Promise.all(
    newest.map(async ({ id, status, checkout }) => {
      if (!settings || !checkout || status !== 'started') return null
      const state = await checkoutState(settings, checkout.id)
      if (state === 'paid') {
        const paid = new Date().toISOString()
        shop.noteCheckout(id, { status: 'paid', checkout: { ...checkout, paid } })
      }
      if (state === 'over') shop.noteCheckout(id, { status: 'failed' })
      return state
    }),
  )
  return newest.filter((_, at) => states[at] === 'open')
}

/** For a visitor of the shop, who may come from the checkout. */
export function lookingAtCheckouts(till: Till): (accountId: string) => Promise<void> {
  const mayAsk = makeKeyLimiter(MOST_ASKED, 0.2)
  return async (accountId) => {
    const recent = till.shop
      .openOrders(accountId)
      .filter(({ status, at }) => status === 'started' && Date.now() - Date.parse(at) < JUST_LEFT)
    if (recent.length === 0 || !mayAsk(accountId)) return
    const asked = askAbout(till, recent).catch((fault) => {
      console.error(`  Paddle: what it says of a checkout was lost (${reasonOf(fault)}).`)
    })
    await Promise.race([asked, pause(PATIENCE, undefined, { ref: false })])
  }
}

/** What somebody has paid for and hasn't got yet. */
export function awaitedBy({ shop }: Pick<Till, 'shop'>, account: Account): Order[] {
  return shop.openOrders(account.id).filter(({ itemId, checkout }) => {
    const item = shop.get(itemId)
    // Staff may have given it to them meanwhile.
    if (!checkout?.paid || (item && hasItem(account, item))) return false
    return Date.now() - Date.parse(checkout.paid) < WAITED_FOR
  })
}

export function waitingFor(orders: readonly Order[]): string {
  const names = new Intl.ListFormat('en').format(orders.map(({ itemName }) => itemName))
  return `You’ve paid for ${names}. We’re waiting for our payment provider to confirm it, which can take a few minutes. Please don’t pay again.`
}
