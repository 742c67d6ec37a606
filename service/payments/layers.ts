// A membership can lie under another one: a gift covers what its member pays for, and gives way to it again. So each
// account has layers, the newest first, and the first is the one that counts.
import type { IsoTime, Milliseconds, Subscription } from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import { stillGoing } from '../shop/ownership.ts'

export function layersOf({ subscription }: Pick<Account, 'subscription'>): Subscription[] {
  return subscription ? [subscription, ...(subscription.covers ?? [])] : []
}

export function asSubscription([top, ...under]: readonly Subscription[]): Subscription | null {
  if (!top) return null
  const { covers: _, ...alone } = top
  return under.length > 0 ? { ...alone, covers: under } : alone
}

/** What is over stops counting at once, whether anybody has written that down yet or not. */
export const isRunning = (record: Subscription, now?: Milliseconds) =>
  record.status !== 'ended' && stillGoing(record, now)

/** The membership that its member can cancel. The one that is paid for may lie under a gift. */
export function cancellable(account: Pick<Account, 'subscription'>): Subscription | undefined {
  const layers = layersOf(account)
  return layers.find(({ paddleId, status }) => paddleId && status !== 'ended') ?? layers[0]
}

/** When the time is over that is paid for. */
export const endOf = ({ until, renews }: Subscription) => until ?? renews

/** It isn't paid again, and stays until what was paid for is over. */
export function ending(record: Subscription, until: IsoTime): Subscription {
  const { before = 'free', cancelled = new Date().toISOString() } = record
  return { ...record, status: 'ending', renews: null, until, before, cancelled }
}

/** What the payment processor goes on taking money for. */
export function billed(layers: readonly Subscription[]): string[] {
  return layers.flatMap(({ status, paddleId }) =>
    status === 'active' && paddleId ? [paddleId] : [],
  )
}
