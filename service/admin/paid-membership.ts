// Asked before staff change somebody's membership. Nobody goes on paying for more than they have, and the next payment
// would bring it back. Each answers null, or the sentence why that failed and nothing may change.
import { tierRank } from '../../ground/tiers.ts'
import type { Tier } from '../../protocol/index.ts'
import type { Account, Auth } from '../accounts/account.ts'
import { billed, layersOf } from '../payments/layers.ts'

/** They move to another tier. A better one is a present, and they go on with their own. */
export const stopWhatIsLost = (auth: Pick<Auth, 'stopRenewal'>, account: Account, to: Tier) =>
  stopIf(auth, account, (tier) => tierRank(tier) > tierRank(to))

/** A tier is taken back. Whoever had it as a gift goes on with the one that they pay for. */
export const stopWhatIsTaken = (auth: Pick<Auth, 'stopRenewal'>, account: Account, taken: Tier) =>
  stopIf(auth, account, (tier) => tier === taken)

async function stopIf(
  auth: Pick<Auth, 'stopRenewal'>,
  account: Account,
  isLost: (tier: Tier) => boolean,
): Promise<string | null> {
  const lost = billed(layersOf(account).filter(({ tier }) => isLost(tier)))
  return lost.length > 0 ? auth.stopRenewal(account) : null
}
