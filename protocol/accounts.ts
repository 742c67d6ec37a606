// The account service's addresses, and what a page knows of an account.
import type { Milliseconds, Nothing, Route } from './basics.ts'
import type { Tier } from './people.ts'

/** An ISO 8601 time. */
export type IsoTime = string

export const MAX_USERNAME = 24
export const MAX_EMAIL = 254
/** The longest text that is ever tried as a password; no password is as long. */
export const MAX_TYPED_PASSWORD = 1024
/** Of the mailed code that finishes a sign-in. */
export const CODE_DIGITS = 6

/** An account as its own pages see it: the address is masked, and whoever asks has to type the password. */
export interface PublicAccount {
  id: string
  username: string
  email: string
  emailMasked: true
  emailVerified: boolean
  tier: Tier
  admin: boolean
  marketingOptIn: boolean
  terms: { version: string; acceptedAt: IsoTime } | null
  pendingEmail: string | null
  hasAddress: boolean
  /** The service is theirs by this very email address. */
  ownsByEmail?: true
  subscription: PublicSubscription | null
}

export interface PublicSubscription {
  tier: Tier | null
  interval: string | null
  status: string | null
  since: IsoTime | null
  renews: IsoTime | null
  until: IsoTime | null
  /** By staff, so that nothing is ever paid for it. */
  given?: true
  /** The membership that comes back when this one ends. */
  next?: { tier: Tier; until: IsoTime | null }
}

interface Limits {
  /** Saved games, running or not. None at all means that hosting needs an account. */
  maxGames: number | null
  /** At one table, its GMs not counted. */
  maxPlayers: number | null
  /** At one table, its host counted. */
  maxGMs: number | null
  /** Megabytes of 1,048,576 bytes. */
  cloudMB: number | null
  /** Weeks with the shop's pick of the month. */
  featuredWeeks: number | null
}

interface Rights {
  /** Whether everybody at the table may use what this member owns. */
  shareContent: boolean
  /** Whether the service keeps copies of its own accord. */
  cloudBackups: boolean
}

export interface TierRecord extends Rights {
  key: Tier
  name: string
  /** Null is no limit. */
  limits: Limits
  blurb: string
}

/** What a tier lets its member do. */
export type Allowance = Pick<TierRecord, 'key' | 'name'> & Limits & Rights

export interface PostalAddress {
  name: string
  line1: string
  line2: string
  city: string
  region: string
  postcode: string
  country: string
}

/** The longest that each line may be. */
export const ADDRESS_LENGTHS: Readonly<Record<keyof PostalAddress, number>> = {
  name: 120,
  line1: 120,
  line2: 120,
  city: 80,
  region: 80,
  postcode: 24,
  country: 60,
}

export interface PublicDevice {
  ref: string
  label: string
  firstSeen: Milliseconds
  lastSeen: Milliseconds
  thisOne: boolean
}

export interface AccountConfig {
  enabled: boolean
  mode: 'off' | 'preview' | 'on'
  persistent: boolean
  passwordMin: number
  passwordMax: number
  tiers: readonly TierRecord[]
  /** Memberships can be had in the shop. */
  selling?: true
  termsVersion: string
  captchaSiteKey: string | null
  copyright: string
}

export interface SignedIn {
  account: PublicAccount
  allowance: Allowance
}

/** The password was right, and this browser is new: a mailed code finishes the sign-in. */
export interface NeedsCode {
  needsCode: true
  challenge: string
  sentTo: string
}

/** A set of content that its owner may lend a table. */
export interface Lendable {
  id: string
  name: string
  kind: string
  kindName: string
  lendable: boolean
}

interface Ok {
  ok: true
}

