// Asked before staff change somebody's membership. Nobody goes on paying for more than they have, and the next payment
// would bring it back. What stops payments answers null, or the sentence why that failed and nothing may change.
import { tierRank } from '../../ground/tiers.ts'
import { isGift, type Subscription, type Tier } from '../../protocol/index.ts'
import type { Account, AccountChanges, Auth } from '../accounts/account.ts'
import { billed, isRunning, layersOf, takenWith } from '../payments/layers.ts'
import { withLayers } from '../payments/new-membership.ts'

/** They move to another tier. A better one is a present, and they go on with their own. */
export const stopWhatIsLost = (auth: Pick<Auth, 'stopRenewal'>, account: Account, to: Tier) =>
  stopIf(
    auth,
    account,
    layersOf(account).filter(({ tier }) => tierRank(tier) > tierRank(to)),
  )

/** Afterwards: a better gift is taken back by that, or their next payment would bring it back. */
export function movedTo(tier: Tier, account: Account | null): AccountChanges {
  const layers = account ? layersOf(account) : []
  const left = layers.filter(
    (each) => !isGift(each) || !isRunning(each) || tierRank(each.tier) <= tierRank(tier),
  )
  return { tier, ...(account && left.length < layers.length && withLayers(account, left)) }
}

/** A tier is taken back. Whoever had it as a gift goes on with the one that they pay for. */
export const stopWhatIsTaken = (auth: Pick<Auth, 'stopRenewal'>, account: Account, taken: Tier) =>
  stopIf(auth, account, takenWith(taken, layersOf(account)))

async function stopIf(
  auth: Pick<Auth, 'stopRenewal'>,
  account: Account,
  lost: readonly Subscription[],
): Promise<string | null> {
  return billed(lost).length > 0 ? auth.stopRenewal(account) : null
}
