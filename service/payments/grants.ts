// The one way in which anybody comes to own anything: a purchase, a payment that the processor tells of, and a gift
// from staff all end here.
import { isGift } from '../../protocol/index.ts'
import type { Account, AccountStore, Entitlement } from '../accounts/account.ts'
import type { ShopItem } from '../shop/items.ts'
import { entitlementOf } from '../shop/ownership.ts'
import { counting, layersOf, takenWith } from './layers.ts'
import { type Grant, type Plan, withLayers, withMembership } from './new-membership.ts'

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
  // Staff may correct a gift by another one, and what somebody bought for good outlasts them all.
  if (held && !held.until && !isGift(held) && isGift(given)) return account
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
  return account && accounts.update(accountId, withMembership(account, plan, grant, Date.now()))
}

/** Takes back what an item gives. Whoever had another membership under the one that is taken goes on with that. */
export async function revoke(
  accounts: AccountStore,
  accountId: string,
  item: ShopItem,
): Promise<Account | null> {
  const account = accounts.peek(accountId)
  if (!account) return null
  if (item.kind === 'tier') {
    const taken = item.grants.tier
    const layers = layersOf(account).filter(({ status }) => status !== 'ended')
    const gone = takenWith(taken, layers)
    const left = layers.filter((each) => !gone.includes(each))
    if (account.tier !== taken && left.length === layers.length) return account
    const tier = account.tier === taken ? (counting(left)?.tier ?? 'free') : account.tier
    return accounts.update(accountId, { tier, ...withLayers(account, left) })
  }
  const core = entitlementOf(item)
  const owns = (account.owns ?? []).filter((each) => !core || !isSame(each, core))
  return accounts.update(accountId, { owns })
}

type Named = Pick<Entitlement, 'kind' | 'id'>

const isSame = (one: Named, other: Named) => one.kind === other.kind && one.id === other.id
