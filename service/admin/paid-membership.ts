// Asked before staff change somebody's membership. Nobody goes on paying for more than they have, and the next payment
// would bring it back. What stops payments answers null, or the sentence why that failed and nothing may change.
import { tierRank } from '../../ground/tiers.ts'
import { isGift, type Subscription, type Tier } from '../../protocol/index.ts'
import type { Account, AccountChanges, Auth } from '../accounts/account.ts'
import { billed, isRunning, layersOf, takenWith } from '../payments/layers.ts'
import { withLayers } from '../payments/new-membership.ts'

/** For a move to another tier: ends payments for a better one. Whoever pays for less goes on with that. */
export const stopWhatIsLost = (auth: Pick<Auth, 'stopRenewal'>, account: Account, to: Tier) =>
  stopIf(
    auth,
    account,
    layersOf(account).filter(({ tier }) => tierRank(tier) > tierRank(to)),
  )

/** What the move changes. Better gifts end too, or the next payment would bring them back. */
export function movedTo(tier: Tier, account: Account | null): AccountChanges {
  const layers = account ? layersOf(account) : []
  const left = layers.filter(
    (each) => !isGift(each) || !isRunning(each) || tierRank(each.tier) <= tierRank(tier),
  )
  return { tier, ...(account && left.length < layers.length && withLayers(account, left)) }
}

/** For a tier that is taken back. Whoever had it as a gift goes on with the one that they pay for. */
export const stopWhatIsTaken = (auth: Pick<Auth, 'stopRenewal'>, account: Account, taken: Tier) =>
  stopIf(auth, account, takenWith(taken, layersOf(account)))

async function stopIf(
  auth: Pick<Auth, 'stopRenewal'>,
  account: Account,
  lost: readonly Subscription[],
): Promise<string | null> {
  return billed(lost).length > 0 ? auth.stopRenewal(account) : null
}
