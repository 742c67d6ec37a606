// Moving an account to another address. The old one hears of it before anything happens, and can take the account
// back for a week after.
import type { JsonRoutes } from '../../../ground/http/json-routes.ts'
import { typedText } from '../../../ground/input/read.ts'
import { sameSecret } from '../../../ground/input/same-secret.ts'
import { newToken, tokenHash } from '../../../ground/secrets/tokens.ts'
import type { ServiceRefusal } from '../../../protocol/index.ts'
import type { Account, EarlierEmail } from '../account.ts'
import type { Frame } from '../frame.ts'
import { aboutToMove, addressTaken, confirmNewAddress, moved } from '../letters.ts'
import {
  ADDRESS_PROVEN,
  confirmedBy,
  EMAIL_CHANGE_MS,
  findByToken,
  isOver,
  isToken,
  NO_MOVE,
  NO_OLD_KEYS,
  UNDO_MS,
} from '../mailed-links.ts'
import { hashPassword } from '../passwords/hash.ts'
import { checkEmail } from '../passwords/policy.ts'
import { maskEmail, publicAccount } from '../public-account.ts'
import { steadyAnswer } from '../steady-answer.ts'
import { badFields, notProven } from './form.ts'

const TOO_MANY: ServiceRefusal = {
  status: 429,
  error: 'That’s a lot of changes. Try again in an hour.',
}
const WRONG_PASSWORD = badFields({ password: 'That isn’t your current password.' }, 403)
const UNDO_EXPIRED: ServiceRefusal = {
  error:
    'That link has expired or was already used. Contact support from the address you used to have.',
}

/** The addresses that an account can still be brought back to, the oldest first. */
function waysBack(account: Account): EarlierEmail[] {
  const { earlierEmails = [], previousEmail: email, previousEmailUndo: undo } = account
  const expires = account.previousEmailExpires ?? 0
  const ways = email && undo ? [...earlierEmails, { email, undo, expires }] : earlierEmails
  return ways.filter((way) => !isOver(way.expires))
}

