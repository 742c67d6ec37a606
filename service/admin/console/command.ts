// What a command of the terminal is, and the lines that it answers.
import type { Core, RestartScheduler } from '../../../play/core.ts'
import type { ConsoleLine, Permission } from '../../../protocol/index.ts'
import type { Account, AccountStore, Auth } from '../../accounts/account.ts'
import type { Audit } from '../../accounts/staff/audit-log.ts'
import type { Tickets } from '../../support/tickets.ts'

/** What every command may use, and who typed it. */
export interface Context {
  /** An admin. */
  me: Account
  ownerEmail: string
  auth: Pick<Auth, 'enabled' | 'stopRenewal'>
  accounts: AccountStore
  core: Pick<Core, 'rooms'>
  tickets: Tickets
  audit: Audit
  /** Null where nothing would start this server again. */
  restart: RestartScheduler | null
}

export interface Command {
  name: string
  usage: string
  what: string
  /** Null is open to every admin. */
  needs: Permission | null
  /** The right depends on what the command is about, and it asks for itself. */
  judgesItself?: true
  run(context: Context, words: readonly string[]): ConsoleLine[] | Promise<ConsoleLine[]>
}

const inTone =
  (tone: ConsoleLine['tone']) =>
  (text: string): ConsoleLine => ({ text, tone })

export const out = inTone('out')
export const head = inTone('head')
/** A hint, or that there is nothing. */
export const dim = inTone('dim')
export const warn = inTone('warn')
export const err = inTone('err')
