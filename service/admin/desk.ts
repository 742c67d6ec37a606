// What all routes of the desk share.
import type { JsonRoutes } from '../../ground/http/json-routes.ts'
import { text } from '../../ground/input/read.ts'
import type { Core, RestartScheduler } from '../../play/core.ts'
import type { ServiceRefusal } from '../../protocol/index.ts'
import type { Account, AccountStore, Auth } from '../accounts/account.ts'
import type { Audit } from '../accounts/staff/audit-log.ts'
import type { Community } from '../community/store.ts'
import type { Discord } from '../discord/index.ts'
import type { Payments } from '../payments/payments.ts'
import type { Shop } from '../shop/store.ts'
import type { Tickets } from '../support/tickets.ts'
import { describeAccount } from './describe-account.ts'
import type { Guards } from './guards.ts'

export interface DeskParts {
  core: Pick<Core, 'rooms' | 'packs' | 'hostOf'>
  tickets: Tickets
  audit: Audit
  shop: Shop
  payments: Pick<Payments, 'provider' | 'fulfil' | 'revoke'>
  /** Null without a forum. */
  community: Pick<Community, 'requestQueue'> | null
  /** Null without a Discord server. */
  discord: Pick<Discord, 'status' | 'runSetup'> | null
  /** Null where games can't be stopped from here. */
  stopTable: Core['stopTable'] | null
  /** Null where nothing would start this server again. */
  restart: RestartScheduler | null
}

export interface Desk extends DeskParts, Guards {
  auth: Auth
  accounts: AccountStore
  ownerEmail: string
  routes: JsonRoutes<Account>
}

export const NOBODY: ServiceRefusal = { status: 404, error: 'No such account.' }

/** The account that a request is about. */
export const accountBy = ({ accounts }: Pick<Desk, 'accounts'>, id: unknown): Account | null =>
  accounts.peek(text(id))

/** The answer after a change: the account as it is now. */
export const shown = ({ ownerEmail }: Pick<Desk, 'ownerEmail'>, account: Account) => ({
  account: describeAccount(account, ownerEmail),
})
