// Signing in with a password, and out again. However a sign-in fails, its answer is the same and takes as long.
import type { Request } from 'express'
import type { JsonRoutes } from '../../../ground/http/json-routes.ts'
import { typedText } from '../../../ground/input/read.ts'
import { reasonOf } from '../../../ground/input/reason.ts'
import { MAX_EMAIL, type ServiceRefusal } from '../../../protocol/index.ts'
import type { Account, AccountChanges } from '../account.ts'
import {
  deviceOf,
  isKnown,
  labelFor,
  trustBrowser,
  withDevice,
} from '../devices/trusted-devices.ts'
import { type Frame, NOT_HUMAN } from '../frame.ts'
import { signInCode } from '../letters.ts'
import { ADDRESS_PROVEN, isProven } from '../mailed-links.ts'
import { hashPassword, needsRehash } from '../passwords/hash.ts'
import { checkEmail } from '../passwords/policy.ts'
import { maskEmail } from '../public-account.ts'
import { refusalOfSuspended, signedIn, wholeMinutes, wholeSeconds } from './form.ts'

const WRONG: ServiceRefusal = { status: 401, error: 'Wrong username/email or password.' }
const MANY_CODES: ServiceRefusal = {
  status: 429,
  error:
    'We’ve sent several sign-in codes already. Use the newest one, or ask for a sign-in link instead.',
}

export function mountSignIn(routes: JsonRoutes<Account>, frame: Frame): void {
  const { accounts, challenges, limits, turns } = frame
  const { perAccount, perAddress, codeSends } = limits

  routes.post(
    '/api/auth/login',
    { who: 'anyone' },
    async (payload, { request, response, from }) => {
      if (!(await frame.humanCheck(request, 'signin'))) return NOT_HUMAN
      const login = readLogin(payload.login)
      const password = typedText(payload.password)
      // One after the other, or all that come at once would be tried before the first has failed.
      const proof = await turns.take(from, () => tryLogin(login, password, from))
      const { account } = proof
      if (!account) {
        if (proof.wait === 0) return WRONG
        response.set('Retry-After', String(wholeSeconds(proof.wait)))
        const error = `Too many wrong tries. Wait ${wholeMinutes(proof.wait)} minute(s) and try again.`
        return { status: 429, error }
      }
      const suspended = refusalOfSuspended(account)
      if (suspended) return suspended
      void strengthen(account, password, from)

      const remember = payload.remember === true
      const device = deviceOf(request)
      if (!device || !isKnown(account, device)) return askForCode(request, account, remember)
      const devices = withDevice(account, device, labelFor(request.headers['user-agent']))
      const saved = accounts.update(account.id, { devices })
      frame.signIn(request, response, account, remember)
      return signedIn(await frame.noted(saved, account))
    },
  )

  async function tryLogin({ key, name, email }: Login, password: string, from: string) {
    const wait = perAddress.wait(from)
    if (wait > 0) return { account: null, wait: Math.max(wait, perAccount.wait(key)) }
    const found = email ? accounts.findByEmail(email) : accounts.findByUsernameKey(name)
    const proof = await frame.tryPassword(key, found?.id ?? null, password, from)
    if (!proof.account && proof.wait === 0) perAddress.fail(from)
    return proof
  }

  /** A hash from the days of weaker settings is made anew, now that the password is at hand. */
  async function strengthen({ id, passwordHash }: Account, password: string, from: string) {
    if (!needsRehash(passwordHash)) return
    try {
      const stronger = await hashPassword(password, from)
      if (accounts.peek(id)?.passwordHash !== passwordHash) return
      await accounts.update(id, { passwordHash: stronger })
    } catch (fault) {
      console.error(`  Accounts: a password couldn't be hashed anew (${reasonOf(fault)}).`)
    }
  }

  function askForCode(request: Request, account: Account, remember: boolean) {
    const key = `code:${account.id}`
    if (codeSends.wait(key) > 0) return MANY_CODES
    codeSends.fail(key)
    const { id, code } = challenges.create(account.id, { remember })
    const device = labelFor(request.headers['user-agent'])
    frame.post(signInCode(account, code, device, frame.forgotPage(request)))
    return { needsCode: true, challenge: id, sentTo: maskEmail(account.email) } as const
  }

  routes.post(
    '/api/auth/login/code',
    { who: 'anyone' },
    async ({ challenge, code, trustDevice }, { request, response }) => {
      const passed = challenges.check(typedText(challenge), typedText(code))
      if (!passed) {
        return {
          status: 401,
          error: 'That code didn’t work. Check the newest email, or sign in again for a new one.',
        }
      }
      const account = accounts.peek(passed.accountId)
      if (!account) return { status: 401, error: 'That code didn’t work.' }
      const changes: AccountChanges = {
        ...(!isProven(account) && ADDRESS_PROVEN),
        ...(trustDevice === true && trustBrowser(request, response, account)),
      }
      const changed = Object.keys(changes).length > 0
      const saved = changed ? accounts.update(account.id, changes) : Promise.resolve(account)
      frame.signIn(request, response, account, passed.remember)
      return signedIn(await frame.noted(saved, account))
    },
  )

  routes.post('/api/auth/logout', { who: 'anyone' }, (_, { request, response }) => {
    frame.signOut(request, response)
    return { ok: true }
  })
}

interface Login {
  /** What wrong tries are counted under. Every way to type one address shares it. */
  key: string
  name: string
  email: string | null
}

function readLogin(typed: unknown): Login {
  const name = typedText(typed).trim().toLowerCase().slice(0, MAX_EMAIL)
  const email = name.includes('@') ? checkEmail(name) : null
  if (email?.ok) return { key: `acct:${email.email}`, name, email: email.email }
  return { key: `acct:${name}`, name, email: null }
}
