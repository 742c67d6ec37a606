// The one way in which anybody comes to own anything: a purchase, a payment that the processor tells of, and a gift
// from staff all end here.
import {
  type Interval,
  type IsoTime,
  isGift,
  type Milliseconds,
  type Subscription,
  type Tier,
} from '../../protocol/index.ts'
import type { Account, AccountChanges, AccountStore, Entitlement } from '../accounts/account.ts'
import type { ShopItem } from '../shop/items.ts'
import { entitlementOf, stillGoing } from '../shop/ownership.ts'
import { asSubscription, billed, ending, isRunning, layersOf } from './layers.ts'
import { periodFrom } from './length.ts'

export interface Grant {
  /** An order, a payment, or "admin:" and who gives it. */
  via: string
  /** Left out, it is for good; a membership then renews. */
  until?: IsoTime | null
  /** The processor's subscription that pays for it. */
  paddleId?: string | null
  /** When it was paid. */
  paidAt?: IsoTime | null
}

/** A membership as it is sold. */
export type Plan = { itemId: string; tier: Tier; interval: Interval }

/** Gives what an item gives. Null when the account is gone. */
export async function fulfil(
  accounts: AccountStore,
  accountId: string,
  item: ShopItem,
  grant: Grant,
): Promise<Account | null> {
  if (item.kind === 'tier') {
    const plan = { itemId: item.id, tier: item.grants.tier, interval: item.interval }
    return subscribe(accounts, accountId, plan, grant)
  }
  const account = accounts.peek(accountId)
  const core = entitlementOf(item)
  if (!account || !core) return account
  const { via, until } = grant
  const since = new Date().toISOString()
  const given = { ...core, itemId: item.id, since, via, ...(until && { until }) }
  const owns = account.owns ?? []
  const held = owns.find((each) => isSame(each, given))
  // What somebody bought for good must not end with a gift of a week.
  if (held && outlasts(held, given)) return account
  return accounts.update(accountId, {
    owns: [...owns.filter((each) => !isSame(each, given)), given],
  })
}

/** The same for a membership, also one that the shop doesn't know any more. */
export async function subscribe(
  accounts: AccountStore,
  accountId: string,
  plan: Plan,
  grant: Grant,
): Promise<Account | null> {
  const account = accounts.peek(accountId)
  return account && accounts.update(accountId, membershipChanges(account, plan, grant, Date.now()))
}

function membershipChanges(
  account: Account,
  plan: Plan,
  grant: Grant,
  now: Milliseconds,
): AccountChanges {
  const layers = layersOf(account)
  const { paddleId } = grant
  const place = paddleId ? layers.findIndex((each) => each.paddleId === paddleId) : -1
  const record = newRecord(account, layers[place], plan, grant, now)
  // A gift keeps also what has run out under it: the oldest knows the tier that all of them lead back to.
  const covered = isGift(record) ? layers.filter(({ status }) => status !== 'ended') : []
  const next = place >= 0 ? layers.with(place, record) : [record, ...covered]
  // Under a gift only the record changes.
  return { ...withLayers(account, next), tier: place > 0 ? account.tier : plan.tier }
}

/** What gives way must not be paid for any longer either. */
function withLayers(account: Account, next: readonly Subscription[]): AccountChanges {
  const left = billed(layersOf(account)).filter((id) => !next.some((each) => each.paddleId === id))
  return {
    subscription: asSubscription(next),
    ...(left.length > 0 && { toStop: [...(account.toStop ?? []), ...left] }),
  }
}

function newRecord(
  account: Account,
  held: Subscription | undefined,
  plan: Plan,
  { via, until, paddleId, paidAt }: Grant,
  now: Milliseconds,
): Subscription {
  const record: Subscription = {
    ...plan,
    since: new Date(now).toISOString(),
    renews: until ?? periodFrom(now, plan.interval),
    status: 'active',
    via,
  }
  if (!paddleId) return until ? { ...record, until, before: account.tier } : record
  const first = held?.paidAt ?? paidAt
  const paid = { ...record, paddleId, ...(first && { paidAt: first }) }
  if (!until) return paid
  return ending({ ...paid, ...(held?.before && { before: held.before }) }, until)
}

/**
 * Takes back what an item gives. A membership only from whoever is on its tier: they go on with another one that they
 * pay for, if it was a gift over that.
 */
export async function revoke(
  accounts: AccountStore,
  accountId: string,
  item: ShopItem,
): Promise<Account | null> {
  const account = accounts.peek(accountId)
  if (!account) return null
  if (item.kind === 'tier') {
    if (account.tier !== item.grants.tier) return account
    const left = layersOf(account).filter(
      (each) => each.tier !== item.grants.tier && isRunning(each),
    )
    return accounts.update(accountId, {
      tier: left[0]?.tier ?? 'free',
      ...withLayers(account, left),
    })
  }
  const core = entitlementOf(item)
  const owns = (account.owns ?? []).filter((each) => !core || !isSame(each, core))
  return accounts.update(accountId, { owns })
}

type Named = Pick<Entitlement, 'kind' | 'id'>

const isSame = (one: Named, other: Named) => one.kind === other.kind && one.id === other.id

function outlasts(held: Entitlement, given: Entitlement): boolean {
  if (!given.until || !stillGoing(held)) return false
  return !held.until || Date.parse(held.until) > Date.parse(given.until)
}
