// What the forum works with.
import type { Auth } from '../accounts/account.ts'
import type { Audit } from '../accounts/staff/audit-log.ts'
import type { Tickets } from '../support/tickets.ts'
import type { DiscordDoor } from './discord-door.ts'
import type { Community } from './store.ts'

export interface CommunityParts {
  community: Community
  audit: Pick<Audit, 'write'>
  /** Null keeps no reports. */
  tickets: Pick<Tickets, 'openReport'> | null
  /** Null where the forum has no Discord server. */
  discord: DiscordDoor | null
}

export type CommunityAuth = Pick<Auth, 'enabled' | 'accounts' | 'accountFromRequest' | 'post'>
