// Where the shop meets money: what its routes and the console may ask. Everything that somebody owns was granted
// here, however they came by it.
import { setTimeout as pause } from 'node:timers/promises'
import { Turns } from '../../ground/limits/turns.ts'
import type {
  Answered,
  IsoTime,
  Milliseconds,
  PostAddress,
  ServiceRefusal,
} from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import type { ShopItem } from '../shop/items.ts'
import { checkout } from './checkout.ts'
import { expire } from './expiry.ts'
import { fulfil, revoke } from './grants.ts'
import { cancel, portal } from './membership.ts'
import { type PaymentMode, provider } from './mode.ts'
import { awaitedBy, lookingAtCheckouts, waitingFor } from './open-checkouts.ts'
import { stoppingLeftovers } from './renewals.ts'
import type { Till } from './till.ts'

type Reply<Address extends PostAddress> = Promise<Answered<Address> | ServiceRefusal>

export interface Payments {
  /** As it is now: the setting may change while the server runs. */
  provider(): PaymentMode
  /** Somebody pressed Buy or Subscribe. Unless they are `sure`, they first read what becomes of their membership. */
  checkout(account: Account, itemId: string, sure?: boolean): Reply<'/api/shop/checkout'>
  /** Asks the processor about checkouts that somebody has just left. */
  lookAtCheckouts(account: Account): Promise<void>
  /** What they have paid for without our having heard of it, in a sentence; null when there is nothing. */
  awaited(account: Account): string | null
  /** Ends the renewal. What was paid for stays until its time is over. */
  cancel(account: Account): Reply<'/api/shop/cancel'>
  /** Addresses at the processor, the only place where a card can be changed. */
  portal(account: Account): Reply<'/api/shop/portal'>
  /** Ends whatever has run out by then, and answers how many accounts that changed. */
  expire(now?: Milliseconds): Promise<number>
  /** Gives what an item gives, for good or until a time. `via` is "admin:" and who gives it. */
  fulfil(
    account: Account,
    item: ShopItem,
    grant: { via: string; until?: IsoTime | null },
  ): Promise<Account | null>
  /**
   * Takes back what an item gives. Before a membership is taken, `auth.stopRenewal` has to have ended its payments.
   */
  revoke(account: Account, item: ShopItem): Promise<Account | null>
}

/** Each writes the whole shop anew, and everybody waits for that. Somebody who presses without end leaves them room. */
const BETWEEN_PRESSES: Milliseconds = 25

export function makePayments(till: Till): Payments {
  const { accounts } = till
  const stopAll = stoppingLeftovers(till)
  const lookAtCheckouts = lookingAtCheckouts(till)
  // Two at once would each open a checkout, and both could be paid.
  const presses = new Turns()
  return {
    provider,
    checkout(account, itemId, sure = true) {
      const answer = presses.take(account.id, () =>
        // The press before it may have bought something.
        checkout(till, accounts.peek(account.id) ?? account, itemId, sure),
      )
      void presses.take(account.id, () => pause(BETWEEN_PRESSES, undefined, { ref: false }))
      return answer
    },
    lookAtCheckouts: ({ id }) => lookAtCheckouts(id),
    awaited(account) {
      const orders = awaitedBy(till, account)
      return orders.length > 0 ? waitingFor(orders) : null
    },
    cancel: (account) => cancel(till, account),
    portal: (account) => portal(till, account),
    async expire(now) {
      const ended = await expire(accounts, now)
      await stopAll()
      return ended
    },
    fulfil: ({ id }, item, grant) => fulfil(accounts, id, item, grant),
    revoke: ({ id }, item) => revoke(accounts, id, item),
  }
}
