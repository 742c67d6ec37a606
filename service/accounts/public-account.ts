// What of an account leaves the server. Built member by member, so that a new field of the record stays inside.
import { isGift, type PublicAccount, type PublicSubscription } from '../../protocol/index.ts'
import { cancellable, comingBack, heldNow } from '../payments/layers.ts'
import type { Account } from './account.ts'
import { has } from './postal-address.ts'
import { isOwner, readOwnerEmail } from './staff/permissions.ts'

/** Enough for the owner to know which address it is. The number of dots says nothing about its length. */
export function maskEmail(email: string): string {
  const at = email.lastIndexOf('@')
  const [first] = email
  return at > 0 ? `${first}•••${email.slice(at)}` : ''
}

export function publicAccount(account: Account): PublicAccount {
  const { pendingEmail, pendingEmailExpires } = account
  const ownerEmail = readOwnerEmail()
  const moving = pendingEmail && (pendingEmailExpires ?? 0) > Date.now()
  return {
    id: account.id,
    username: account.username,
    email: maskEmail(account.email),
    emailMasked: true,
    emailVerified: account.emailVerified,
    tier: account.tier,
    admin: account.admin,
    marketingOptIn: account.marketingOptIn,
    terms: account.terms,
    pendingEmail: moving ? maskEmail(pendingEmail) : null,
    hasAddress: has(account),
    ...(ownerEmail && isOwner(account, ownerEmail) && { ownsByEmail: true }),
    subscription: publicSubscription(account),
  }
}

/** What there is to look after: under a gift, the one that is paid for, until it was cancelled. */
function publicSubscription(account: Account): PublicSubscription | null {
  const own = cancellable(account)
  const subscription = (own?.status === 'ending' && heldNow(account)) || own
  if (!subscription) return null
  const next = comingBack(account, subscription)
  const { tier, interval, status, since, renews, until } = subscription
  return {
    tier: tier || null,
    interval: interval || null,
    status: status || null,
    since: since || null,
    renews: renews || null,
    until: until || null,
    ...(isGift(subscription) && { given: true }),
    ...(next && { next: { tier: next.tier, until: next.until ?? null } }),
  }
}
