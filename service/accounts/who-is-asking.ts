// Who a browser is signed in as. Everybody else asks here, so that a suspension holds everywhere at once.
import type { Request, Response } from 'express'
import type { AccountSummary, Suspension } from '../../protocol/index.ts'
import type { Account, AccountStore } from './account.ts'
import { readCookie, setSession } from './sessions/cookie.ts'
import type { MemorySessionStore } from './sessions/session-store.ts'

/** A suspension ends by itself when its time is over. */
export function suspension(account: Pick<Account, 'suspended'> | null): Suspension | null {
  const suspended = account?.suspended ?? null
  if (!suspended) return null
  return suspended.until !== null && suspended.until <= Date.now() ? null : suspended
}

export function whoIsAsking(accounts: AccountStore, sessions: MemorySessionStore) {
  /** Null also for somebody who is suspended: they play on as a guest. */
  const holderOf = (cookie: string | undefined): Account | null => {
    const id = sessions.check(readCookie(cookie))
    const account = id === null ? null : accounts.peek(id)
    return suspension(account) ? null : account
  }

  return {
    current: ({ headers }: Pick<Request, 'headers'>) => holderOf(headers.cookie),

    accountFor(cookie: string | undefined): AccountSummary | null {
      const account = holderOf(cookie)
      if (!account) return null
      const { id, username, tier, admin, emailVerified } = account
      return { id, username, tier, admin, emailVerified }
    },

    /** Adds to the answer's cookies, so that a device's own may stand beside it. */
    signIn(request: Request, response: Response, account: Account, remember = false): void {
      const token = sessions.create(account.id, { remember })
      setSession(response, request, token, { secure: request.secure, remember })
    },
  }
}
