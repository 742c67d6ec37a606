// Moving an account to another address. The old one hears of it before anything happens, and can take the account
// back for a week after.
import type { JsonRoutes } from '../../../ground/http/json-routes.ts'
import { typedText } from '../../../ground/input/read.ts'
import { newToken } from '../../../ground/secrets/tokens.ts'
import type { ServiceRefusal } from '../../../protocol/index.ts'
import type { Account } from '../account.ts'
import type { Frame } from '../frame.ts'
import { aboutToMove, addressTaken, confirmNewAddress, moved } from '../letters.ts'
import {
  ADDRESS_PROVEN,
  confirmedBy,
  EMAIL_CHANGE_MS,
  findByToken,
  isOver,
  NO_MOVE,
  NO_OLD_KEYS,
  UNDO_MS,
} from '../mailed-links.ts'
import { hashPassword } from '../passwords/hash.ts'
import { checkEmail } from '../passwords/policy.ts'
import { maskEmail, publicAccount } from '../public-account.ts'
import { steadyAnswer } from '../steady-answer.ts'
import { badFields, notProven, refusalToReplace } from './form.ts'

const TOO_MANY: ServiceRefusal = {
  status: 429,
  error: 'That’s a lot of changes. Try again in an hour.',
}
const WRONG_PASSWORD = badFields({ password: 'That isn’t your current password.' }, 403)
const UNDO_EXPIRED: ServiceRefusal = {
  error:
    'That link has expired or was already used. Contact support from the address you used to have.',
}

export function mountMoveAddress(routes: JsonRoutes<Account>, frame: Frame): void {
  const { accounts, limits } = frame

  function isTaken(email: string, mover: Account): boolean {
    const owner = accounts.findByEmail(email)
    return owner !== null && owner.id !== mover.id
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
      // Only its owner hears that it is taken.
      if (accounts.findByEmail(to)) return frame.post(addressTaken(to))
      const confirm = frame.mailedLink(request, 'confirm-email')
      const cancel = frame.mailedLink(request, 'cancel-email')
      const saved = accounts.update(account.id, {
        pendingEmail: to,
        pendingEmailToken: confirm.hash,
        pendingEmailCancel: cancel.hash,
        pendingEmailExpires: Date.now() + EMAIL_CHANGE_MS,
      })
      await frame.noted(saved, account)
      frame.post(confirmNewAddress(account, to, confirm.href))
      frame.post(aboutToMove(account, to, cancel.href))
    })
  })

  routes.post('/api/auth/email/confirm', { who: 'anyone' }, async ({ token }, { request }) => {
    const before = findByToken(accounts, 'pendingEmailToken', token)
    const email = before?.pendingEmail
    if (!before || !email || isOver(before.pendingEmailExpires)) {
      return { error: 'That link has expired or was already used.' }
    }
    if (isTaken(email, before)) {
      await accounts.update(before.id, NO_MOVE)
      return { status: 409, error: 'That address can’t be used any more.' }
    }
    const undo = frame.mailedLink(request, 'undo-email')
    const saved = accounts.update(before.id, {
      email,
      ...confirmedBy(frame.current(request), before),
      ...NO_OLD_KEYS,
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

  routes.post('/api/auth/email/undo', { who: 'anyone' }, async ({ token, sure }, sender) => {
    const { request, response, from } = sender
    const holder = () => {
      const account = findByToken(accounts, 'previousEmailUndo', token)
      return isOver(account?.previousEmailExpires) ? null : account
    }
    const wanted = holder()
    if (!wanted) return UNDO_EXPIRED
    const replaces = refusalToReplace(frame.current(request), wanted, sure)
    if (replaces) return replaces
    // A password that nobody knows. It takes a while, so everything is looked up after it.
    const passwordHash = await hashPassword(newToken(), from)
    const before = holder()
    const email = before?.previousEmail
    if (!before || !email) return UNDO_EXPIRED
    if (isTaken(email, before)) {
      return { status: 409, error: 'That address is now on another account. Contact support.' }
    }
    const saved = accounts.update(before.id, {
      email,
      ...ADDRESS_PROVEN,
      previousEmail: null,
      previousEmailUndo: null,
      previousEmailExpires: null,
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
