// The payment processor, for tests and for trying things out: it takes no money, and stands where "apiBase" of a
// service's "paddle.json" points to. By hand it needs the folder of that file, and the service's address:
//   npx tsx tools/stand-ins/paddle.ts <accounts folder> http://localhost:31337
// Its checkouts are /pay/<transaction>, and POST /pretend {"do": "next period"} makes time pass or things go wrong.
// A price whose id ends in "month" or "year" is a subscription's.
import { createHmac, randomBytes } from 'node:crypto'
import { argv } from 'node:process'
import { setTimeout as pause } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import type {
  IEventsResponse,
  ISubscriptionNotificationResponse,
  ITransactionNotificationResponse,
} from '@paddle/paddle-node-sdk'
import express from 'express'
import { type PaddleSettings, settingsFrom } from '../../service/payments/paddle/settings.ts'
import { mountPages } from './paddle-pages.ts'
import type { Purchase, Subscription } from './paddle-sales.ts'

type Some<T> = T extends object ? { [Member in keyof T]?: Some<T[Member]> } : T
type About = Some<ITransactionNotificationResponse> | Some<ISubscriptionNotificationResponse>

const newId = (kind: string) => `${kind}_${randomBytes(8).toString('hex')}`

/** The header that proves a notification. */
export function signatureOf(body: string, secret: string, at = Math.floor(Date.now() / 1000)) {
  return `ts=${at};h1=${createHmac('sha256', secret).update(`${at}:${body}`).digest('hex')}`
}

