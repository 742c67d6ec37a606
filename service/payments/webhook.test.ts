import { setTimeout as pause } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import { SealedFile } from '../../ground/secrets/sealed-file.ts'
import { openTill, type Till } from '../../tests/open-till.ts'

const OK = { status: 200, answer: { ok: true } }
const UNMATCHED = { status: 200, answer: { ok: true, unmatched: true } }

/** What somebody has, in the words of their membership. */
function has(till: Till, id: string): string {
  const { tier, subscription } = till.account(id)
  return `${tier} ${subscription?.status}`
}

const DAY = 86_400_000

const settled = (check: () => void) => vi.waitFor(check)

test('a payment gives what was bought, once, and nothing before it', async () => {
  const till = await openTill()
  const ann = await till.join('Ann')
  const event = await till.pay(ann, till.plan('pro'))
  expect(has(till, ann)).toBe('free undefined')
  const both = await Promise.all([till.tell(event), till.tell(event)])
  expect(both).toMatchObject([OK, { status: 200, answer: { ok: true, already: true } }])
  expect(till.account(ann)).toMatchObject({
    tier: 'pro',
    paddleCustomerId: `ctm_${ann}`,
    subscription: { status: 'active', paddleId: expect.stringContaining('sub_') },
  })
  expect(till.shop.recentOrders()).toMatchObject([{ status: 'complete', note: event.event_id }])
  expect(till.audit.recent()).toMatchObject([{ who: 'paddle', what: 'payment', target: 'Ann' }])

  expect(await till.tell(await till.pay(ann, till.beasts))).toMatchObject(OK)
  expect(till.account(ann).owns).toMatchObject([{ kind: 'bestiary', id: 'beasts' }])
  expect(has(till, ann)).toBe('pro active')
})

test.each([
  ['another price', { items: [{ price: { id: 'pri_Pro_month' } }] }],
  ['somebody else’s order', { custom_data: { accountId: 'bea' } }],
  ['no order', { custom_data: { orderId: 'order-0000000000' } }],
])('a payment for %s gives nothing, and staff find it', async (_, changes) => {
  const till = await openTill()
  const [ann, bea] = [await till.join('Ann'), await till.join('Bea')]
  const event = await till.pay(ann, till.plan('ultimate'))
  const { custom_data: ours = {}, ...more } = { custom_data: {}, ...changes }
  const accountId = 'accountId' in ours ? bea : ann
  const orderId = till.shop.recentOrders()[0]?.id
  const forged = till.changed(event, { custom_data: { orderId, ...ours, accountId }, ...more })
  expect(await till.tell(forged)).toMatchObject(UNMATCHED)
  expect([has(till, ann), has(till, bea)]).toEqual(['free undefined', 'free undefined'])
  const [found] = till.shop.recentOrders()
  expect(found).toMatchObject({ status: 'unmatched', accountId, note: forged.event_id })
})

test('an order whose file doesn’t name its price is paid at that of today', async () => {
  const till = await openTill()
  const ann = await till.join('Ann')
  const event = await till.pay(ann, till.plan('pro'))
  const wanted = { accountId: ann, item: till.plan('pro'), provider: 'paddle' } as const
  const { id: orderId } = till.shop.recordOrder({ ...wanted, status: 'started' })
  const paid = till.changed(event, { custom_data: { accountId: ann, orderId } })
  expect(await till.tell(paid)).toMatchObject(OK)
  expect(has(till, ann)).toBe('pro active')
})

test('nothing is believed without its signature, and nothing else is acted on', async () => {
  const till = await openTill()
  const ann = await till.join('Ann')
  const event = await till.pay(ann, till.plan('pro'))
  const long = Math.floor(Date.now() / 1000) - 301
  expect(await till.tell(event, 'a guess')).toMatchObject({ status: 400, answer: { error: 'no' } })
  expect(await till.tell(event, undefined, long)).toMatchObject({ status: 400 })
  expect(await till.ask('/api/paddle/webhook', event)).toMatchObject({ status: 400 })
  const other = { ...event, event_type: 'subscription.updated' }
  expect(await till.tell(other)).toMatchObject({ status: 200, answer: { ok: true, ignored: true } })
  expect(has(till, ann)).toBe('free undefined')
  expect(till.log.mock.calls.flat().join()).toMatch(/does not match.*too old.*no signature/)
})

