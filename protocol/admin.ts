// The operator's desk: its addresses, and what staff are shown there. Each part of it is empty for whoever wasn't given
// the right to see it.
import type { IsoTime, TierRecord } from './accounts.ts'
import type { Milliseconds, Nothing, Route, TableId } from './basics.ts'
import type { Licence, RequestKind, RequestStatus } from './forum.ts'
import type { Tier } from './people.ts'
import type { Cents, ContentKind, Interval, ShopItem, ShopKind, Subscription } from './shop.ts'

export type Permission =
  | 'users.view'
  | 'users.email'
  | 'users.tier'
  | 'users.admin'
  | 'users.moderate'
  | 'users.reset'
  | 'shop.manage'
  | 'community.moderate'
  | 'discord.manage'
  | 'games.view'
  | 'games.stop'
  | 'tickets.view'
  | 'tickets.reply'
  | 'reports.view'
  | 'reports.act'
  | 'audit.view'
  | 'server.restart'

/** A ready-made set of permissions. */
export type Role = 'support' | 'moderator' | 'billing' | 'admin'

/** Who sits at the desk, or why they may not. */
export interface DeskVisitor {
  /** Whether they may use the desk at all. */
  admin: boolean
  signedIn: boolean
  username: string | null
  owner: boolean
  permissions: Permission[]
  accountsOn: boolean
}

export interface Suspension {
  /** Null until somebody lifts it. */
  until: Milliseconds | null
  reason: string
  by: string
  at: Milliseconds
}

/** One account, the same for everybody who may see it. */
export interface DeskAccount {
  id: string
  username: string
  /** Starred: "a****@e****.org". */
  email: string
  suspended: Suspension | null
  /** What still counts of the things they were given or bought. */
  owns: { id: string; kind: string; name: string; itemId: string | null; until: IsoTime | null }[]
  subscription: Subscription | null
  tier: Tier
  /** The desk is open to them. */
  admin: boolean
  owner: boolean
  permissions: Permission[]
  /** The name of the linked Discord account. */
  discord: string | null
  emailVerified: boolean
  createdAt: IsoTime
}

/** A game that is running now. */
export interface DeskTable {
  id: TableId
  name: string
  hasPassword: boolean
  listed: boolean
  systemId: string | null
  systemName: string | null
  host: string | null
  /** People who are connected. */
  online: number
  liveSince: Milliseconds | null
  seats: { name: string; online: boolean; isGM: boolean; coGM: boolean; tier: Tier }[]
}

export interface DeskRequest {
  id: string
  title: string
  kind: RequestKind
  licence: Licence
  status: RequestStatus
  votes: number
  author: string
}

export interface DiscordStatus {
  invite: string | null
  bot: boolean
  /** Members can connect their accounts. */
  linking: boolean
  /** The rules and the tables have buttons that work. */
  buttons: boolean
  setUp: boolean
  setupAt: IsoTime | null
  linked: number
  /** These two are to be entered at Discord. */
  interactionsUrl: string
  redirectUri: string
  addBotUrl: string | null
}

interface QueueCount {
  open: number
  closed: number
}

export interface DeskSummary {
  /** The oldest first. */
  accounts: DeskAccount[]
  /** Those with most people first. */
  tables: DeskTable[]
  tiers: readonly TierRecord[]
  mode: 'off' | 'preview' | 'on'
  me: { username: string; owner: boolean; permissions: Permission[] }
  permissions: readonly { key: Permission; what: string }[]
  roles: Readonly<Record<Role, { what: string; grants: readonly Permission[] }>>
  /** Which controls to draw. */
  can: {
    moderate: boolean
    reset: boolean
    shop: boolean
    roles: boolean
    community: boolean
    discord: boolean
    stopGames: boolean
    email: boolean
  }
  marketingCount: number | null
  requests: DeskRequest[] | null
  discord: DiscordStatus | null
  shopItems: { id: string; name: string; kind: ShopKind }[]
  queue: { tickets: QueueCount; reports: QueueCount } | null
}

