// The end of what was given for a while, and of memberships that don't renew.
import { setImmediate as nextTurn } from 'node:timers/promises'
import type { Milliseconds } from '../../protocol/index.ts'
import type { Account, AccountChanges, AccountStore } from '../accounts/account.ts'
import { stillGoing } from '../shop/ownership.ts'
import { asSubscription, counting, isRunning, layersOf } from './layers.ts'
import { leftToThem, withLayers } from './new-membership.ts'

/** What has run out on an account, as a change to it; null when nothing has. */
function whatEnded(account: Account, now: Milliseconds): AccountChanges | null {
  const owns = (account.owns ?? []).filter((each) => stillGoing(each, now))
  const membership = endOfMembership(account, now)
  if (owns.length === (account.owns ?? []).length) return membership
  return { ...membership, owns }
}

function endOfMembership(account: Account, now: Milliseconds): AccountChanges | null {
  const layers = layersOf(account)
  const [top] = layers
  if (!top || top.status === 'ended' || layers.every((each) => isRunning(each, now))) return null
  const left = leftToThem(account).filter((each) => isRunning(each, now))
  const before = layers.at(-1)?.before ?? 'free'
  const ended = new Date(now).toISOString()
  return {
    ...(left.length > 0
      ? withLayers(account, left)
      : { subscription: asSubscription([{ ...top, status: 'ended', ended }]) }),
    // Somebody may have moved the account to another tier since.
    ...(layers.some(({ tier }) => tier === account.tier) && {
      tier: counting(left, now)?.tier ?? before,
    }),
  }
}

/** Ends whatever has run out, and answers how many accounts that changed. */
export async function expire(
  accounts: AccountStore,
  now: Milliseconds = Date.now(),
): Promise<number> {
  let changed = 0
  for (const { id } of accounts.all()) {
    const account = accounts.peek(id)
    const changes = account && whatEnded(account, now)
    if (!changes) continue
    await accounts.update(id, changes)
    changed += 1
    // Hundreds may end together, and the tables want their turn in between.
    await nextTurn()
  }
  return changed
}
