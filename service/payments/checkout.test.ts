import { expect, test, vi } from 'vitest'
import type { Interval, Tier } from '../../protocol/index.ts'
import { openTill, type Till } from '../../tests/open-till.ts'
import type { ShopItem } from '../shop/items.ts'

const orders = (till: Till) => till.shop.recentOrders().map(({ status }) => status)

test.each([
  ['none', 'none', { ok: false, closed: true }, 'payments-not-open', 'free'],
  ['real', 'none', { ok: false, closed: true }, 'payments-not-open', 'free'],
  ['test', 'none', { needsAddress: true }, undefined, 'free'],
  ['TEST', 'Norway', { ok: true, test: true }, 'complete', 'pro'],
  ['paddle', 'none', { needsAddress: true }, undefined, 'free'],
  ['paddle', 'Norway', { ok: true, redirect: expect.any(String) }, 'started', 'free'],
])(
  'payments “%s”, address %s: Subscribe is answered %o',
  async (mode, where, answer, order, tier) => {
    const till = await openTill(mode)
    const ann = await till.join('Ann')
    if (where === 'none') await till.accounts.update(ann, { address: null })
    const item = till.plan('pro')
    expect(await till.payments.checkout(till.account(ann), item.id)).toMatchObject(answer)
    expect(orders(till)[0]).toBe(order)
    expect(till.account(ann).tier).toBe(tier)
  },
)

test('what costs nothing is given in every mode, and nothing is sold twice or that isn’t for sale', async () => {
  const till = await openTill()
  const ann = await till.join('Ann')
  await till.accounts.update(ann, { address: null })
  const buy = (id: string) => till.payments.checkout(till.account(ann), id)
  till.shop.put({ id: till.beasts.id, price: 0 })
  // On two devices at once.
  expect(await Promise.all([buy(till.beasts.id), buy(till.beasts.id)])).toMatchObject([
    { ok: true, free: true, message: 'Beasts is yours.' },
    { error: 'You already own that.' },
  ])
  till.shop.remove(till.beasts.id)
  expect(await buy(till.beasts.id)).toEqual({ error: 'That isn’t for sale.' })
  expect(await buy('constructor')).toEqual({ error: 'That isn’t for sale.' })
  await till.accounts.update(ann, { tier: 'pro' })
  expect(await buy(till.plan('pro', 'year').id)).toEqual({
    error: 'You’re already on that membership.',
  })
  expect(orders(till)).toEqual(['free'])
})

test.each([
  ['refuses', 'forbidden'],
  ['can’t be reached for', 'other side closed'],
])('a checkout that the processor %s leaves word of it', async (trouble, note) => {
  const till = await openTill()
  const ann = await till.join('Ann')
  if (trouble === 'refuses') till.settings.apiKey = 'an old key'
  else till.paddle.pretend('drop the next call')
  const answer = await till.payments.checkout(till.account(ann), till.plan('pro').id)
  expect(answer).toEqual({ error: 'That could not be started just now. Nothing was charged.' })
  expect(orders(till)).toEqual(['failed', 'started'])
  expect(till.shop.recentOrders(1)).toMatchObject([{ note }])
})

test('an item without a price at the processor isn’t sold', async () => {
  const till = await openTill()
  const ann = await till.join('Ann')
  Reflect.deleteProperty(till.settings.prices, till.plan('pro').id)
  const answer = await till.payments.checkout(till.account(ann), till.plan('pro').id)
  expect(answer).toEqual({ error: 'That isn’t on sale just now.' })
  expect(orders(till)).toEqual(['no-price'])
})

type Before = (till: Till, ann: string) => unknown

const buying =
  (interval: Interval): Before =>
  (till, ann) =>
    till.payments.checkout(till.account(ann), till.plan('pro', interval).id)

const PAID = 'takes the place of Pro. Pro won’t renew, and is paid until'
const GIVEN = 'takes the place of Pro, which was given to you'