export function mountMoveAddress(routes: JsonRoutes<Account>, frame: Frame): void {
  const { accounts, limits } = frame

  /** Who else has the address. */
  function holderBeside(mover: Account, email: string): Account | null {
    const holder = accounts.findByEmail(email)
    return holder?.id === mover.id ? null : holder
  }

  /** Where an undo link leads, and the ways back that are older than it. */
  function findWayBack(token: unknown) {
    const hash = isToken(token) ? tokenHash(token) : ''
    for (const account of accounts.byId.values()) {
      const ways = waysBack(account)
      const place = ways.findIndex(({ undo }) => sameSecret(hash, undo))
      const way = ways[place]
      if (way) return { account, email: way.email, older: ways.slice(0, place) }
    }
    return null
  }

  routes.post('/api/auth/email/change', { who: 'member' }, async (payload, sender) => {
    const { request, from } = sender
    const key = `email-change:${sender.account.id}`
    if (limits.addressChanges.wait(key) > 0) return TOO_MANY
    const typed = typedText(payload.password)
    const proof = await frame.provePassword(sender.account, typed, 'password', from)
    if (!proof.account) return notProven(proof.wait, 'minutes', WRONG_PASSWORD)
    const { account } = proof
    const wanted = checkEmail(payload.email)
    if (!wanted.ok) return badFields({ email: wanted.problem })
    const to = wanted.email
    if (to === account.email) return badFields({ email: 'That’s the address you already have.' })
    if (limits.addressChanges.wait(key) > 0) return TOO_MANY
    limits.addressChanges.fail(key)
    const message = `We’ve sent a link to ${to}. Nothing changes until it’s opened. Your current address has been told.`
    return steadyAnswer({ ok: true, message }, async () => {
      const confirm = frame.mailedLink(request, 'confirm-email')
      const cancel = frame.mailedLink(request, 'cancel-email')
      const saved = accounts.update(account.id, {
        pendingEmail: to,
        pendingEmailToken: confirm.hash,
        pendingEmailCancel: cancel.hash,
        pendingEmailExpires: Date.now() + EMAIL_CHANGE_MS,
      })
      await frame.noted(saved, account)
      // Nothing may tell that somebody has this address, so all else is the same. Its owner is told instead, and the
      // link that would confirm it is never sent.
      const taken = accounts.findByEmail(to) !== null
      frame.post(taken ? addressTaken(to) : confirmNewAddress(account, to, confirm.href))
      frame.post(aboutToMove(account, to, cancel.href))
    })
  })

  routes.post('/api/auth/email/confirm', { who: 'anyone' }, async ({ token }, { request }) => {
    const before = findByToken(accounts, 'pendingEmailToken', token)
    const email = before?.pendingEmail
    if (!before || !email || isOver(before.pendingEmailExpires)) {
      return { error: 'That link has expired or was already used.' }
    }
    if (holderBeside(before, email)) {
      await accounts.update(before.id, NO_MOVE)
      return { status: 409, error: 'That address can’t be used any more.' }
    }
    const undo = frame.mailedLink(request, 'undo-email')
    const saved = accounts.update(before.id, {
      email,
      ...confirmedBy(frame.current(request), before),
      ...NO_OLD_KEYS,
      // Whoever stole an account could otherwise shake its owner off with a second move.
      earlierEmails: waysBack(before),
      previousEmail: before.email,
      previousEmailUndo: undo.hash,
      previousEmailExpires: Date.now() + UNDO_MS,
    })
    frame.endSessions(before.id, request)
    const account = await frame.noted(saved, before)
    frame.post(moved(before, email, undo.href))
    return { ok: true, account: publicAccount(account) }
  })

  routes.post('/api/auth/email/cancel', { who: 'anyone' }, async ({ token }) => {
    const account = findByToken(accounts, 'pendingEmailCancel', token)
    if (!account) {
      return {
        error:
          'There’s no change waiting to be stopped. If the address already changed, use the link in the newer email to undo it.',
      }
    }
    await frame.noted(accounts.update(account.id, NO_MOVE), account)
    return {
      ok: true,
      message:
        'Stopped. Your address is unchanged. Change your password now — whoever asked had it.',
    }
  })

  routes.post('/api/auth/email/undo', { who: 'anyone' }, async ({ token }, sender) => {
    const { request, response, from } = sender
    const wanted = findWayBack(token)
    if (!wanted) return UNDO_EXPIRED
    // A password that nobody knows. It takes a while, so everything is looked up after it.
    const passwordHash = await hashPassword(newToken(), from)
    // Anybody can sign up with an address that isn't theirs. Whoever has this link has its inbox.
    const squatter = holderBeside(wanted.account, wanted.email)
    if (squatter?.emailVerified === false) {
      frame.endSessions(squatter.id)
      await accounts.remove(squatter.id)
    }
    const way = findWayBack(token)
    if (!way) return UNDO_EXPIRED
    const { account: before, email, older } = way
    if (holderBeside(before, email)) {
      return { status: 409, error: 'That address is now on another account. Contact support.' }
    }
    const saved = accounts.update(before.id, {
      email,
      ...ADDRESS_PROVEN,
      previousEmail: null,
      previousEmailUndo: null,
      previousEmailExpires: null,
      earlierEmails: older,
      devices: [],
      passwordHash,
      ...NO_OLD_KEYS,
    })
    frame.endSessions(before.id)
    // Whoever is signed in here, also to an account of their own, may be the one who took this one.
    frame.signOut(request, response)
    await frame.sendPasswordLink(request, await frame.noted(saved, before), {
      greeting: `Hi ${before.username},`,
      why: 'Your address is back and everybody has been signed out. Please set a new password, since the old one may be known to someone else:',
    })
    return {
      ok: true,
      message: `Your account is back on ${maskEmail(email)}. Everybody was signed out; we’ve emailed you a link to set a new password.`,
    }
  })
}
