// The accounts of the public service, put together once when the server starts. Every other room asks the record
// that comes out of it who is signed in.
import { join } from 'node:path'
import { env } from 'node:process'
import { DATA_DIR } from '../../ground/files/folders.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { Secrets } from '../../ground/secrets/secrets.ts'
import type { AccountStore, Auth } from './account.ts'
import { FileAccountStore, MemoryAccountStore } from './account-store.ts'
import { type Mode, resolveMode } from './mode.ts'
import { noAccounts } from './no-accounts.ts'
import { FileSessionStore, MemorySessionStore } from './sessions/session-store.ts'
import { whoIsAsking } from './who-is-asking.ts'

/** What is left out comes from the settings. */
export interface AuthOptions {
  /** The accounts folder, meant to lie on an encrypted drive. */
  dir?: string
  mode?: string
  keyFile?: string
}

interface Kept {
  accounts: AccountStore
  sessions: MemorySessionStore
  dir: string | null
  secrets: Secrets | null
}

export function mountAuth(options: AuthOptions = {}): Auth {
  const folder = options.dir ?? env.QUORVELL_ACCOUNTS_DIR ?? null
  const mode = resolveMode(options.mode ?? env.QUORVELL_ACCOUNTS ?? 'off', folder)
  if (mode === 'off') return noAccounts()
  const { accounts, sessions, dir, secrets } = openStores(mode, folder, options)
  console.log(`  Accounts: ${dir ? `ON, saved in ${dir}` : 'PREVIEW (in memory only)'}`)
  const { current, accountFor } = whoIsAsking(accounts, sessions)
  return {
    ...noAccounts(),
    enabled: true,
    mode,
    accounts,
    dir,
    secrets,
    tierOf: (id) => accounts.peek(id)?.tier ?? null,
    accountFor,
    accountFromRequest: current,
    revokeSessions: (accountId) => sessions.revokeAll(accountId),
    flush: () => flushAll(accounts, sessions),
  }
}

function openStores(mode: Mode, dir: string | null, { keyFile }: AuthOptions): Kept {
  if (mode !== 'on' || dir === null) {
    const [accounts, sessions] = [new MemoryAccountStore(), new MemorySessionStore()]
    return { accounts, sessions, dir: null, secrets: null }
  }
  const file = keyFile ?? env.QUORVELL_ACCOUNT_KEY_FILE ?? join(DATA_DIR, 'account-key.json')
  const { secrets, where, made } = Secrets.load(file)
  console.log(`  Accounts key: ${where}${made ? '  (just made)' : ''}`)
  console.log('    Keep it. Without it the accounts cannot be opened by anyone, including you.')
  const accounts = new FileAccountStore(dir, secrets)
  return { accounts, sessions: new FileSessionStore(dir, secrets), dir, secrets }
}

/** One that can't be written keeps no other from being written. */
function flushAll(...stores: { flush(): void }[]): void {
  for (const store of stores) {
    try {
      store.flush()
    } catch (fault) {
      console.error(`  Accounts: the last changes couldn't be saved (${reasonOf(fault)}).`)
    }
  }
}
