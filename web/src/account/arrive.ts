// Who stands at the gate, and what the mail says that led them there.
import type { AccountConfig, PublicAccount } from '../../../protocol/accounts.ts'
import { getJson, postJson } from '../service/post-json.ts'
import { handleEmailLink } from './mailed-links.ts'
import { cameFrom, dropQuery } from './page-address.ts'

export interface Arrival {
  account: PublicAccount | null
  notice: string
  /**
   * What to open at once: a new password for this token, the way to ask for one, or the billing address, for a page
   * that needs it.
   */
  open: { reset: string } | 'forgot' | { addressFor: string | null } | null
}

export async function arrive({
  enabled,
  captchaSiteKey,
}: Pick<AccountConfig, 'enabled' | 'captchaSiteKey'>): Promise<Arrival> {
  let account = enabled ? ((await getJson('/api/auth/me'))?.account ?? null) : null
  let notice = ''
  const link = await handleEmailLink()
  if (link && 'forgot' in link) return { account, notice, open: 'forgot' }
  if (link) {
    notice = link.message
    if (link.signedOut) account = null
    else if (link.signedIn || isSame(link.account, account)) account = link.account
  }

  const query = new URLSearchParams(location.search)
  const reset = query.get('reset')
  if (reset) {
    // The bot check is let in nowhere but on that page.
    if (captchaSiteKey) location.replace(`/forgotten-password?${new URLSearchParams({ reset })}`)
    else dropQuery()
    // Whoever sets a new password is signed out everywhere.
    return { account: null, notice, open: captchaSiteKey ? null : { reset } }
  }
  const token = query.get('verify')
  if (token) {
    dropQuery()
    const answer = await postJson('/api/auth/verify', { token }, 'That link didn’t work.')
    if ('error' in answer) notice = answer.error
    else {
      notice = 'Email confirmed — thank you.'
      if (isSame(answer.account, account)) account = answer.account
    }
  }
  // The shop leads here when it needs an address.
  const open = query.has('profile') && account ? { addressFor: cameFrom() } : null
  if (query.has('profile')) dropQuery()
  return { account, notice, open }
}

/** Somebody else's link may be opened here too, and changes nothing about who is signed in. */
const isSame = (one: PublicAccount | null, other: PublicAccount | null) =>
  one !== null && one.id === other?.id
