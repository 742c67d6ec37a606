import type { PublicAccount } from '../../../../protocol/accounts.ts'
import { getJson } from '../../service/post-json.ts'

/** After a change whose answer doesn't bring the account along. */
export async function reloadAccount(onAccount: (account: PublicAccount) => void): Promise<void> {
  const answer = await getJson('/api/auth/me').catch(() => null)
  if (answer?.account) onAccount(answer.account)
}
