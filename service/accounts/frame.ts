// What all routes of the accounts share, made once when the server starts.
import type { Request, Response } from 'express'
import { clientAddress } from '../../ground/http/addresses.ts'
import { typedText } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { Turns } from '../../ground/limits/turns.ts'
import { newToken, tokenHash } from '../../ground/secrets/tokens.ts'
import type { ServiceRefusal } from '../../protocol/index.ts'
import type { Mailer } from '../mail/mailer.ts'
import type { Account, AccountStore, PasswordLink, TokenHash } from './account.ts'
import { Pairings } from './app-sign-in/pairings.ts'
import { type BotCheckAction, type BotCheckSettings, verify } from './bot-check/turnstile.ts'
import { Challenges } from './devices/challenges.ts'
import * as letters from './letters.ts'
import { makeLimits } from './limits.ts'
import { linkBase } from './link-base.ts'
import { EMAIL_LINK_MS, type LinkKey, RESET_LINK_MS } from './mailed-links.ts'
import { passwordProof } from './passwords/prove.ts'
import { makePost } from './post.ts'
import { maskEmail } from './public-account.ts'
import { readCookie, setSession } from './sessions/cookie.ts'
import type { MemorySessionStore } from './sessions/session-store.ts'
import { whoIsAsking } from './who-is-asking.ts'

interface Parts {
  accounts: AccountStore
  sessions: MemorySessionStore
  mailer: Mailer
  /** Where a mail goes that the mailer couldn't send. */
  fallback: Mailer
  botCheck: BotCheckSettings | null
  /** A problem with a password that is known from a breach; null also when nobody was asked. */
  leakedIfOn(password: string): Promise<string | null>
  /** The address that the server tells its players. */
  printed(): string | null
}

export type Frame = ReturnType<typeof makeFrame>

export const NOT_HUMAN: ServiceRefusal = {
  error: 'Please complete the “I’m not a robot” check and try again.',
  captcha: true,
}

export function makeFrame(parts: Parts) {
  const { accounts, sessions, mailer, fallback, botCheck, leakedIfOn, printed } = parts
  const limits = makeLimits()
  const turns = new Turns()
  const challenges = new Challenges()
  const pairings = new Pairings()
  const mails = makePost(mailer, fallback)
  const { post } = mails

  /** A new token for a mail: its link, and the hash for the account. */
  function mailedLink(request: Request, key: LinkKey): { href: string; hash: TokenHash } {
    const token = newToken()
    return { href: `${linkBase(request, printed)}/?${key}=${token}`, hash: tokenHash(token) }
  }

  /** With the changes that belong to it, for a route that has others to make. */
  function verification(request: Request) {
    const { href, hash } = mailedLink(request, 'verify')
    return {
      changes: { emailToken: hash, emailTokenExpires: Date.now() + EMAIL_LINK_MS },
      send: (account: Account) =>
        post(letters.confirmAddress(account, href), `to ${maskEmail(account.email)}`),
    }
  }

  /**
   * An account as it is after a change that already counts: somebody is signed in by it, or their old password opens
   * nothing any more. On a full disk it waits for the next write, and they are told that it worked all the same.
   */
  async function noted(saved: Promise<Account | null>, account: Account): Promise<Account> {
    try {
      return (await saved) ?? account
    } catch (fault) {
      console.error(`  Accounts: a change couldn't be written down yet (${reasonOf(fault)}).`)
      return accounts.peek(account.id) ?? account
    }
  }

  return {
    accounts,
    sessions,
    botCheck,
    limits,
    turns,
    challenges,
    pairings,
    mails,
    post,
    leakedIfOn,
    mailedLink,
    verification,
    noted,
    ...whoIsAsking(accounts, sessions),
    ...passwordProof(accounts, limits, turns),

    forgotPage: (request: Request) => `${linkBase(request, printed)}/?forgot=1`,
    linkBase: (request: Request) => linkBase(request, printed),

    async sendPasswordLink(request: Request, account: Account, link: PasswordLink): Promise<void> {
      const { href, hash } = mailedLink(request, 'reset')
      const changes = { resetToken: hash, resetExpires: Date.now() + RESET_LINK_MS }
      await noted(accounts.update(account.id, changes), account)
      const about = `a password link to ${maskEmail(account.email)}`
      post(letters.setPassword(account, href, link), about)
    },

    /** Asks a door's own check. What it found is for the log alone. */
    async humanCheck(request: Request, action: BotCheckAction): Promise<boolean> {
      const token = typedText(request.body?.captcha)
      const verdict = await verify(botCheck, token, action, { ip: clientAddress(request) })
      if (!verdict.ok) console.error(`  Turnstile: a ${action} was refused (${verdict.why}).`)
      return verdict.ok
    },

    /** Ends an account's sessions, and whatever would still become one; that of the request may stay. */
    endSessions(accountId: string, keep?: Request): void {
      sessions.revokeOthers(accountId, keep ? readCookie(keep.headers.cookie) : null)
      challenges.forget(accountId)
      pairings.forget(accountId)
    },

    signOut(request: Request, response: Response): void {
      sessions.revoke(readCookie(request.headers.cookie))
      setSession(response, request, null, { secure: request.secure })
    },
  }
}
