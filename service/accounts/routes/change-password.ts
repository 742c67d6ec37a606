import { type JsonRoutes, SIGN_IN_FIRST } from '../../../ground/http/json-routes.ts'
import { typedText } from '../../../ground/input/read.ts'
import type { Account } from '../account.ts'
import type { Frame } from '../frame.ts'
import { passwordChanged } from '../letters.ts'
import { NO_OLD_KEYS } from '../mailed-links.ts'
import { hashPassword } from '../passwords/hash.ts'
import { normalizePassword } from '../passwords/policy.ts'
import { publicAccount } from '../public-account.ts'
import { badFields, newPasswordFields, notProven } from './form.ts'

const NOT_CURRENT = badFields({ current: 'That isn’t your current password.' }, 403)

export function mountChangePassword(routes: JsonRoutes<Account>, frame: Frame): void {
  const { accounts } = frame

  routes.post('/api/auth/password', { who: 'member' }, async (payload, sender) => {
    const { request, from } = sender
    const current = typedText(payload.current)
    const proof = await frame.provePassword(sender.account, current, 'password', from)
    if (!proof.account) return notProven(proof.wait, 'minutes', NOT_CURRENT)
    const { id, passwordHash: before } = proof.account
    const fields = newPasswordFields(payload, proof.account)
    if (fields) return badFields(fields)
    const password = typedText(payload.password)
    const leaked = await frame.leakedIfOn(password)
    if (leaked) return badFields({ password: [leaked] })
    if (normalizePassword(password) === normalizePassword(current)) {
      return badFields({ password: 'That is the password you already have.' })
    }
    const passwordHash = await hashPassword(password, from)

    // The owner may have thrown this session out while it waited.
    const account = frame.current(request)
    if (account?.id !== id) return SIGN_IN_FIRST
    if (account.passwordHash !== before) return NOT_CURRENT
    const saved = accounts.update(id, { passwordHash, ...NO_OLD_KEYS })
    frame.endSessions(id, request)
    const changed = await frame.noted(saved, account)
    const { pendingEmail: stoppedMove } = publicAccount(account)
    frame.post(passwordChanged(changed, frame.forgotPage(request), stoppedMove))
    return { ok: true, account: publicAccount(changed), stoppedMove }
  })
}
