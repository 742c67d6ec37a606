// Links that are mailed. Each carries a token of which the account keeps only the hash, and a newer one of its kind
// takes the older one's place.
import { typedText } from '../../ground/input/read.ts'
import { sameSecret } from '../../ground/input/same-secret.ts'
import { tokenHash } from '../../ground/secrets/tokens.ts'
import type { Milliseconds } from '../../protocol/index.ts'
import type { Account, AccountChanges, AccountStore } from './account.ts'

const MINUTE: Milliseconds = 60_000
const HOUR = 60 * MINUTE
/** How long each kind of link works. */
export const EMAIL_LINK_MS = 24 * HOUR
export const RESET_LINK_MS = HOUR
export const MAGIC_MS = 15 * MINUTE
export const EMAIL_CHANGE_MS = 24 * HOUR
export const UNDO_MS = 7 * 24 * HOUR

const LONGEST_TOKEN = 100

/** What the page behind a link looks for in its address. */
export type LinkKey =
  'verify' | 'reset' | 'signin' | 'confirm-email' | 'cancel-email' | 'undo-email'

type TokenField =
  | 'emailToken'
  | 'resetToken'
  | 'magicToken'
  | 'pendingEmailToken'
  | 'pendingEmailCancel'
  | 'previousEmailUndo'

/** No address waits for its confirmation any more. */
export const NO_MOVE = {
  pendingEmail: null,
  pendingEmailToken: null,
  pendingEmailCancel: null,
  pendingEmailExpires: null,
} satisfies AccountChanges

/**
 * What every new lock of an account takes away: whoever was thrown out could otherwise come back with a link that
 * still lies in an inbox.
 */
export const NO_OLD_KEYS = {
  resetToken: null,
  resetExpires: null,
  magicToken: null,
  magicExpires: null,
  ...NO_MOVE,
} satisfies AccountChanges

/** Whoever opened a mailed link, or typed a mailed code, has the inbox. */
export const ADDRESS_PROVEN = {
  emailVerified: true,
  confirmedElsewhere: false,
  emailToken: null,
  emailTokenExpires: null,
} satisfies AccountChanges

/** Whether whoever is in the account is known to have its inbox. */
export const isProven = ({ emailVerified, confirmedElsewhere }: Account) =>
  emailVerified && confirmedElsewhere !== true

/** After a link that signs nobody in, opened by whoever is signed in as `here`. */
export const confirmedBy = (here: Account | null, { id }: Account) => ({
  ...ADDRESS_PROVEN,
  confirmedElsewhere: here?.id !== id,
})

/** What a token looks like at all. */
export function isToken(token: unknown): token is string {
  const { length } = typedText(token)
  return length > 0 && length <= LONGEST_TOKEN
}

/** The account that was mailed this token, whether or not it is still good. */
export function findByToken(
  { byId }: AccountStore,
  field: TokenField,
  token: unknown,
): Account | null {
  if (!isToken(token)) return null
  const hash = tokenHash(token)
  for (const account of byId.values()) {
    const held = account[field]
    if (held && sameSecret(hash, held)) return account
  }
  return null
}

export const isOver = (expires: Milliseconds | null | undefined): boolean =>
  (expires ?? 0) <= Date.now()
