// How the desktop app is handed a sign-in by its person's browser. It comes as a cookie, never in a body.
import type { JsonRoutes } from '../../../ground/http/json-routes.ts'
import { typedText } from '../../../ground/input/read.ts'
import type { Account } from '../account.ts'
import type { Frame } from '../frame.ts'
import { publicAccount } from '../public-account.ts'
import { PAIRING_MS } from './pairings.ts'

export function mountAppLink(routes: JsonRoutes<Account>, frame: Frame): void {
  const { accounts, pairings } = frame

  routes.post('/api/auth/app/start', { who: 'anyone' }, (payload, { request }) => {
    const { code, pollToken } = pairings.start()
    // Never what was sent: the app hands this address to its computer to open.
    const page = payload.page === 'sign-up' ? 'sign-up' : 'sign-in'
    const url = `${frame.linkBase(request)}/${page}?app=${encodeURIComponent(code)}`
    return { ok: true, pollToken, url, expiresIn: PAIRING_MS / 1000 }
  })

  routes.post('/api/auth/app/claim', { who: 'member' }, ({ code }, { account }) => {
    const claimed = pairings.claim(typedText(code), account.id)
    if (claimed.ok) return { ok: true }
    return {
      error: 'That sign-in request has expired. Go back to Quorvell and press Sign in again.',
    }
  })

  routes.post('/api/auth/app/poll', { who: 'anyone' }, ({ pollToken }, { request, response }) => {
    const collected = pairings.collect(typedText(pollToken))
    if (collected.state === 'waiting') return { ok: true, state: 'waiting' }
    const account = collected.state === 'ready' ? accounts.peek(collected.accountId) : null
    if (!account) {
      response.status(410)
      return { ok: false, state: 'expired' }
    }
    frame.signIn(request, response, account, true)
    return { ok: true, state: 'ready', account: publicAccount(account) }
  })
}
