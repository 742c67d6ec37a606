// The processor's own interface, as far as we use it. Nothing here throws: an answer that never came is an answer
// too. Of a refusal only its code is logged, for the rest can repeat what was sent.
import type {
  ICustomerPortalSessionResponse,
  ICustomerResponse,
  ISubscriptionResponse,
  ITransactionResponse,
} from '@paddle/paddle-node-sdk'
import { list, record, text } from '../../../ground/input/read.ts'
import { reasonOf } from '../../../ground/input/reason.ts'
import type { Milliseconds } from '../../../protocol/index.ts'
import type { PaddleSettings } from './settings.ts'

export const LIVE = 'https://api.paddle.com'
export const SANDBOX = 'https://sandbox-api.paddle.com'
const PATIENCE: Milliseconds = 15_000

/** Something that the processor published the members of. What is in them is still to be read. */
export type Told<T> = { readonly [Member in keyof T]?: unknown }

type Called<T> =
  | { data: Told<T> }
  /** It said no. */
  | { code: string; detail: string }
  | { unreachable: string }

/** `path` in its steps, some of which the processor named. Without a body it only asks. */
async function call<T>(
  settings: PaddleSettings,
  path: string[],
  body?: object,
): Promise<Called<T>> {
  const origin = settings.apiBase ?? (settings.sandbox ? SANDBOX : LIVE)
  let response: Response
  let answer: Told<{ data: T; error: unknown }>
  try {
    response = await fetch([origin, ...path.map(encodeURIComponent)].join('/'), {
      method: body ? 'POST' : 'GET',
      headers: {
        Authorization: `Bearer ${settings.apiKey}`,
        'Content-Type': 'application/json',
        'Paddle-Version': '1',
      },
      ...(body && { body: JSON.stringify(body) }),
      signal: AbortSignal.timeout(PATIENCE),
    })
    answer = record(await response.json().catch(() => null))
  } catch (fault) {
    const cause = fault instanceof Error ? fault.cause : null
    return { unreachable: reasonOf(cause ?? fault) }
  }
  if (response.ok) return { data: record(answer.data) }
  const { code, detail } = record(answer.error)
  const status = `${response.status}`
  return { code: text(code) || status, detail: text(detail) || `HTTP ${status}` }
}

export interface CheckoutOrder {
  priceId: string
  /** Fills in a field of the checkout. */
  email?: string
  /** Both come back with everything that the processor tells of this purchase. */
  accountId: string
  orderId: string
  /** Where the checkout opens; left out, on the page that the processor knows as ours. */
  successUrl?: string
}

/** Asks for a transaction, and with it for the address of its checkout. */
export async function startCheckout(
  settings: PaddleSettings,
  { priceId, email, accountId, orderId, successUrl }: CheckoutOrder,
): Promise<{ ok: true; url: string; transactionId: string } | { ok: false; error: string }> {
  const wanted = {
    items: [{ price_id: priceId, quantity: 1 }],
    custom_data: { accountId, orderId },
    ...(successUrl && { checkout: { url: successUrl } }),
  }
  const ask = (more?: object) =>
    call<ITransactionResponse>(settings, ['transactions'], { ...wanted, ...more })
  let called = await ask(email ? { customer: { email } } : {})
  // Its published form of a transaction knows no address, and a checkout without one is better than none.
  if (email && 'code' in called) called = await ask()
  if ('unreachable' in called) return { ok: false, error: called.unreachable }
  if ('detail' in called) return { ok: false, error: called.detail }
  const { id, checkout } = called.data
  const url = text(record(checkout).url)
  if (!url) return { ok: false, error: 'Paddle did not give us a checkout page.' }
  return { ok: true, url, transactionId: text(id) }
}

/** How a checkout stands. Null when the processor doesn't say. */
export async function checkoutState(
  settings: PaddleSettings,
  transactionId: string,
): Promise<'open' | 'paid' | 'over' | null> {
  const called = await call<ITransactionResponse>(settings, ['transactions', transactionId])
  if (!('data' in called)) return null
  const status = text(called.data.status)
  if (status === 'canceled') return 'over'
  return status === 'paid' || status === 'completed' ? 'paid' : 'open'
}

type Done<T = unknown> = ({ ok: true } & T) | { ok: false; error: string }

/** Stops a subscription at the end of the period that is paid for. */
export async function cancelWithPaddle(
  settings: PaddleSettings | null,
  subscriptionId: string,
): Promise<Done> {
  if (!settings?.apiKey) {
    return { ok: false, error: 'Payments aren’t configured. Please contact support.' }
  }
  const path = ['subscriptions', subscriptionId]
  const wanted = { effective_from: 'next_billing_period' }
  const called = await call(settings, [...path, 'cancel'], wanted)
  if ('data' in called) return { ok: true }
  if ('unreachable' in called) {
    console.error(`  Paddle: could not be reached to cancel (${called.unreachable}).`)
    return {
      ok: false,
      error:
        'We couldn’t reach our payment provider. Nothing has changed — please try again shortly.',
    }
  }
  // Members can cancel at the processor too, which then refuses to do it twice.
  const now = await call<ISubscriptionResponse>(settings, path)
  if ('data' in now && isOver(now.data)) return { ok: true }
  console.error(`  Paddle: a cancellation was refused (${called.code}).`)
  return {
    ok: false,
    error:
      'We couldn’t stop the payment with our provider. Nothing has changed — please try again shortly.',
  }
}

const isOver = ({ status, scheduled_change: next }: Told<ISubscriptionResponse>) =>
  status === 'canceled' || record(next).action === 'cancel'

export interface PortalLinks {
  overview: string | null
  updatePaymentMethod: string | null
  cancel: string | null
}

function noPortal(why: string): { ok: false; error: string } {
  console.error(`  Paddle: could not be reached for a portal session (${why}).`)
  return { ok: false, error: 'We couldn’t reach our payment provider. Please try again shortly.' }
}

/** What a customer typed at the checkout; empty where the processor doesn't say. */
export async function emailOfCustomer(
  settings: PaddleSettings,
  customerId: string,
): Promise<Done<{ email: string }>> {
  const called = await call<ICustomerResponse>(settings, ['customers', customerId])
  if ('unreachable' in called) return noPortal(called.unreachable)
  return { ok: true, email: 'data' in called ? text(called.data.email).toLowerCase() : '' }
}

/** Addresses in the processor's customer portal, made for this one visit. */
export async function openPortal(
  settings: PaddleSettings,
  customerId: string,
  subscriptionId: string | undefined,
): Promise<Done<PortalLinks>> {
  const called = await call<ICustomerPortalSessionResponse>(
    settings,
    ['customers', customerId, 'portal-sessions'],
    subscriptionId ? { subscription_ids: [subscriptionId] } : {},
  )
  if ('unreachable' in called) return noPortal(called.unreachable)
  if ('code' in called) {
    console.error(`  Paddle: a portal session was refused (${called.code}).`)
    return {
      ok: false,
      error: 'We couldn’t open your billing page just now. Please try again shortly.',
    }
  }
  const urls = record(called.data.urls)
  const named = record(list(urls.subscriptions)[0])
  const overview = text(record(urls.general).overview) || null
  return {
    ok: true,
    overview,
    updatePaymentMethod: text(named.update_subscription_payment_method) || overview,
    cancel: text(named.cancel_subscription) || null,
  }
}
