// The shop as its visitors reach it. What something costs, who may buy it and what they have already is decided here;
// the page only draws it.
import type { Express, Response } from 'express'
import { isShopHost } from '../../ground/hosts/hosts.ts'
import { jsonRoutes } from '../../ground/http/json-routes.ts'
import { text } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { makeKeyLimiter } from '../../ground/limits/rate-limiter.ts'
import type { Milliseconds } from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import { serveScript } from '../page-frame/page-files.ts'
import { catalogFor, type ShopParts } from './catalog.ts'
import { shopPage } from './page.ts'

const MAX_BODY = 4 * 1024
const FIRST_SWEEP: Milliseconds = 5_000
const SWEEP_EVERY: Milliseconds = 60_000

/** Presses on Buy, of one account. Each leaves an order, and writes them all anew. */
const MOST_PRESSES = 60
const PRESSES_A_SECOND = 1 / 60

export function mountShop(app: Express, parts: ShopParts): void {
  const { auth, payments } = parts
  const mayPress = makeKeyLimiter(MOST_PRESSES, PRESSES_A_SECOND)
  const routes = jsonRoutes<Account>(app, (request) => auth.accountFromRequest(request))

  routes.get('/api/shop', { who: 'anyone' }, async ({ request, account }) => {
    if (!account) return catalogFor(null, parts)
    await payments.lookAtCheckouts(account)
    return catalogFor(auth.accountFromRequest(request), parts)
  })

  routes.post(
    '/api/shop/checkout',
    { who: 'anyone', maxBody: MAX_BODY },
    ({ itemId, sure }, { account }) => {
      if (!account) {
        return { status: 401, error: 'Sign in first — what you buy goes on your account.' }
      }
      // Receipts, renewal notices and refunds go there.
      if (!account.emailVerified) {
        const error = 'Confirm your email address first — open the link we sent you.'
        return { status: 403, error }
      }
      if (!mayPress(account.id)) {
        return { status: 429, error: 'That was a lot at once. Give it a few minutes.' }
      }
      return inFull(payments.checkout(account, text(itemId), sure !== false))
    },
  )
  routes.post('/api/shop/portal', { who: 'member', maxBody: MAX_BODY }, (_, { account }) =>
    inFull(payments.portal(account)),
  )
  routes.post('/api/shop/cancel', { who: 'member', maxBody: MAX_BODY }, (_, { account }) =>
    inFull(payments.cancel(account)),
  )

  serveScript(app, '/shop.js', 'shop')
  app.get('/shop', (_request, response) => sendPage(response))
  app.get('/', ({ headers }, response, next) => {
    if (isShopHost(headers.host)) sendPage(response)
    else next()
  })

  if (auth.enabled) setTimeout(() => sweep(payments), FIRST_SWEEP).unref()
}

/** Callers may look at `ok` alone. */
async function inFull<T extends object>(answer: Promise<T>): Promise<T> {
  const told = await answer
  return 'error' in told ? { ok: false, ...told } : told
}

function sendPage(response: Response): void {
  response.set('Cache-Control', 'no-cache').type('html').send(shopPage().html)
}

/** So often that a membership given until three doesn't last until four. */
async function sweep(payments: ShopParts['payments']): Promise<void> {
  try {
    await payments.expire()
  } catch (fault) {
    console.error(`  Couldn't end expired gifts: ${reasonOf(fault)}`)
  }
  setTimeout(() => sweep(payments), SWEEP_EVERY).unref()
}
