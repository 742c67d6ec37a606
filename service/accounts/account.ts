// A member of the public service, as the service keeps them, and what other rooms may ask of the accounts.
import type { Request } from 'express'
import type { Secrets } from '../../ground/secrets/secrets.ts'
import type { Accounts } from '../../play/core.ts'
import type {
  IsoTime,
  Lendable,
  Milliseconds,
  PostalAddress,
  Subscription,
  Suspension,
  Tier,
} from '../../protocol/index.ts'
import type { Mail } from '../mail/mailer.ts'

/** SHA-256 of a token, in hexadecimal. No token is ever kept itself. */
export type TokenHash = string

export interface Device {
  id: TokenHash
  label: string
  firstSeen: Milliseconds
  lastSeen: Milliseconds
}

/** A game system or a set of content that somebody owns. Payments alone write it. */
export interface Entitlement {
  /** Of the game system or the set, not of the shop's item. */
  id: string
  /** "system", or the kind of content. */
  kind: string
  name?: string
  itemId?: string
  since?: IsoTime
  /** An order, a payment, "admin:" and who gave it, or "pick" for the pick of the month. */
  via?: string
  /** When it stops counting; left out, it is for good. */
  until?: IsoTime
}

/** A record is replaced, never changed in place: ask for it again after a wait. */
export type Account = Readonly<{
  id: string
  username: string
  /** The name in lower case; no two accounts share one. */
  usernameKey: string
  email: string
  passwordHash: string
  terms: { version: string; acceptedAt: IsoTime } | null
  marketingOptIn: boolean
  marketingUpdatedAt: IsoTime
  tier: Tier
  admin: boolean
  permissions: readonly string[]
  emailVerified: boolean
  emailToken: TokenHash | null
  emailTokenExpires: Milliseconds | null
  createdAt: IsoTime
  updatedAt: IsoTime

  /** The address was confirmed in a browser that wasn't signed in here: perhaps by somebody else than who typed it. */
  confirmedElsewhere?: boolean
  resetToken?: TokenHash | null
  resetExpires?: Milliseconds | null
  magicToken?: TokenHash | null
  magicExpires?: Milliseconds | null
  magicRemember?: boolean | null
  pendingEmail?: string | null
  pendingEmailToken?: TokenHash | null
  pendingEmailCancel?: TokenHash | null
  pendingEmailExpires?: Milliseconds | null
  previousEmail?: string | null
  previousEmailUndo?: TokenHash | null
  previousEmailExpires?: Milliseconds | null
  devices?: readonly Device[]
  address?: PostalAddress | null
  suspended?: Suspension | null
  role?: string | null
  discord?: { id: string; username: string; linkedAt: IsoTime } | null
  /** The membership that was bought or given. */
  subscription?: Subscription | null
  owns?: readonly Entitlement[]
  paddleCustomerId?: string | null
  /** Subscriptions that don't renew any more, and that the payment processor hasn't stopped yet. */
  toStop?: readonly string[]
}>

export type AccountChanges = Partial<Omit<Account, 'id' | 'createdAt' | 'updatedAt'>>

export interface NewAccount {
  username: string
  usernameKey: string
  email: string
  passwordHash: string
  termsVersion: string
  marketingOptIn: boolean
}

export interface AccountStore {
  readonly byId: ReadonlyMap<string, Account>
  peek(id: string): Account | null
  findByUsernameKey(key: string): Account | null
  findByEmail(email: string): Account | null
  all(): Account[]
  /** Rejects with "taken" when the name or the address belongs to somebody. */
  create(wanted: NewAccount): Promise<Account>
  /** Memory, disk, listeners, answer. Null when there is no such account. */
  update(id: string, changes: AccountChanges): Promise<Account | null>
  onUpdate(listener: (account: Account, changes: AccountChanges) => void): void
  remove(id: string): Promise<boolean>
  /** Awaited before the account goes, while it can still be read. */
  onRemove(listener: (account: Account) => void | Promise<void>): void
  /** Writes what waits, for a server that stops. */
  flush(): void
}

export interface PasswordLink {
  greeting: string
  why: string
  kind?: string
}

/** The accounts, as every other room of the service knows them. Nobody else reads a cookie. */
export interface Auth extends Accounts {
  accounts: AccountStore | null
  /** The accounts folder in mode "on", else null: other stores lie beside it. */
  dir: string | null
  secrets: Secrets | null
  accountFromRequest(request: Pick<Request, 'headers'>): Account | null
  revokeSessions(accountId: string): void
  sendPasswordLink(request: Request, account: Account, link: PasswordLink): Promise<void>
  /** Sends a letter on its way. Nobody waits for it. */
  post(letter: Mail): void
  /**
   * Ends whatever an account is still billed for. Asked before it is deleted, and before staff take its membership
   * away; payments fill it in. Answers null, or the sentence why that failed and nothing may change.
   */
  stopRenewal: (account: Account) => Promise<string | null>
  /** The sets an account owns and could lend a table. The shop fills it in; without one there are none. */
  lendableOwnedBy: (account: Account) => Lendable[]
}
