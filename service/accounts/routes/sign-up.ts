// Making an account, and proving that its address is one's own.
import type { JsonRoutes } from '../../../ground/http/json-routes.ts'
import { typedText } from '../../../ground/input/read.ts'
import { MAX_TYPED_PASSWORD, type ServiceRefusal } from '../../../protocol/index.ts'
import type { Account, NewAccount } from '../account.ts'
import { trustBrowser } from '../devices/trusted-devices.ts'
import { type Frame, NOT_HUMAN } from '../frame.ts'
import { confirmedBy, findByToken, isOver, isToken } from '../mailed-links.ts'
import { hashPassword } from '../passwords/hash.ts'
import { checkEmail, checkPassword, checkUsername } from '../passwords/policy.ts'
import { publicAccount } from '../public-account.ts'
import { TERMS_VERSION } from '../terms-version.ts'
import { badFields, newPasswordFields } from './form.ts'

const TOO_MANY = 'Too many new accounts from here. Try again later.'
const TAKEN: ServiceRefusal = {
  status: 409,
  error: 'That username or email can’t be used. Try another, or sign in.',
}

export function mountSignUp(routes: JsonRoutes<Account>, frame: Frame): void {
  const { accounts, limits } = frame

  routes.post('/api/auth/check-password', { who: 'anyone' }, ({ password, username, email }) =>
    checkPassword(typedText(password).slice(0, MAX_TYPED_PASSWORD), { username, email }),
  )

  routes.post(
    '/api/auth/register',
    { who: 'anyone', limit: limits.signups, slow: TOO_MANY },
    async (payload, { request, response, from }) => {
      if (!(await frame.humanCheck(request, 'signup'))) return NOT_HUMAN
      const username = checkUsername(payload.username)
      const email = checkEmail(payload.email)
      const names = {
        ...(username.ok && { username: username.username }),
        ...(email.ok && { email: email.email }),
      }
      const passwordFields = newPasswordFields(payload, names)
      const agreed = payload.acceptTerms === true
      if (!username.ok || !email.ok || passwordFields || !agreed) {
        return badFields({
          ...(!username.ok && { username: username.problem }),
          ...(!email.ok && { email: email.problem }),
          ...passwordFields,
          ...(!agreed && {
            acceptTerms: 'Please read and accept the terms to create an account.',
          }),
        })
      }
      const password = typedText(payload.password)
      const leaked = await frame.leakedIfOn(password)
      if (leaked) return badFields({ password: [leaked] })

      // Many may have waited for these answers at once.
      if (limits.signups.wait(from) > 0) return { status: 429, error: TOO_MANY }
      limits.signups.fail(from)
      const { key } = username
      if (accounts.findByUsernameKey(key) || accounts.findByEmail(email.email)) return TAKEN
      const created = await create({
        username: username.username,
        usernameKey: key,
        email: email.email,
        passwordHash: await hashPassword(password, from),
        termsVersion: TERMS_VERSION,
        marketingOptIn: payload.marketingOptIn === true,
      })
      if (!created) return TAKEN

      frame.signIn(request, response, created, payload.remember !== false)
      const verification = frame.verification(request)
      const changes = { ...verification.changes, ...trustBrowser(request, response, created) }
      const account = await frame.noted(accounts.update(created.id, changes), created)
      verification.send(account)
      response.status(201)
      return { account: publicAccount(account), verificationSent: true }
    },
  )

  /** Null when somebody else was faster. */
  async function create(wanted: NewAccount): Promise<Account | null> {
    try {
      return await accounts.create(wanted)
    } catch (fault) {
      if (fault instanceof Error && fault.message === 'taken') return null
      throw fault
    }
  }

  routes.post('/api/auth/verify', { who: 'anyone' }, async ({ token }, { request }) => {
    if (!isToken(token)) return { error: 'That link isn’t valid.' }
    const found = findByToken(accounts, 'emailToken', token)
    if (!found || isOver(found.emailTokenExpires)) {
      return { error: 'That link has expired or was already used. Sign in and ask for a new one.' }
    }
    const changes = confirmedBy(frame.current(request), found)
    const account = await frame.noted(accounts.update(found.id, changes), found)
    return { ok: true, account: publicAccount(account) }
  })

  routes.post(
    '/api/auth/resend-verification',
    { who: 'member' },
    async (_, { request, account }) => {
      if (account.emailVerified) return { ok: true, already: true }
      const key = `acct:${account.id}`
      if (limits.resends.wait(key) > 0) {
        return { status: 429, error: 'We just sent a few — give it an hour.' }
      }
      limits.resends.fail(key)
      const verification = frame.verification(request)
      await frame.noted(accounts.update(account.id, verification.changes), account)
      verification.send(account)
      return { ok: true }
    },
  )
}
