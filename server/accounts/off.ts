import type { Accounts } from './types.ts'

/** Nobody signs in here: the way a host's own machine runs. */
export function accountsOff(): Accounts {
  return {
    enabled: false,
    mode: 'off',
    accounts: null,
    accountFor: () => null,
    accountFromRequest: () => null,
  }
}

export function maskEmail(address: string): string {
  const at = address.lastIndexOf('@')
  return at > 0 ? `${address.slice(0, 1)}•••${address.slice(at)}` : '•••'
}