test.each<[string, Before, Interval, string | null, Tier]>([
  ['nothing', () => {}, 'month', null, 'free'],
  [
    'a month of Pro',
    buying('month'),
    'month',
    `${PAID} July 3, 2026. What is left of that isn’t refunded.`,
    'free',
  ],
  [
    'a year of Pro',
    buying('year'),
    'month',
    `${PAID} June 3, 2027: if Elite ends sooner, you have Pro again until then.`,
    'pro',
  ],
  [
    'Pro as a gift',
    (till, ann) => give(till, ann, '2026-09-30T12:00:00.000Z'),
    'year',
    `${GIVEN} until September 30, 2026.`,
    'free',
  ],
  [
    'Pro as a gift for good',
    (till, ann) => give(till, ann, null),
    'year',
    `${GIVEN} and comes back when Elite ends.`,
    'pro',
  ],
  [
    'Pro from the hand of staff',
    (till, ann) => till.accounts.update(ann, { tier: 'pro' }),
    'month',
    `${GIVEN} and comes back when Elite ends.`,
    'pro',
  ],
])(
  'whoever has %s reads what becomes of it before they buy Elite, and it does',
  async (...story) => {
    const [, before, interval, told, then] = story
    vi.useFakeTimers({ toFake: ['Date'], now: Date.parse('2026-06-03T12:00:00Z') })
    const till = await openTill('test')
    const ann = await till.join('Ann')
    await before(till, ann)
    const tried = orders(till).length
    const buy = (sure?: boolean) =>
      till.payments.checkout(till.account(ann), till.plan('elite', interval).id, sure)
    if (told) {
      expect(await buy(false)).toEqual({ ok: false, asks: `Elite begins today and ${told}` })
      expect(orders(till)).toHaveLength(tried)
    }
    expect(await buy()).toMatchObject({ ok: true })
    expect(till.account(ann).tier).toBe('elite')
    await till.payments.cancel(till.account(ann))
    vi.setSystemTime(Date.parse(till.account(ann).subscription?.until ?? ''))
    await till.payments.expire()
    expect(till.account(ann).tier).toBe(then)
  },
)

const give = (till: Till, id: string, until: string | null) =>
  till.payments.fulfil(till.account(id), till.plan('pro'), { via: 'admin:Bea', until })

test('whoever has paid is not let pay again, and whoever only closed the checkout is', async () => {
  const till = await openTill()
  const ann = await till.join('Ann')
  const awaited = async () => {
    await till.payments.lookAtCheckouts(till.account(ann))
    return till.payments.awaited(till.account(ann))
  }
  const pro = await till.order(ann, till.plan('pro'))
  expect(await awaited()).toBeNull()
  expect(await till.order(ann, till.plan('pro'))).toBe(pro)
  expect(orders(till)).toEqual(['started'])

  const event = await till.payAt(pro)
  for (const plan of [till.plan('pro'), till.plan('pro', 'year'), till.plan('elite')]) {
    const answer = await till.payments.checkout(till.account(ann), plan.id)
    expect(answer).toMatchObject({ error: expect.stringContaining('You’ve paid for Pro') })
  }
  expect(await awaited()).toContain('You’ve paid for Pro')
  expect(await till.order(ann, till.beasts)).toMatch(/^txn_/)
  await till.tell(event)
  expect(await awaited()).toBeNull()
})

test('whoever was refunded can buy the same again, and has it for as long as that is paid for', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const till = await openTill()
  const ann = await till.join('Ann')
  const buy = async (item: ShopItem) => till.tell(await till.pay(ann, item))
  await buy(till.plan('pro', 'year'))
  await buy(till.plan('elite'))
  await till.accounts.update(ann, { tier: 'free' })
  await buy(till.plan('pro'))
  expect(till.account(ann).tier).toBe('pro')
  expect(till.shop.oddOrders()).toEqual([])
  await till.payments.cancel(till.account(ann))
  vi.setSystemTime(Date.now() + 32 * 86_400_000)
  await till.payments.expire()
  expect(till.account(ann).tier).toBe('free')
})

test('whoever presses again and again asks the processor about a few checkouts, also where it never says', async () => {
  const till = await openTill()
  const ann = await till.join('Ann')
  const outside = fetch
  let asked = 0
  vi.stubGlobal('fetch', (...call: Parameters<typeof fetch>) => {
    if (!String(call[0]).includes('/transactions/')) return outside(...call)
    asked += 1
    return Promise.resolve(Response.json({ error: { code: 'forbidden' } }, { status: 403 }))
  })
  for (let press = 0; press < 8; press++) {
    asked = 0
    await till.order(ann, till.plan('pro'))
  }
  expect(asked).toBe(5)
})

test('whoever goes back and forth between plans leaves one checkout of each', async () => {
  const till = await openTill()
  const ann = await till.join('Ann')
  const plans = till.shop.all().filter(({ kind }) => kind === 'tier')
  for (const plan of [...plans, ...plans]) await till.order(ann, plan)
  expect(till.shop.openOrders(ann)).toHaveLength(plans.length)
})

test('what is paid for twice is billed once, and staff hear of it', async () => {
  const till = await openTill()
  const ann = await till.join('Ann')
  const year = till.plan('pro', 'year')
  const checkouts = [await till.order(ann, till.plan('pro')), await till.order(ann, year)]
  for (const checkout of checkouts) await till.tell(await till.payAt(checkout))
  expect(till.shop.oddOrders()).toMatchObject([{ itemId: year.id, status: 'paid-again' }])
  expect(till.audit.recent(1)).toMatchObject([{ what: 'paid-again', target: 'Ann' }])
  await vi.waitFor(() => expect(till.billing()).toEqual(['pri_Pro_year']))
})