test.each([
  ...['pro elite', 'elite pro'],
  ...['pro end elite', 'pro elite end', 'end pro elite'],
  ...['end elite pro', 'elite pro end', 'elite end pro'],
])('an upgrade is heard of as “%s”, each twice: it is one, and billed once', async (heard) => {
  const till = await openTill()
  const ann = await till.join('Ann')
  // Two checkouts beside each other, or she would be told to wait for the first.
  const [pro, elite] = [
    await till.order(ann, till.plan('pro')),
    await till.order(ann, till.plan('elite')),
  ]
  const events: Record<string, object> = { pro: await till.payAt(pro) }
  if (heard.includes('end')) {
    await till.paddle.pretend('end all')
    events.end = till.lastTold()
  }
  // Nobody pays twice within a millisecond, as a fast machine would.
  await pause(2)
  events.elite = await till.payAt(elite)
  for (const name of `${heard} ${heard}`.split(' ')) {
    expect(await till.tell(events[name] ?? {})).toMatchObject(OK)
  }
  expect(has(till, ann)).toBe('elite active')
  expect(till.account(ann).subscription?.covers).toMatchObject([{ tier: 'pro', status: 'ending' }])
  await settled(() => expect(till.billing()).toEqual(['pri_Elite_month']))
  await settled(() => expect(till.account(ann).toStop ?? []).toEqual([]))
})

test('a renewal that was on its way when its membership gave way changes nothing', async () => {
  const till = await openTill()
  const ann = await till.join('Ann')
  await till.tell(await till.pay(ann, till.plan('pro')))
  await till.paddle.pretend('next period')
  const renewal = till.lastTold()
  await till.tell(await till.pay(ann, till.plan('elite')))
  expect(await till.tell(renewal)).toMatchObject(OK)
  expect(has(till, ann)).toBe('elite active')
  expect(till.audit.recent(1)).toMatchObject([{ detail: expect.stringContaining('gave way') }])
})

test('a subscription renews for years after its order was dropped', async () => {
  const till = await openTill()
  const ann = await till.join('Ann')
  await till.tell(await till.pay(ann, till.plan('pro')))
  vi.spyOn(till.shop, 'orderById').mockReturnValue(null)
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 40 * DAY })
  await till.paddle.pretend('next period')
  expect(await till.tell(till.lastTold())).toMatchObject(OK)
  expect(Date.parse(till.account(ann).subscription?.renews ?? '')).toBeGreaterThan(Date.now())
})

test('a payment that comes after the end of its subscription gives its own period and no more', async () => {
  const till = await openTill()
  const ann = await till.join('Ann')
  const payment = await till.pay(ann, till.plan('pro'))
  await till.paddle.pretend('end all')
  await till.tell(till.lastTold())
  await till.tell(payment)
  expect(has(till, ann)).toBe('pro ending')
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 32 * DAY })
  expect(await till.payments.expire()).toBe(1)
  expect(has(till, ann)).toBe('free ended')
})

test('whoever pays for an account that is gone is not billed again', async () => {
  const till = await openTill()
  const ann = await till.join('Ann')
  const event = await till.pay(ann, till.plan('pro'))
  await till.accounts.remove(ann)
  expect(await till.tell(event)).toMatchObject(UNMATCHED)
  await settled(() => expect(till.billing()).toEqual([]))
})

test('what can’t be stored is told again', async () => {
  const till = await openTill()
  const ann = await till.join('Ann')
  const event = await till.pay(ann, till.plan('pro'))
  const update = vi.spyOn(till.accounts, 'update').mockRejectedValue(new Error('the disk is full'))
  expect(await till.tell(event)).toMatchObject({ status: 500, answer: { error: 'no' } })
  update.mockRestore()
  const write = vi.spyOn(SealedFile.prototype, 'write').mockImplementation(() => {
    throw new Error('the disk is full')
  })
  expect(await till.tell(event)).toMatchObject({ status: 500 })
  write.mockRestore()
  const broken = vi.spyOn(till.shop, 'broken', 'get').mockReturnValue(true)
  expect(await till.tell(event)).toMatchObject({ status: 500 })
  const closed = await till.payments.checkout(till.account(ann), till.plan('elite').id)
  expect(closed).toMatchObject({ ok: false, closed: true })
  broken.mockRestore()
  expect(await till.tell(event)).toMatchObject(OK)
  expect(till.audit.recent()).toMatchObject([{ what: 'payment' }])
  expect(has(till, ann)).toBe('pro active')
  expect(till.billing()).toEqual(['pri_Pro_month'])
})

test('what the processor couldn’t stop is tried again, and brings nothing back meanwhile', async () => {
  const till = await openTill()
  const ann = await till.join('Ann')
  await till.tell(await till.pay(ann, till.plan('pro')))
  const elite = await till.pay(ann, till.plan('elite'))
  till.paddle.pretend('drop the next call')
  await till.tell(elite)
  await settled(() => expect(till.audit.recent(1)).toMatchObject([{ what: 'not-stopped' }]))
  expect(till.billing()).toEqual(['pri_Pro_month', 'pri_Elite_month'])

  await till.paddle.pretend('next period')
  till.paddle.pretend('drop the next call')
  for (const renewal of till.paddle.told.slice(-2)) await till.tell(JSON.parse(renewal))
  expect(has(till, ann)).toBe('elite active')
  await till.payments.expire()
  expect(till.billing()).toEqual(['pri_Elite_month'])
})
