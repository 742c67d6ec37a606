import type { Door } from '../../ground/http/json-routes.ts'
import type { Account } from '../accounts/account.ts'
import { isStaff, RIGHT } from './views.ts'

/** Who may write in the forum. Reading needs nobody. */
export const POSTING = {
  who: ({ emailVerified }) => emailVerified,
  refusal: 'Confirm your email address first — open the link we sent you.',
  signedOut: { status: 401, error: 'Sign in to post — reading is open to everybody.' },
  maxBody: 24 * 1024,
} satisfies Door<Account>

const NOT_STAFF = { status: 403, error: `You need ${RIGHT} for that.` }

/** Who may change what others wrote and show. */
export const MODERATING = {
  ...POSTING,
  who: isStaff,
  refusal: NOT_STAFF.error,
  signedOut: NOT_STAFF,
} satisfies Door<Account>
