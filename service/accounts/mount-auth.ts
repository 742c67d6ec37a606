// The accounts of the public service, put together once when the server starts. Every other room asks the record
// that comes out of it who is signed in.
import { join } from 'node:path'
import { env } from 'node:process'
import type { Express } from 'express'
import { DATA_DIR } from '../../ground/files/folders.ts'
import { jsonRoutes } from '../../ground/http/json-routes.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { Secrets } from '../../ground/secrets/secrets.ts'
import { chooseMailer, outboxIn } from '../mail/choose-mailer.ts'
import { ConsoleMailer, type Mailer } from '../mail/mailer.ts'
import type { Account, AccountStore, Auth } from './account.ts'
import { FileAccountStore, MemoryAccountStore } from './account-store.ts'
import { mountAppLink } from './app-sign-in/routes.ts'
import { type BotCheckSettings, isTestKey, settingsFrom } from './bot-check/turnstile.ts'
import { makeFrame } from './frame.ts'
import { type Mode, resolveMode } from './mode.ts'
import { noAccounts } from './no-accounts.ts'
import { dummyHash } from './passwords/hash.ts'
import { leakedProblem } from './passwords/leaked.ts'
import { mountChangePassword } from './routes/change-password.ts'
import { mountDevices } from './routes/devices.ts'
import { mountMoveAddress } from './routes/move-address.ts'
import { mountResetPassword } from './routes/reset-password.ts'
import { mountConfig, mountSettings } from './routes/settings.ts'
import { mountSignIn } from './routes/sign-in.ts'
import { mountSignInLink } from './routes/sign-in-link.ts'
import { mountSignUp } from './routes/sign-up.ts'
import { mountYourData } from './routes/your-data.ts'
import { FileSessionStore, MemorySessionStore } from './sessions/session-store.ts'

/** What is left out comes from the settings. */
export interface AuthOptions {
  /** The accounts folder, meant to lie on an encrypted drive. */
  dir?: string
  mode?: string
  keyFile?: string
  mailer?: Mailer
  botCheck?: BotCheckSettings | null
  /** The address that the server tells its players, once it listens. */
  printed?: () => string | null
}

interface Kept {
  accounts: AccountStore
  sessions: MemorySessionStore
  dir: string | null
  secrets: Secrets | null
}

export function mountAuth(app: Express, options: AuthOptions = {}): Auth {
  const folder = options.dir ?? env.QUORVELL_ACCOUNTS_DIR ?? null
  const mode = resolveMode(options.mode ?? env.QUORVELL_ACCOUNTS ?? 'off', folder)
  const kept = openStores(mode, folder, options)
  const { accounts, sessions, dir, secrets } = kept
  const mailer = options.mailer ?? chooseMailer(mode, dir)
  if (mode !== 'off') {
    console.log(`  Accounts: ${dir ? `ON, saved in ${dir}` : 'PREVIEW (in memory only)'}`)
  }
  const botCheck = chooseBotCheck(mode, folder, options)
  const frame = makeFrame({
    accounts,
    sessions,
    mailer,
    fallback: dir ? outboxIn(dir) : new ConsoleMailer(),
    botCheck,
    leakedIfOn: async (password) =>
      mode === 'on' && env.QUORVELL_PWNED !== '0' ? leakedProblem(password) : null,
    printed: options.printed ?? (() => null),
  })
  const routes = jsonRoutes<Account>(app, frame.current)

  mountResetPassword(routes, frame)
  mountConfig(routes, mode, frame)
  if (mode === 'off') {
    app.use('/api/auth', (_, response) => {
      const error = 'Accounts aren’t switched on for this server.'
      response.set('Cache-Control', 'no-store').status(404).json({ error })
    })
    return noAccounts()
  }

  // The first try for a name that nobody has would take twice as long, and so tell that nobody has it.
  void dummyHash()
  const auth: Auth = {
    ...noAccounts(),
    enabled: true,
    mode,
    accounts,
    dir,
    secrets,
    tierOf: (id) => accounts.peek(id)?.tier ?? null,
    accountFor: frame.accountFor,
    accountFromRequest: frame.current,
    revokeSessions: (accountId) => sessions.revokeAll(accountId),
    sendPasswordLink: frame.sendPasswordLink,
    post: frame.post,
    flush: () => flushAll(accounts, sessions, frame.mails),
  }
  mountSignUp(routes, frame)
  mountSignIn(routes, frame)
  mountSignInLink(routes, frame)
  mountSettings(routes, frame, auth)
  mountChangePassword(routes, frame)
  mountMoveAddress(routes, frame)
  mountDevices(routes, frame)
  mountAppLink(routes, frame)
  mountYourData(routes, frame, auth)
  return auth
}

function openStores(mode: Mode, dir: string | null, { keyFile }: AuthOptions): Kept {
  if (mode !== 'on' || dir === null) {
    const [accounts, sessions] = [new MemoryAccountStore(), new MemorySessionStore()]
    return { accounts, sessions, dir: null, secrets: null }
  }
  const file = keyFile ?? (env.QUORVELL_ACCOUNT_KEY_FILE || join(DATA_DIR, 'account-key.json'))
  const { secrets, where, made } = Secrets.load(file)
  console.log(`  Accounts key: ${where}${made ? '  (just made)' : ''}`)
  console.log('    Keep it. Without it the accounts cannot be opened by anyone, including you.')
  const accounts = new FileAccountStore(dir, secrets)
  return { accounts, sessions: new FileSessionStore(dir, secrets), dir, secrets }
}

/** Off only where a person said so, or gave it no keys. */
function chooseBotCheck(
  mode: Mode,
  dir: string | null,
  { botCheck }: AuthOptions,
): BotCheckSettings | null {
  const read = () => (env.QUORVELL_TURNSTILE === '0' ? null : settingsFrom(dir))
  const settings = botCheck === undefined ? read() : botCheck
  if (mode === 'off') return settings
  const state = isTestKey(settings)
    ? 'Turnstile with CLOUDFLARE TEST KEYS -- these let everything through. Not for a live site.'
    : settings
      ? 'Turnstile is on.'
      : 'OFF -- no turnstile.json beside the accounts.'
  console.log(`  Bot checks: ${state}`)
  return settings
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