export async function startPaddle(
  keys: Pick<PaddleSettings, 'apiKey' | 'webhookSecret' | 'prices'>,
  { service = '', port = 0 } = {},
) {
  const purchases = new Map<string, Purchase>()
  const subscriptions = new Map<string, Subscription>()
  /** What they typed at its checkout, by their ids. */
  const emails = new Map<string, string>()
  /** Everything that it told, or would have if there had been a service. */
  const told: string[] = []
  /** What the service's next call meets. */
  let trouble: 'refuse' | 'drop' | null = null
  let closed = false

  async function send(body: string, secret = keys.webhookSecret ?? ''): Promise<number> {
    const headers = { 'Paddle-Signature': signatureOf(body, secret) }
    const address = `${paddle.service}/api/paddle/webhook`
    const response = await fetch(address, { method: 'POST', headers, body }).catch(() => null)
    return response?.status ?? 0
  }

  /** Tells it again until somebody has understood. */
  async function tell(type: string, data: About): Promise<void> {
    const event: Partial<IEventsResponse<About>> = {
      event_id: newId('evt'),
      event_type: type,
      occurred_at: new Date().toISOString(),
      data,
    }
    const body = JSON.stringify(event)
    told.push(body)
    if (!paddle.service) return
    for (let wait = 50; !closed && (await send(body)) !== 200; wait = Math.min(2 * wait, 5000)) {
      await pause(wait, undefined, { ref: false })
    }
  }

  function bill(bought: Purchase, subscription: Subscription | null): Promise<void> {
    const starts = subscription?.ends ?? new Date()
    const ends = new Date(starts)
    ends.setMonth(ends.getMonth() + (bought.priceId.endsWith('year') ? 12 : 1))
    if (subscription) subscription.ends = ends
    return tell('transaction.completed', {
      id: newId('txn'),
      status: 'completed',
      customer_id: `ctm_${bought.customData.accountId}`,
      custom_data: bought.customData,
      subscription_id: subscription?.id ?? null,
      billed_at: new Date().toISOString(),
      billing_period: subscription && {
        starts_at: starts.toISOString(),
        ends_at: ends.toISOString(),
      },
      items: [{ price: { id: bought.priceId }, quantity: 1 }],
    })
  }

  function pay(bought: Purchase): void {
    bought.paid = true
    if (!/(month|year)$/.test(bought.priceId)) return void bill(bought, null)
    const subscription: Subscription = {
      id: newId('sub'),
      bought,
      status: 'active',
      cancels: false,
      card: 'the first card',
      ends: new Date(),
    }
    subscriptions.set(subscription.id, subscription)
    void bill(bought, subscription)
  }

  /** It completes a transaction too, of nothing. */
  function changeCard(subscription: Subscription): void {
    subscription.card = 'another card'
    const { id, bought } = subscription
    void tell('transaction.completed', {
      id: newId('txn'),
      status: 'completed',
      origin: 'subscription_payment_method_change',
      customer_id: `ctm_${bought.customData.accountId}`,
      custom_data: bought.customData,
      subscription_id: id,
      items: [{ price: { id: bought.priceId }, quantity: 1 }],
    })
  }

  function end(subscription: Subscription): Promise<void> {
    subscription.status = 'canceled'
    const { id, bought } = subscription
    return tell('subscription.canceled', {
      id,
      status: 'canceled',
      custom_data: bought.customData,
      canceled_at: new Date().toISOString(),
      next_billed_at: null,
    })
  }

  const running = () => [...subscriptions.values()].filter(({ status }) => status === 'active')

  const PRETENCES = {
    /** Everybody is billed again, but for those who cancelled. */
    'next period': () =>
      Promise.all(running().map((each) => (each.cancels ? end(each) : bill(each.bought, each)))),
    'end all': () => Promise.all(running().map(end)),
    'repeat the last event': () => send(told.at(-1) ?? ''),
    'sign the last event wrongly': () => send(told.at(-1) ?? '', 'a guess'),
    'refuse the next call': async () => {
      trouble = 'refuse'
    },
    'drop the next call': async () => {
      trouble = 'drop'
    },
  }

  const app = express()
  app.use(express.json(), express.urlencoded())
  mountPages(app, { purchases, subscriptions, pay, changeCard })
  app.post('/pretend', async ({ body }, response) => {
    const pretence = Object.entries(PRETENCES).find(([name]) => name === body?.do)?.[1]
    if (pretence) response.json({ answered: (await pretence()) ?? null })
    else response.status(400).json({ do: Object.keys(PRETENCES) })
  })

  // From here on only the service is answered.
  app.use(({ headers, socket }, response, next) => {
    const met = trouble
    trouble = null
    const knows =
      headers.authorization === `Bearer ${keys.apiKey}` && headers['paddle-version'] === '1'
    if (met === 'drop') socket.destroy()
    else if (met === 'refuse' || !knows) refuse(response, 'forbidden')
    else next()
  })
  const refuse = (response: express.Response, code: string) =>
    response.status(400).json({ error: { code, detail: code } })

  const checkoutOf = ({ id }: Purchase) => `${paddle.service}/checkout?_ptxn=${id}`
  app.post('/transactions', ({ body }, response) => {
    const { items, custom_data: customData, ...more } = body
    const priceId = items[0].price_id
    if (!Object.values(keys.prices).includes(priceId)) return refuse(response, 'unknown_price')
    // Its published form has no such member.
    if ('customer' in more) return refuse(response, 'invalid_field')
    const id = newId('txn')
    const bought = { id, priceId, customData, paid: false }
    purchases.set(id, bought)
    response.json({ data: { id, checkout: { url: checkoutOf(bought) } } })
  })
  app.get('/transactions/:id', ({ params }, response) => {
    const bought = purchases.get(params.id)
    if (!bought) return refuse(response, 'not_found')
    const status = bought.paid ? 'completed' : 'ready'
    response.json({ data: { id: bought.id, status, checkout: { url: checkoutOf(bought) } } })
  })
  app.get('/customers/:id', ({ params: { id } }, response) => {
    const email = emails.get(id)
    if (email) response.json({ data: { id, email } })
    else refuse(response, 'not_found')
  })
  app.post('/customers/:id/portal-sessions', ({ body }, response) => {
    const links = (body.subscription_ids ?? []).map((id: string) => ({
      id,
      cancel_subscription: `${paddle.url}/portal/${id}/cancel`,
      update_subscription_payment_method: `${paddle.url}/portal/${id}/card`,
    }))
    const general = { overview: `${paddle.url}/portal` }
    response.json({ data: { urls: { general, subscriptions: links } } })
  })
  app.post('/subscriptions/:id/cancel', ({ params }, response) => {
    const subscription = subscriptions.get(params.id)
    if (!subscription || subscription.cancels || subscription.status === 'canceled') {
      return refuse(response, 'not_possible')
    }
    subscription.cancels = true
    response.json({ data: { id: subscription.id } })
  })
  app.get('/subscriptions/:id', ({ params }, response) => {
    const subscription = subscriptions.get(params.id)
    if (!subscription) return refuse(response, 'not_found')
    const { id, status, cancels } = subscription
    response.json({ data: { id, status, scheduled_change: cancels ? { action: 'cancel' } : null } })
  })

  const server = app.listen(port, '127.0.0.1')
  await new Promise((listening) => server.once('listening', listening))
  const address = server.address()
  const paddle = {
    url: `http://127.0.0.1:${typeof address === 'object' ? address?.port : port}`,
    /** Where it tells what happened. */
    service,
    subscriptions,
    emails,
    told,
    pretend: (what: keyof typeof PRETENCES) => PRETENCES[what](),
    close() {
      closed = true
      server.closeAllConnections()
      server.close()
    },
  }
  return paddle
}

const [, started = '', dir = '', service = ''] = argv
if (import.meta.url === pathToFileURL(started).href) {
  const settings = settingsFrom(dir)
  if (!settings?.apiBase) throw new Error('That folder has no paddle.json with an apiBase.')
  const port = Number(new URL(settings.apiBase).port)
  const { url } = await startPaddle(settings, { service, port })
  console.log(`Pretending to be Paddle at ${url}`)
}
