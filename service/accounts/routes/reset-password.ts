// A forgotten password: asking for a link, and setting a new one with it. Both answer with accounts off too, as if
// nobody had one.
import type { JsonRoutes } from '../../../ground/http/json-routes.ts'
import { typedText } from '../../../ground/input/read.ts'
import type { ServiceRefusal } from '../../../protocol/index.ts'
import type { Account } from '../account.ts'
import { trustBrowser } from '../devices/trusted-devices.ts'
import { type Frame, NOT_HUMAN } from '../frame.ts'
import { passwordReset } from '../letters.ts'
import { ADDRESS_PROVEN, findByToken, isOver, isToken, NO_OLD_KEYS } from '../mailed-links.ts'
import { hashPassword } from '../passwords/hash.ts'
import { checkEmail } from '../passwords/policy.ts'
import { publicAccount } from '../public-account.ts'
import { steadyAnswer } from '../steady-answer.ts'
import { badFields, newPasswordFields } from './form.ts'

const SENT = {
  ok: true,
  message: 'If that address has an account, a link is on its way.',
} as const
const EXPIRED: ServiceRefusal = {
  error: 'That link has expired or was already used. Ask for a new one.',
}

export function mountResetPassword(routes: JsonRoutes<Account>, frame: Frame): void {
  const { accounts, limits } = frame

  routes.post('/api/auth/forgot', { who: 'anyone' }, async (payload, { request, from }) => {
    if (!(await frame.humanCheck(request, 'forgot'))) return NOT_HUMAN
    return steadyAnswer(SENT, async () => {
      if (limits.resets.wait(from) > 0) return
      limits.resets.fail(from)
      const email = checkEmail(payload.email)
      const account = email.ok ? accounts.findByEmail(email.email) : null
      if (!account) return
      await frame.sendPasswordLink(request, account, {
        greeting: `Hi ${account.username},`,
        why: 'Someone asked to reset the password on your Quorvell account. If it was you, set a new one here:',
      })
    })
  })

  routes.post('/api/auth/reset', { who: 'anyone' }, async (payload, sender) => {
    const { request, response, from } = sender
    if (!(await frame.humanCheck(request, 'reset'))) return NOT_HUMAN
    const { token } = payload
    if (!isToken(token)) return { error: 'That link isn’t valid.' }
    const holder = () => {
      const account = findByToken(accounts, 'resetToken', token)
      return isOver(account?.resetExpires) ? null : account
    }
    const before = holder()
    if (!before) return EXPIRED
    const fields = newPasswordFields(payload, before)
    if (fields) return badFields(fields)
    const password = typedText(payload.password)
    const leaked = await frame.leakedIfOn(password)
    if (leaked) return badFields({ password: [leaked] })
    const passwordHash = await hashPassword(password, from)

    // The link may have been used or replaced meanwhile.
    const account = holder()
    if (!account) return EXPIRED
    const saved = accounts.update(account.id, {
      passwordHash,
      ...NO_OLD_KEYS,
      ...ADDRESS_PROVEN,
      ...trustBrowser(request, response, account),
    })
    frame.endSessions(account.id)
    limits.perAccount.succeed(`acct:${account.usernameKey}`)
    limits.perAccount.succeed(`acct:${account.email}`)
    await frame.noted(saved, account)
    frame.post(passwordReset(account, publicAccount(account).pendingEmail))
    return { ok: true, mustSignIn: true, username: account.username }
  })
}
