import type { Account } from '../../accounts/account.ts'
import { type Context, err } from './command.ts'

export const NOBODY = err('No account like that.')

const NAMES = [
  (account: Account) => account.id,
  (account: Account) => account.email,
  (account: Account) => account.username,
  (account: Account) => account.usernameKey,
]

/** By id, address or name, whichever fits first. Whoever has an address already needs no right to find its account. */
export function findAccount(
  { accounts }: Pick<Context, 'accounts'>,
  who: string | undefined,
): Account | null {
  const sought = who?.trim().toLowerCase()
  if (!sought) return null
  for (const nameOf of NAMES) {
    for (const account of accounts.byId.values()) {
      if (nameOf(account).toLowerCase() === sought) return account
    }
  }
  return null
}
