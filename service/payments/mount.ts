import type { Express } from 'express'
import type { Auth } from '../accounts/account.ts'
import { MemoryAccountStore } from '../accounts/account-store.ts'
import { mountCheckout } from './checkout-page.ts'
import { settingsFrom } from './paddle/settings.ts'
import { makePayments, type Payments } from './payments.ts'
import { stopRenewal } from './renewals.ts'
import type { Till } from './till.ts'
import { mountWebhook } from './webhook.ts'

/** Also where nobody can sign in or pay: the processor and lost visitors are answered all the same. */
export function mountPayments(
  app: Express,
  { auth, shop, audit }: Pick<Till, 'shop' | 'audit'> & { auth: Auth },
): Payments {
  const settings = settingsFrom(auth.dir)
  if (settings) {
    console.log(`  Payments: Paddle (${settings.sandbox ? 'SANDBOX -- no real money' : 'live'}).`)
  }
  const accounts = auth.accounts ?? new MemoryAccountStore()
  const till: Till = { accounts, shop, audit, settings }
  auth.stopRenewal = (account) => stopRenewal(till, account)
  mountWebhook(app, till)
  mountCheckout(app, settings)
  return makePayments(till)
}
