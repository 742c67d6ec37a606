// Where the shop meets money: what its routes and the console may ask. Everything that somebody owns was granted
// here, however they came by it.
import type { Answered, PostAddress, ServiceRefusal } from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'

/** Closed, pretending, or for real. */
export type PaymentMode = 'none' | 'test' | 'paddle'

type Reply<Address extends PostAddress> = Promise<Answered<Address> | ServiceRefusal>

export interface Payments {
  /** As it is now: the setting may change while the server runs. */
  provider(): PaymentMode
  /** Somebody pressed Buy or Subscribe. */
  checkout(account: Account, itemId: string): Reply<'/api/shop/checkout'>
  /** Ends the renewal. What was paid for stays until its time is over. */
  cancel(account: Account): Reply<'/api/shop/cancel'>
  /** Addresses at the processor, the only place where a card can be changed. */
  portal(account: Account): Reply<'/api/shop/portal'>
  /** Ends whatever has run out, and answers how many accounts that changed. */
  expire(): Promise<number>
}
