// Who may do what in the admin console, and what staff are called elsewhere. An account opens the console by its
// `admin` flag; what it may do there is its own list and nothing more, except for the owner, who may do everything
// and whose rights are never stored, so that no edit can take them away.
import { env } from 'node:process'
import { list, text } from '../../../ground/input/read.ts'
import type { Permission, Role } from '../../../protocol/index.ts'

/** In the order in which they are listed. An object and a verb; seeing addresses is a right of its own. */
export const PERMISSIONS: readonly { key: Permission; what: string }[] = [
  { key: 'users.view', what: 'See the account list: usernames, tiers, when they signed up.' },
  { key: 'users.email', what: 'See account email addresses in full, rather than masked.' },
  { key: 'users.tier', what: 'Change somebody’s membership tier.' },
  {
    key: 'users.admin',
    what: 'Grant and revoke console access and permissions. Hand this out carefully.',
  },
  {
    key: 'users.moderate',
    what: 'Suspend an account, for a while or for good, and lift it. A suspended account is signed out everywhere.',
  },
  {
    key: 'users.reset',
    what: 'Send somebody a password-reset link. It goes to THEIR inbox -- nobody in here ever sees or sets a password.',
  },
  {
    key: 'shop.manage',
    what: 'Add, price and publish shop items; set which game systems are free or for sale; give or take away what somebody owns.',
  },
  {
    key: 'community.moderate',
    what: 'Pin, lock and hide forum posts, and answer shop requests with a status everybody sees.',
  },
  {
    key: 'discord.manage',
    what: 'Set up and repair the Discord server: its roles, channels and the rules message.',
  },
  { key: 'games.view', what: 'See the tables being hosted and who is sitting at them.' },
  {
    key: 'games.stop',
    what: 'Stop a live game: everyone is sent back to the game list. The game stays saved and its GM can host it again. Nothing is deleted.',
  },
  { key: 'tickets.view', what: 'Read support tickets.' },
  { key: 'tickets.reply', what: 'Reply to and close support tickets.' },
  { key: 'reports.view', what: 'Read reports players have made about each other.' },
  { key: 'reports.act', what: 'Resolve reports, and record what was done about them.' },
  { key: 'audit.view', what: 'Read the log of what admins have done in here.' },
  {
    key: 'server.restart',
    what: 'Restart the server to pick up an update. Players get half an hour’s notice.',
  },
]

export const KEYS: readonly Permission[] = PERMISSIONS.map(({ key }) => key)

/** Ready-made sets for a job. They are copied onto an account, so a later change here changes nobody who has one. */
export const ROLES: Readonly<Record<Role, { what: string; grants: readonly Permission[] }>> = {
  support: {
    what: 'Answers tickets and reports. Can see who people are, not what they are worth.',
    grants: [
      'users.view',
      'users.reset',
      'tickets.view',
      'tickets.reply',
      'reports.view',
      'reports.act',
      'games.view',
      'community.moderate',
    ],
  },
  moderator: {
    what: 'Deals with reports about behaviour. No access to accounts or billing.',
    grants: [
      'users.view',
      'users.moderate',
      'reports.view',
      'reports.act',
      'games.view',
      'community.moderate',
    ],
  },
  billing: {
    what: 'Fixes memberships. Sees addresses, because that is how you find the right account.',
    grants: [
      'users.view',
      'users.email',
      'users.tier',
      'users.reset',
      'shop.manage',
      'tickets.view',
      'tickets.reply',
    ],
  },
  admin: { what: 'Everything except being the owner.', grants: [...KEYS] },
}

export type Standing = 'owner' | Role | 'team'

/** What a person wears on the website. */
export const ROLE_TAGS: Readonly<Record<Standing, readonly string[]>> = {
  owner: [],
  admin: ['Admin'],
  moderator: ['Staff', 'Moderator'],
  support: ['Support'],
  billing: ['Billing'],
  team: ['Team'],
}

/** What is read of an account here. The file may have been written by hand, so nothing is taken for granted. */
export interface StaffRecord {
  admin?: unknown
  permissions?: unknown
  role?: unknown
  email?: unknown
  emailVerified?: unknown
}
type Somebody = StaffRecord | null | undefined

const isPermission = (word: unknown): word is Permission => KEYS.some((key) => key === word)
export const isRole = (word: unknown): word is Role =>
  typeof word === 'string' && Object.hasOwn(ROLES, word)

export function permissionsOf(account: Somebody): Permission[] {
  return list(account?.permissions).filter(isPermission)
}

/** Asked each time, because a settings file may name the owner after the start has begun. */
export function readOwnerEmail(): string {
  return (env.QUORVELL_ADMIN_EMAIL ?? '').trim().toLowerCase()
}

/**
 * `ownerEmail` is in lower case; without one every account with the flag owns the server. An address that nobody has
 * proved to be theirs makes no owner: anybody can type it into the sign-up form.
 */
export function isOwner(account: Somebody, ownerEmail: string): boolean {
  if (account?.admin !== true) return false
  if (!ownerEmail) return true
  return account.emailVerified !== false && text(account.email).toLowerCase() === ownerEmail
}

/** All that an account may do. */
export function allowed(account: Somebody, ownerEmail: string): Permission[] {
  if (account?.admin !== true) return []
  return isOwner(account, ownerEmail) ? [...KEYS] : permissionsOf(account)
}

export function can(account: Somebody, ownerEmail: string, key: Permission): boolean {
  return allowed(account, ownerEmail).includes(key)
}

/** Permissions out of typed words: their own names, roles, or "all". Whoever asks refuses what is unknown. */
export function resolve(words: readonly unknown[]): { keys: Permission[]; unknown: string[] } {
  const keys = new Set<Permission>()
  const unknown: string[] = []
  for (const each of words) {
    const word = typeof each === 'object' && each ? '?' : text(each).trim().toLowerCase()
    if (!word) continue
    const meant = word === 'all' || word === '*' ? KEYS : isRole(word) ? ROLES[word].grants : [word]
    for (const key of meant) {
      if (isPermission(key)) keys.add(key)
      else unknown.push(key)
    }
  }
  return { keys: [...keys], unknown }
}

export function roleOf(account: Somebody, ownerEmail: string): Standing | null {
  if (account?.admin !== true) return null
  if (isOwner(account, ownerEmail)) return 'owner'
  const held = permissionsOf(account)
  if (held.length === 0) return null
  if (isRole(account.role)) return account.role
  // The admin's list grows with every new permission, so it is known by this one.
  if (held.includes('users.admin')) return 'admin'
  const fits = ({ grants }: { grants: readonly Permission[] }) =>
    grants.length === held.length && grants.every((key) => held.includes(key))
  return (
    Object.keys(ROLES)
      .filter(isRole)
      .find((role) => fits(ROLES[role])) ?? 'team'
  )
}

export function tagsOf(account: Somebody, ownerEmail: string): readonly string[] {
  const role = roleOf(account, ownerEmail)
  return role ? ROLE_TAGS[role] : []
}
