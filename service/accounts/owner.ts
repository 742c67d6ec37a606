import type { Account } from './account.ts'

/**
 * Whether the server is this account's. With an owner's address set, whoever holds it must have proved it: anybody
 * can type an address into a form.
 */
export function isOwner(
  { admin, email, emailVerified }: Pick<Account, 'admin' | 'email' | 'emailVerified'>,
  ownerAddress: string,
): boolean {
  if (!admin) return false
  return !ownerAddress || (emailVerified && email.toLowerCase() === ownerAddress)
}
