import type { AccountConfig, PublicAccount } from '../../../protocol/accounts.ts'
import type { Allowance } from '../settings/TableOptionsForm.tsx'

/** Who is signed in at the gate. */
export interface Accounts {
  enabled: boolean
  account: PublicAccount | null
  /** What their membership lets them host. */
  allowance: Allowance | null
}

/** A host's own server knows nobody, and asks nobody to sign in. */
export const NO_ACCOUNTS: Accounts = { enabled: false, account: null, allowance: null }

export function accountsAs(
  account: PublicAccount | null,
  // Another service may say no more than whether it has accounts.
  { enabled, tiers = [] }: Pick<AccountConfig, 'enabled'> & Partial<AccountConfig>,
): Accounts {
  const tier = tiers.find(({ key }) => key === account?.tier)
  return {
    enabled,
    account,
    allowance: tier
      ? { maxPlayers: tier.limits.maxPlayers, shareContent: tier.shareContent }
      : null,
  }
}
