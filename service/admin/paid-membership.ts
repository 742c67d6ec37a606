// Asked before staff change somebody's membership. Nobody goes on paying for more than they have, and the next payment
// would bring it back. Each answers null, or the sentence why that failed and nothing may change.
import { tierRank } from '../../ground/tiers.ts'
import type { Subscription, Tier } from '../../protocol/index.ts'
import type { Account, Auth } from '../accounts/account.ts'
import { billed, layersOf, takenWith } from '../payments/layers.ts'

/** They move to another tier. A better one is a present, and they go on with their own. */
export const stopWhatIsLost = (auth: Pick<Auth, 'stopRenewal'>, account: Account, to: Tier) =>
  stopIf(
    auth,
    account,
    layersOf(account).filter(({ tier }) => tierRank(tier) > tierRank(to)),
  )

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
