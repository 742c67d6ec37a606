// What becomes of an account's memberships when one is bought, given or paid again. Time that was paid for stays: what
// gives way lies under the new one until its own period is over, and isn't paid again.
import { tierRank } from '../../ground/tiers.ts'
import {
  type Interval,
  type IsoTime,
  isGift,
  type Milliseconds,
  type Subscription,
  type Tier,
} from '../../protocol/index.ts'
import type { Account, AccountChanges } from '../accounts/account.ts'
import {
  asSubscription,
  billed,
  boughtAt,
  counting,
  ending,
  endOf,
  isRunning,
  layersOf,
} from './layers.ts'
import { periodFrom } from './length.ts'

/** A membership as it is sold. */
export type Plan = { itemId: string; tier: Tier; interval: Interval }

/** What the processor tells of a payment. */
export interface Paid {
  /** The subscription that it belongs to; a thing that is paid once has none. */
  paddleId: string | null
  /** When that was paid first. */
  at: IsoTime
  /** The end of the time that is paid for now. */
  until: IsoTime
  renews: boolean
}

export interface Grant {
  /** An order, a payment, or "admin:" and who gives it. */
  via: string
  /** Left out, it is for good; a membership then renews. */
  until?: IsoTime | null
  paid?: Paid
}

export function withMembership(
  account: Account,
  plan: Plan,
  grant: Grant,
  now: Milliseconds,
): AccountChanges {
  const layers = leftToThem(account)
  const paddleId = grant.paid?.paddleId
  const held = paddleId ? layers.findIndex((each) => each.paddleId === paddleId) : -1
  const record = newRecord(account, layers[held], plan, grant, now)
  const others =
    held >= 0 ? layers.toSpliced(held, 1) : layers.filter((each) => !isHadAgain(each, record))
  const place = held >= 0 ? held : placeAmong(others, record)
  const next = oneRenewing(others.toSpliced(place, 0, record))
  const tier = counting(next, now)?.tier ?? account.tier
  return { ...withLayers(account, next, [record]), tier }
}

/** What staff took back by a lower tier, such as after a refund, doesn't come back. */
export function leftToThem(account: Account): Subscription[] {
  const layers = layersOf(account).filter(({ status }) => status !== 'ended')
  // With and without what has run out, which the sweep may not have noted yet.
  const had = [counting(layers), counting(layers, 0)]
  if (had.some((each) => tierRank(each?.tier) <= tierRank(account.tier))) return layers
  // What lies under the one that staff left them is paid for all the same.
  const back = layers.findIndex((each) => !isGift(each) && each.tier === account.tier)
  return layers.filter(
    ({ tier }, at) => tierRank(tier) <= tierRank(account.tier) || (back >= 0 && at > back),
  )
}

function newRecord(
  account: Account,
  held: Subscription | undefined,
  plan: Plan,
  { via, until, paid }: Grant,
  now: Milliseconds,
): Subscription {
  const record: Subscription = {
    ...plan,
    since: new Date(now).toISOString(),
    renews: until ?? periodFrom(now, plan.interval),
    status: 'active',
    via,
  }
  if (until) return { ...record, until, before: account.tier }
  if (!paid) return record
  const { paddleId, at } = paid
  // The news of two payments may come the wrong way round.
  const known = held && endOf(held)
  const end = known && known > paid.until ? known : paid.until
  const bought = {
    ...record,
    renews: end,
    paidAt: held?.paidAt ?? at,
    ...(paddleId && { paddleId }),
  }
  return paid.renews ? bought : ending(bought, end)
}

/** The newest lies on top. A payment that is heard of late goes under whatever came after it. */
function placeAmong(others: readonly Subscription[], { paidAt }: Subscription): number {
  if (!paidAt) return 0
  const older = others.findIndex((each) => boughtAt(each) <= paidAt)
  return older < 0 ? others.length : older
}

/** What has no subscription at the processor can be had again, and the last time says how long it lasts. */
const isHadAgain = (held: Subscription, record: Subscription) =>
  held.tier === record.tier &&
  isGift(held) === isGift(record) &&
  ![held, record].some(({ paddleId }) => paddleId)

/** Of all that somebody bought, the newest alone is paid again. */
function oneRenewing(layers: readonly Subscription[]): Subscription[] {
  const newest = layers.find((each) => !isGift(each) && isRunning(each))
  return layers.map((each) => {
    const givesWay = each !== newest && !isGift(each) && each.status === 'active'
    return givesWay ? ending(each, endOf(each) ?? new Date().toISOString()) : each
  })
}

/** What doesn't renew here must not be billed any longer either. `fresh` was paid just now. */
export function withLayers(
  account: Account,
  next: readonly Subscription[],
  fresh: readonly Subscription[] = [],
): AccountChanges {
  const held = layersOf(account)
  const renewing = billed(next)
  const left = billed([...held, ...fresh]).filter((id) => !renewing.includes(id))
  const toStop = [...new Set([...(account.toStop ?? []), ...left])]
  // The lowest knows the tier to which all of them lead back. Staff may have set it.
  const lowest = held.findLast(({ status }) => status !== 'ended')
  const before = lowest ? (lowest.before ?? 'free') : account.tier
  const layers = next.map((each, at) =>
    at === next.length - 1 && before !== (each.before ?? 'free') ? { ...each, before } : each,
  )
  return { subscription: asSubscription(layers), ...(left.length > 0 && { toStop }) }
}
