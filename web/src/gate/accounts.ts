/** Who is signed in at the gate. */
export interface Accounts {
  enabled: boolean
  account: { username: string } | null
}

/** A host's own server knows nobody, and asks nobody to sign in. */
export const NO_ACCOUNTS: Accounts = { enabled: false, account: null }
