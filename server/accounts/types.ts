// What the rest of the server knows of accounts. On a host's own machine they are off.
import type { IncomingMessage } from 'node:http'
import type { Tier } from '../../protocol/index.ts'

export interface AccountSummary {
  id: string
  username: string
  tier: Tier
  admin: boolean
  emailVerified: boolean
}

/** The whole record, as the account store keeps it. Only what others read is named here. */
export interface Account extends AccountSummary {
  email: string
}

/** Seals and opens the private files that lie beside the accounts. */
export interface Secrets {
  seal(text: string): string
  open(sealed: string): string
}

export interface AccountStore {
  peek(id: string): Account | null
  /** The listener is awaited before an account is deleted. */
  onRemove?(listener: (account: Account) => void | Promise<void>): void
}

export interface Accounts {
  enabled: boolean
  mode: 'off' | 'preview' | 'on'
  accounts: AccountStore | null
  /** Who a browser is signed in as, by its Cookie header. */
  accountFor(cookie: string | undefined): AccountSummary | null
  accountFromRequest(request: IncomingMessage): Account | null
  dir?: string | null
  secrets?: Secrets | null
  /** Writes pending session changes at once. */
  flush?(): void
}
