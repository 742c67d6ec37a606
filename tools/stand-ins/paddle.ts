// The payment processor, for tests and for trying things out: it takes no money, and stands where "apiBase" of a
// service's "paddle.json" points to. By hand it needs the folder of that file, and the service's address:
//   npx tsx tools/stand-ins/paddle.ts <accounts folder> http://localhost:31337
// Its checkouts are /pay/<transaction>, and POST /pretend {"do": "next period"} makes time pass or things go wrong.
// A price whose id ends in "month" or "year" is a subscription's.
import { createHmac, randomBytes } from 'node:crypto'
import { createServer, type IncomingMessage } from 'node:http'
import { join } from 'node:path'
import { argv } from 'node:process'
import { text as whole } from 'node:stream/consumers'
import { setTimeout as pause } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import type {
  IEventsResponse,
  ISubscriptionNotificationResponse,
  ITransactionNotificationResponse,
} from '@paddle/paddle-node-sdk'
import { record, text } from '../../ground/input/read.ts'
import { settingsFrom } from '../../service/payments/paddle/settings.ts'

/** As "paddle.json" names them. */
export interface PaddleKeys {
  apiKey: string
  webhookSecret: string | null
  prices: Readonly<Record<string, string>>
}

interface Purchase {
  id: string
  priceId: string
  customData: Record<string, string>
  paid: boolean
}

interface Subscription {
  id: string
  bought: Purchase
  status: 'active' | 'canceled'
  /** It was cancelled, and runs on until its period is over. */
  cancels: boolean
  card: string
  ends: Date
}

type Some<T> = T extends object ? { [Member in keyof T]?: Some<T[Member]> } : T
type Transaction = Some<ITransactionNotificationResponse>
type About = Transaction | Some<ISubscriptionNotificationResponse>

const newId = (kind: string) => `${kind}_${randomBytes(8).toString('hex')}`

/** The header that proves a notification. */
export function signatureOf(body: string, secret: string, at = Math.floor(Date.now() / 1000)) {
  return `ts=${at};h1=${createHmac('sha256', secret).update(`${at}:${body}`).digest('hex')}`
}

const CHECKOUT_SCRIPT = `window.Paddle = {
  Environment: { set() {} },
  Initialize() {},
  Checkout: { open({ transactionId }) {
    const frame = document.createElement('iframe')
    frame.src = 'https://sandbox-buy.paddle.com/pay/' + transactionId
    frame.style = 'position: fixed; inset: 0; width: 100%; height: 100%; border: 0'
    addEventListener('message', ({ data }) => data === 'close' && frame.remove())
    document.body.append(frame)
  } },
}`

const page = (words: string, ...buttons: string[]) => `<!doctype html>
<html lang="en"><title>Pretend Paddle</title>
<body style="display: grid; place-content: center; min-height: 90vh; background: #fff; font: 1.1rem system-ui">
<form method="post"><p>${words}</p>${buttons.map((each) => `<button name="do" value="${each}">${each}</button> `).join('')}</form>
<p><button onclick="parent.postMessage('close', '*')">Close</button></p>`