/** How a game system that is installed here is offered. */
export type Access = 'free' | 'owned' | 'hidden'

export type MonthlyPick = Readonly<{
  /** "YYYY-MM" */
  month: string
  itemId: string
  /** The admin who chose it. */
  by: string
  at: IsoTime
}>

export interface DeskOrder {
  id: string
  at: IsoTime
  /** "(gone)" for an account that isn't there any more. */
  username: string
  itemId: string
  itemName: string
  price: Cents | null
  status: string
  provider: string
  note: string
}

export interface DeskShop {
  items: readonly ShopItem[]
  /** A `source` of "yours" was made on the server's own machine, and is offered to nobody else. */
  systems: { id: string; name: string; source: string; access: Access }[]
  access: Readonly<Record<Access, string>>
  kinds: Readonly<Record<ShopKind, { name: string }>>
  contentKinds: readonly ContentKind[]
  /** Those that are sold. */
  tiers: readonly TierRecord[]
  provider: 'none' | 'test' | 'paddle'
  picks: (MonthlyPick & { name: string })[]
  /** The newest first. */
  orders: DeskOrder[]
  /** Payments that somebody has to look into. */
  odd: DeskOrder[]
}

/** Of why staff shut somebody out, or end a game. */
export const MAX_STAFF_REASON = 200

/** What can be typed at once in the terminal. */
export const MAX_LINE = 500

/** One line of the terminal's answer. The page decides what a tone looks like. */
export interface ConsoleLine {
  text: string
  tone: 'out' | 'head' | 'dim' | 'warn' | 'err'
}

interface Ok {
  ok: true
}

/** An `id` alone is an account's. A `length` is "7d", "2w", "3m" or "1y"; empty, there is no end. */
export interface DeskPosts {
  '/admin/api/account': Route<
    { id: string; tier?: Tier; admin?: boolean; permissions?: readonly string[] },
    { account: DeskAccount }
  >
  '/admin/api/account/role': Route<{ id: string; role: Role | 'none' }, { account: DeskAccount }>
  /** The whole address. */
  '/admin/api/account/email': Route<{ id: string }, { email: string }>
  '/admin/api/account/moderate': Route<
    {
      id: string
      action: 'suspend' | 'lift'
      length?: string
      /** Read where there is no length. */
      days?: number | null
      reason?: string
    },
    { account: DeskAccount }
  >
  '/admin/api/account/reset': Route<{ id: string }, Ok & { sentTo: string }>
  '/admin/api/account/grant': Route<
    { id: string; itemId: string; take?: boolean; length?: string },
    { account: DeskAccount; until: IsoTime | null }
  >
  /** With an id it changes that item. */
  '/admin/api/shop/item': Route<
    {
      id?: string
      kind: ShopKind
      name: string
      description: string
      /** In dollars, as it was typed. */
      price: string
      interval: Interval
      grants: { tier?: string; systemId?: string; contentKind?: string; contentId?: string }
      published: boolean
    },
    Ok & { item: ShopItem }
  >
  '/admin/api/shop/item/remove': Route<{ id: string }, Ok>
  '/admin/api/shop/system': Route<{ id: string; access: Access }, Ok>
  /** Without an item the month has no pick any more. */
  '/admin/api/shop/pick': Route<
    { month: string; itemId: string | null },
    Ok & { picks: readonly MonthlyPick[] }
  >
  '/admin/api/table/stop': Route<{ id: TableId; reason: string }, Ok & { disconnected: number }>
  '/admin/api/discord/setup': Route<Nothing, Ok & { done: string[]; warnings: string[] }>
  '/admin/api/console': Route<{ line: string }, { lines: ConsoleLine[] }>
}

export interface DeskReads {
  '/admin/api/me': DeskVisitor
  /** With `only=tables` in its query all else that takes time stays empty: a page asks so to keep its games current. */
  '/admin/api/summary': DeskSummary
  '/admin/api/shop': DeskShop
}
