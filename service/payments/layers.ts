// A membership can lie under another one: a gift covers what its member pays for, and a purchase what they had before
// it. Each lasts until its own time is over, and gives way to the next. So each account has layers, the newest first.
import { tierRank } from '../../ground/tiers.ts'
import {
  type IsoTime,
  isGift,
  type Milliseconds,
  type Subscription,
  type Tier,
} from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import { stillGoing } from '../shop/ownership.ts'

type Member = Pick<Account, 'subscription'>

export function layersOf({ subscription }: Member): Subscription[] {
  return subscription ? [subscription, ...(subscription.covers ?? [])] : []
}

export function asSubscription(layers: readonly Subscription[]): Subscription | null {
  const [top, ...under] = layers.map(({ covers: _, ...alone }) => alone)
  if (!top) return null
  return under.length > 0 ? { ...top, covers: under } : top
}

/** Of a subscription of the processor's; what has none is known by its order. -1 when there is none. */
export const placeOf = (
  layers: readonly Subscription[],
  paddleId: string | null | undefined,
  via: string | null | undefined,
) => layers.findIndex((each) => (each.paddleId ? each.paddleId === paddleId : each.via === via))

/** What is over stops counting at once, whether anybody has written that down yet or not. */
export const isRunning = (record: Subscription, now?: Milliseconds) =>
  record.status !== 'ended' && stillGoing(record, now)

/** The one that counts: what was given last, unless something better was bought. So no gift takes that away. */
export function counting(
  layers: readonly Subscription[],
  now?: Milliseconds,
): Subscription | undefined {
  const running = layers.filter((each) => isRunning(each, now))
  const bought = running.find((each) => !isGift(each))
  return running.find(({ tier }) => tierRank(tier) >= tierRank(bought?.tier))
}

/** What somebody has now: after a refund, staff may have moved them back to another one that they had paid for. */
export function heldNow(account: Pick<Account, 'tier' | 'subscription'>): Subscription | undefined {
  const layers = layersOf(account)
  const top = counting(layers)
  if (top?.tier === account.tier) return top
  return layers.find((each) => each.tier === account.tier && isRunning(each)) ?? top
}

/** The membership that its member can cancel: what they bought last, which may lie under a gift. */
export function cancellable(account: Member): Subscription | undefined {
  const layers = layersOf(account)
  return layers.find((each) => !isGift(each) && isRunning(each)) ?? counting(layers) ?? layers[0]
}

/** When the time is over that is paid for. */
export const endOf = ({ until, renews }: Subscription) => until ?? renews

/** When it was bought or given, which orders them. */
export const boughtAt = ({ paidAt, since }: Subscription) => paidAt ?? since

/** What its member has again once a membership is over, if they let it end; under a gift for good, what they bought. */
export function comingBack(
  account: Pick<Account, 'tier' | 'subscription'>,
  after = counting(layersOf(account)),
): Subscription | undefined {
  const layers = layersOf(account)
  // Whoever was moved to another tier by staff stays there.
  if (!after || counting(layers)?.tier !== account.tier) return undefined
  const others = layers.filter((each) => each !== after && each !== counting(layers))
  const end = isGift(after) ? after.until : endOf(after)
  if (end) return counting(others, Date.parse(end))
  return others.find((each) => !isGift(each) && isRunning(each))
}

/** It isn't paid again, and stays until what was paid for is over. */
export function ending(record: Subscription, until: IsoTime): Subscription {
  const { before = 'free', cancelled = new Date().toISOString() } = record
  return { ...record, status: 'ending', renews: null, until, before, cancelled }
}

/** What goes when staff take a tier back: what they gave, or else what was bought. */
export function takenWith(tier: Tier, layers: readonly Subscription[]): Subscription[] {
  const those = layers.filter((each) => each.tier === tier)
  const gifts = those.filter(isGift)
  return gifts.length > 0 ? gifts : those
}

/** What the payment processor goes on taking money for. */
export function billed(layers: readonly Subscription[]): string[] {
  return layers.flatMap(({ status, paddleId }) =>
    status === 'active' && paddleId ? [paddleId] : [],
  )
}
