// What an account has. It lies on the account, where payments write it; here it is only read.
import { oneOf } from '../../ground/input/shape.ts'
import type { Access, Milliseconds } from '../../protocol/index.ts'
import type { Account, Entitlement } from '../accounts/account.ts'
import type { ShopItem } from './items.ts'

export type { Access }

/** How a game system that is installed here is offered. */
export const ACCESS = {
  free: 'Free for everybody',
  owned: 'For sale — shown to people who own it',
  hidden: 'Not published — shown to nobody',
} as const satisfies Record<Access, string>

export const isAccess = oneOf<Access>('free', 'owned', 'hidden')

/** As much of an account as decides what it may use. */
export type Holder = Pick<Account, 'tier' | 'owns'>

/** Whether something that may have been given for a while still counts. */
export function stillGoing(
  { until }: Pick<Entitlement, 'until'>,
  now: Milliseconds = Date.now(),
): boolean {
  return !until || !(Date.parse(until) <= now)
}

export function owns(account: Holder, kind: string, id: string): boolean {
  return (account.owns ?? []).some(
    (each) => each.kind === kind && each.id === id && stillGoing(each),
  )
}

/** What buying an item makes somebody own; null for a membership. */
export function entitlementOf(item: ShopItem): { id: string; kind: string; name: string } | null {
  const { name } = item
  if (item.kind === 'system') return { id: item.grants.systemId, kind: 'system', name }
  if (item.kind === 'content') {
    return { id: item.grants.contentId, kind: item.grants.contentKind, name }
  }
  return null
}

/** Whether there is nothing left to buy. A membership is the same one by the month, by the year and as a gift. */
export function hasItem(account: Holder | null, item: ShopItem): boolean {
  if (!account) return false
  if (item.kind === 'tier') return account.tier === item.grants.tier
  const core = entitlementOf(item)
  return core !== null && owns(account, core.kind, core.id)
}
