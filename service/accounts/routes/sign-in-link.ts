// Signing in by a mailed link instead of a password. It opens nothing that a reset link wouldn't.
import type { JsonRoutes } from '../../../ground/http/json-routes.ts'
import type { Account } from '../account.ts'
import { trustBrowser } from '../devices/trusted-devices.ts'
import { type Frame, NOT_HUMAN } from '../frame.ts'
import { signInLink } from '../letters.ts'
import {
  ADDRESS_PROVEN,
  findByToken,
  isOver,
  isProven,
  MAGIC_MS,
  NO_OLD_KEYS,
} from '../mailed-links.ts'
import { checkEmail } from '../passwords/policy.ts'
import { steadyAnswer } from '../steady-answer.ts'
import { refusalToReplace, signedIn } from './form.ts'

const SENT = {
  ok: true,
  message:
    'If that address has an account, a sign-in link is on its way. It works once, for 15 minutes.',
} as const

export function mountSignInLink(routes: JsonRoutes<Account>, frame: Frame): void {
  const { accounts, limits } = frame

  routes.post('/api/auth/magic', { who: 'anyone' }, async (payload, { request, from }) => {
    if (!(await frame.humanCheck(request, 'signin'))) return NOT_HUMAN
    return steadyAnswer(SENT, async () => {
      if (limits.linksByAddress.wait(from) > 0) return
      limits.linksByAddress.fail(from)
      const email = checkEmail(payload.email)
      const account = email.ok ? accounts.findByEmail(email.email) : null
      if (!account) return
      // Whoever knows an address could fill its inbox from a hundred places.
      const key = `magic:${account.id}`
      if (limits.linksByAccount.wait(key) > 0) return
      limits.linksByAccount.fail(key)
      const { href, hash } = frame.mailedLink(request, 'signin')
      const saved = accounts.update(account.id, {
        magicToken: hash,
        magicExpires: Date.now() + MAGIC_MS,
        magicRemember: payload.remember !== false,
      })
      await frame.noted(saved, account)
      frame.post(signInLink(account, href))
    })
  })

  routes.post(
    '/api/auth/magic/use',
    { who: 'anyone' },
    async ({ token, trustDevice, sure }, { request, response }) => {
      const found = findByToken(accounts, 'magicToken', token)
      if (!found || isOver(found.magicExpires)) {
        return {
          error: 'That sign-in link has expired or was already used. Ask for a new one.',
        }
      }
      const replaces = refusalToReplace(frame.current(request), found, sure)
      if (replaces) return replaces
      // Whoever signed up with an address that isn't theirs must not stay beside its owner.
      const firstProof = !isProven(found)
      if (firstProof) frame.endSessions(found.id)
      const account = firstProof ? { ...found, devices: [] } : found
      const saved = accounts.update(found.id, {
        magicToken: null,
        magicExpires: null,
        ...(firstProof && { ...ADDRESS_PROVEN, ...NO_OLD_KEYS, devices: [] }),
        ...(trustDevice === true && trustBrowser(request, response, account)),
      })
      frame.signIn(request, response, found, found.magicRemember !== false)
      return signedIn(await frame.noted(saved, found))
    },
  )
}
