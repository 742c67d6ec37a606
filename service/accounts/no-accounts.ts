import type { Auth } from './account.ts'

/** Nobody signs in here: the way a host's own machine runs. */
export function noAccounts(): Auth {
  return {
    enabled: false,
    mode: 'off',
    accounts: null,
    dir: null,
    secrets: null,
    tierOf: () => null,
    accountFor: () => null,
    accountFromRequest: () => null,
    revokeSessions() {},
    async sendPasswordLink() {},
    post() {},
    stopRenewal: async () => null,
    lendableOwnedBy: () => [],
  }
}
