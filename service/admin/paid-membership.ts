import { tierRank } from '../../ground/tiers.ts'
import type { Tier } from '../../protocol/index.ts'
import type { Account, Auth } from '../accounts/account.ts'
import { layersOf } from '../payments/layers.ts'

/**
 * Asked before staff move somebody to another tier. Nobody goes on paying for more than they have, and the next payment
 * would bring it back. Answers null, or the sentence why that failed and nothing may change.
 */
export async function stopWhatIsLost(
  auth: Pick<Auth, 'stopRenewal'>,
  account: Account,
  tier: Tier,
): Promise<string | null> {
  const isLost = layersOf(account).some(
    (each) => each.paddleId && each.status === 'active' && tierRank(each.tier) > tierRank(tier),
  )
  return isLost ? auth.stopRenewal(account) : null
}