export async function startPaddle(keys: PaddleKeys, { service = '', port = 0 } = {}) {
  const purchases = new Map<string, Purchase>()
  const subscriptions = new Map<string, Subscription>()
  /** The next call of the service meets this. */
  let trouble: 'refuse' | 'drop' | null = null
  /** Everything that it told or would have, as it was signed. */
  const told: string[] = []
  let closed = false

  async function send(body: string, secret = keys.webhookSecret ?? ''): Promise<number> {
    const headers = { 'Paddle-Signature': signatureOf(body, secret) }
    const address = `${paddle.service}/api/paddle/webhook`
    const response = await fetch(address, { method: 'POST', headers, body }).catch(() => null)
    return response?.status ?? 0
  }

  /** Tells it again until somebody has understood; without a service it only keeps it. */
  async function tell(type: string, data: About): Promise<void> {
    const event: Omit<IEventsResponse<About>, 'notification_id'> = {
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

  function bill(bought: Purchase, subscription?: Subscription): Promise<void> {
    const [, interval] = /(month|year)$/.exec(bought.priceId) ?? []
    const starts = subscription?.ends ?? new Date()
    const ends = new Date(starts)
    if (interval === 'month') ends.setMonth(ends.getMonth() + 1)
    else ends.setFullYear(ends.getFullYear() + 1)
    const billed = subscription ?? {
      id: newId('sub'),
      bought,
      status: 'active',
      cancels: false,
      card: 'the first card',
      ends,
    }
    billed.ends = ends
    if (interval) subscriptions.set(billed.id, billed)
    return tell('transaction.completed', {
      id: newId('txn'),
      status: 'completed',
      customer_id: `ctm_${bought.customData.accountId}`,
      custom_data: bought.customData,
      subscription_id: interval ? billed.id : null,
      billed_at: new Date().toISOString(),
      billing_period: interval
        ? { starts_at: starts.toISOString(), ends_at: ends.toISOString() }
        : null,
      items: [{ price: { id: bought.priceId }, quantity: 1 }],
    })
  }

  function end(subscription: Subscription): Promise<void> {
    subscription.status = 'canceled'
    const { id, bought } = subscription
    return tell('subscription.canceled', {
      id,
      status: 'canceled',
      canceled_at: new Date().toISOString(),
      next_billed_at: null,
      current_billing_period: null,
      custom_data: bought.customData,
    })
  }

  const running = () => [...subscriptions.values()].filter(({ status }) => status === 'active')
  const PRETEND: Record<string, () => unknown> = {
    /** Everybody is billed again, but for those who cancelled. */
    'next period': () =>
      Promise.all(running().map((each) => (each.cancels ? end(each) : bill(each.bought, each)))),
    end: () => Promise.all(running().map(end)),
    repeat: () => send(told.at(-1) ?? ''),
    forge: () => send(told.at(-1) ?? '', 'a guess'),
    refuse: () => {
      trouble = 'refuse'
    },
    drop: () => {
      trouble = 'drop'
    },
  }

  /** What the service asks: a status, and its data or the code of a refusal. */
  function answerCall(path: string, method = '', sent: Record<string, unknown>): [number, unknown] {
    const [, kind, id = '', action] = path.split('/')
    const subscription = subscriptions.get(id)
    if (kind === 'transactions') {
      const [item] = Array.isArray(sent.items) ? sent.items : []
      const priceId = text(record(item).price_id)
      if (!Object.values(keys.prices).includes(priceId)) return [400, 'price_not_found']
      // Its published form has no such member.
      if ('customer' in sent) return [400, 'invalid_field']
      const ours = Object.entries(record(sent.custom_data)).map(([key, value]) => [
        key,
        text(value),
      ])
      const purchase = { id: newId('txn'), priceId, paid: false }
      purchases.set(purchase.id, { ...purchase, customData: Object.fromEntries(ours) })
      const url = `${paddle.service}/checkout?_ptxn=${purchase.id}`
      return [201, { id: purchase.id, checkout: { url } }]
    }
    if (kind === 'customers' && action === 'portal-sessions') {
      const named = Array.isArray(sent.subscription_ids) ? sent.subscription_ids.map(String) : []
      const links = named.map((each) => ({
        id: each,
        cancel_subscription: `${paddle.url}/portal/${each}/cancel`,
        update_subscription_payment_method: `${paddle.url}/portal/${each}/card`,
      }))
      const general = { overview: `${paddle.url}/portal` }
      return [201, { urls: { general, subscriptions: links } }]
    }
    if (kind !== 'subscriptions' || !subscription) return [404, 'not_found']
    const { status, cancels } = subscription
    if (method === 'POST') {
      if (status === 'canceled' || cancels) return [400, 'subscription_locked']
      subscription.cancels = true
    }
    return [
      200,
      { id, status, scheduled_change: subscription.cancels ? { action: 'cancel' } : null },
    ]
  }

  /** What a person sees: checkouts, and pages that look after a subscription. */
  function answerPerson(path: string, pressed: string | null): string | null {
    const [, kind, id = '', what] = path.split('/')
    const purchase = purchases.get(id)
    const subscription = subscriptions.get(id)
    if (kind === 'pay' && purchase) {
      if (pressed === 'Pay with a refused card') return page('Your card was declined.', 'Pay')
      if (pressed === 'Pay' && !purchase.paid) {
        purchase.paid = true
        void bill(purchase)
      }
      return purchase.paid
        ? page('Paid. Thank you!')
        : page(`${purchase.priceId}, please.`, 'Pay', 'Pay with a refused card')
    }
    if (kind === 'portal' && subscription && what === 'card') {
      if (pressed) subscription.card = 'another card'
      return page(`You pay with ${subscription.card}.`, 'Change card')
    }
    if (kind === 'portal' && subscription && what === 'cancel') {
      if (pressed) subscription.cancels = true
      return subscription.cancels ? page('It won’t renew.') : page('Still running.', 'Cancel it')
    }
    return null
  }

  const isService = ({ headers }: IncomingMessage) =>
    headers.authorization === `Bearer ${keys.apiKey}` && headers['paddle-version'] === '1'

  const server = createServer(async (request, response) => {
    const { pathname } = new URL(request.url ?? '/', 'http://localhost')
    const body = await whole(request)
    const json = (status: number, answer: unknown) =>
      response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(answer))
    if (pathname === '/paddle/v2/paddle.js') {
      return response.setHeader('Content-Type', 'text/javascript').end(CHECKOUT_SCRIPT)
    }
    if (pathname === '/pretend') {
      const pretence = PRETEND[text(record(JSON.parse(body)).do)]
      return json(pretence ? 200 : 400, { answered: (await pretence?.()) ?? null })
    }
    if (/^\/(pay|portal)\//.test(pathname)) {
      const shown = answerPerson(pathname, new URLSearchParams(body).get('do'))
      response.writeHead(shown ? 200 : 404, { 'Content-Type': 'text/html; charset=utf-8' })
      return response.end(shown)
    }
    const met = trouble
    trouble = null
    if (met === 'drop') return request.socket.destroy()
    const [status, answer] =
      met === 'refuse' || !isService(request)
        ? [403, 'forbidden']
        : answerCall(pathname, request.method, body ? record(JSON.parse(body)) : {})
    return json(
      status,
      status < 300 ? { data: answer } : { error: { code: answer, detail: answer } },
    )
  })
  await new Promise<void>((listening) => server.listen(port, '127.0.0.1', listening))
  const address = server.address()
  const bound = typeof address === 'object' && address ? address.port : port

  const paddle = {
    url: `http://127.0.0.1:${bound}`,
    /** Where it tells what happened. */
    service,
    subscriptions,
    told,
    pretend: (what: string) => PRETEND[what]?.(),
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
  if (!settings?.apiBase) throw new Error(`${join(dir, 'paddle.json')} has no apiBase.`)
  const { url } = await startPaddle(settings, {
    service,
    port: Number(new URL(settings.apiBase).port),
  })
  console.log(`Pretending to be Paddle at ${url}.`)
}
