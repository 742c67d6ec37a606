// The community's pick of the month. Nobody is given it: while an account's window is open it counts as owned, and
// then it stops counting. Months are those of UTC.
import { isText, shape } from '../../ground/input/shape.ts'
import { allowanceFor } from '../../ground/tiers.ts'
import type { Milliseconds, MonthlyPick } from '../../protocol/index.ts'
import type { Entitlement } from '../accounts/account.ts'
import type { ShopItem } from './items.ts'
import { entitlementOf, type Holder } from './ownership.ts'

export type { MonthlyPick }

const DAY: Milliseconds = 86_400_000

export const MONTH = /^\d{4}-(0[1-9]|1[0-2])$/
export const isPick = shape<MonthlyPick>({ month: isText, itemId: isText, by: isText, at: isText })

export const monthOf = (when: Milliseconds) => new Date(when).toISOString().slice(0, 7)

/** Four weeks are the whole month, however long it is. */
export function pickWindowEnd(month: string, weeks: number): Milliseconds {
  const [year = 0, number = 1] = month.split('-').map(Number)
  return weeks >= 4 ? Date.UTC(year, number) : Date.UTC(year, number - 1) + weeks * 7 * DAY
}

/** What the month's pick gives an account at a moment of that month. */
export function entitlementByPick(
  { month, item }: { month: string; item: ShopItem },
  account: Pick<Holder, 'tier'>,
  when: Milliseconds,
): Entitlement | null {
  const weeks = allowanceFor(account.tier).featuredWeeks ?? 0
  const end = pickWindowEnd(month, weeks)
  const core = entitlementOf(item)
  if (weeks === 0 || when >= end || !core) return null
  return { ...core, via: 'pick', until: new Date(end).toISOString() }
}
