import type { Accounts } from '../../play/core.ts'

/** Nobody signs in here: the way a host's own machine runs, and for now any other. */
export function accountsOff(asked = 'off'): Accounts {
  if (asked !== 'off') {
    console.log('  Accounts: this server has none yet, so everybody plays as a guest.')
  }
  return {
    enabled: false,
    mode: 'off',
    tierOf: () => null,
    accountFor: () => null,
    accountFromRequest: () => null,
  }
}

export function maskEmail(address: string): string {
  const at = address.lastIndexOf('@')
  return at > 0 ? `${address.slice(0, 1)}•••${address.slice(at)}` : '•••'
}