export interface AccountPosts {
  '/api/auth/check-password': Route<
    { password: string; username: string; email: string },
    { ok: boolean; problems: string[] }
  >
  '/api/auth/register': Route<
    {
      username: string
      email: string
      password: string
      passwordConfirm: string
      acceptTerms: boolean
      marketingOptIn?: boolean
      remember?: boolean
      captcha?: string
    },
    { account: PublicAccount; verificationSent: true }
  >
  '/api/auth/verify': Route<{ token: string }, Ok & { account: PublicAccount }>
  '/api/auth/resend-verification': Route<Nothing, Ok & { already?: true }>
  '/api/auth/login': Route<
    { login: string; password: string; remember?: boolean; captcha?: string },
    SignedIn | NeedsCode
  >
  '/api/auth/logout': Route<Nothing, Ok>
  '/api/auth/forgot': Route<{ email: string; captcha?: string }, Ok & { message: string }>
  '/api/auth/reset': Route<
    { token: string; password: string; passwordConfirm: string; captcha?: string },
    Ok & { mustSignIn: true; username: string }
  >
  '/api/auth/marketing': Route<{ optIn: boolean }, Ok & { account: PublicAccount }>
  '/api/auth/terms': Route<{ accept: boolean }, Ok & { account: PublicAccount }>
  '/api/auth/email': Route<{ password: string }, { email: string }>
  '/api/auth/address': Route<
    { address: PostalAddress },
    Ok & { hasAddress: boolean; where: string }
  >
  '/api/auth/address/remove': Route<Nothing, Ok & { hasAddress: boolean }>
  '/api/auth/address/view': Route<{ password: string }, { address: PostalAddress | null }>
  /** Answers the account's data as a file. */
  '/api/auth/export': Route<Nothing, object>
  '/api/auth/delete': Route<{ password: string; confirm: string }, Ok>
  /** `remember` isn't read here: it was said with the password. */
  '/api/auth/login/code': Route<
    { challenge: string; code: string; trustDevice?: boolean; remember?: boolean },
    SignedIn
  >
  '/api/auth/magic': Route<
    { email: string; remember?: boolean; captcha?: string },
    Ok & { message: string }
  >
  /** A page that isn’t `sure` is told first whom the link would sign out here, if that is somebody else. */
  '/api/auth/magic/use': Route<{ token: string; trustDevice?: boolean; sure?: false }, SignedIn>
  '/api/auth/password': Route<
    { current: string; password: string; passwordConfirm: string },
    /** The address, masked, to which the account was about to move and doesn't any more. */
    Ok & { account: PublicAccount; stoppedMove: string | null }
  >
  '/api/auth/email/change': Route<{ email: string; password: string }, Ok & { message: string }>
  '/api/auth/email/confirm': Route<{ token: string }, Ok & { account: PublicAccount }>
  '/api/auth/email/cancel': Route<{ token: string }, Ok & { message: string }>
  '/api/auth/email/undo': Route<{ token: string; sure?: false }, Ok & { message: string }>
  '/api/auth/devices/forget': Route<
    { ref?: string; all?: boolean },
    Ok & { devices: PublicDevice[]; account?: PublicAccount }
  >
  '/api/auth/app/start': Route<
    { page: string },
    Ok & { pollToken: string; url: string; expiresIn: number }
  >
  '/api/auth/app/claim': Route<{ code: string }, Ok>
  '/api/auth/app/poll': Route<
    { pollToken: string },
    | (Ok & { state: 'waiting' })
    | (Ok & { state: 'ready'; account: PublicAccount })
    | { ok: false; state: 'expired' }
  >
}

export interface AccountReads {
  '/api/auth/config': AccountConfig
  '/api/auth/me': SignedIn | { account: null }
  '/api/auth/owns': { owns: Lendable[] }
  '/api/auth/devices': { devices: PublicDevice[] }
}

/** A table kept in the cloud. */
export interface CloudFile {
  id: string
  tableId: string
  name: string
  bytes: number
  savedAt: IsoTime
}

export interface CloudPosts {
  '/api/cloud/save': Route<{ backup: string }, Ok & { file: CloudFile; replaced: boolean }>
  '/api/cloud/delete': Route<{ id: string }, Ok>
}

export interface CloudReads {
  '/api/cloud': Ok & {
    username: string
    tier: Tier
    files: CloudFile[]
    /** In bytes, as the quota. */
    used: number
    quota: number
    /** Why nothing can be kept just now. */
    unavailable?: string
  }
}
