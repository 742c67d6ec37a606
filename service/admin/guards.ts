// Who gets through to the desk. Here the right is asked before the site: a stranger learns nothing but that it isn't
// for them.
import type { Request } from 'express'
import type { Permission, ServiceRefusal } from '../../protocol/index.ts'
import type { Account, Auth } from '../accounts/account.ts'
import { allowed, can } from '../accounts/staff/permissions.ts'

export type Guards = ReturnType<typeof makeGuards>

const STRANGER = {
  signedOut: { status: 403, error: 'Not for you.' } satisfies ServiceRefusal,
  rightFirst: true,
} as const

export function makeGuards(auth: Pick<Auth, 'accountFromRequest'>, ownerEmail: string) {
  return {
    /** Whoever sent a request, if they may do anything here. The admin flag alone opens nothing. */
    adminOf(request: Pick<Request, 'headers'>): Account | null {
      const account = auth.accountFromRequest(request)
      return allowed(account, ownerEmail).length > 0 ? account : null
    },

    /** The door of what every admin may ask. */
    anyAdmin: { ...STRANGER, who: 'member' } as const,

    /** The door of what takes one permission. */
    needs: (key: Permission) => ({
      ...STRANGER,
      who: (account: Account) => can(account, ownerEmail, key),
      refusal: lacking(key).error,
    }),
  }
}

export const lacking = (key: Permission): ServiceRefusal => ({
  status: 403,
  error: `You need ${key} for that.`,
})
