import { expect, test, vi } from 'vitest'
import { openTill, type Till } from '../../tests/open-till.ts'
import { publicAccount } from '../accounts/public-account.ts'
import { parseLength } from './length.ts'

const DAY = 86_400_000

const later = (days: number) => vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + days * DAY })

const inDays = (days: number) => new Date(Date.now() + days * DAY).toISOString()

/** Ann, who pays for a membership by the month. */
async function paying(till: Till): Promise<string> {
  const ann = await till.join('Ann')
  await till.tell(await till.pay(ann, till.plan('pro')))
  return ann
}

const give = (till: Till, id: string, tier: 'pro' | 'elite', days: number) =>
  till.payments.fulfil(till.account(id), till.plan(tier), { via: 'admin:Bea', until: inDays(days) })

test('a cancelled membership is not billed again, and stays for the time that was paid', async () => {
  const till = await openTill()
  const ann = await paying(till)
  const { renews } = till.account(ann).subscription ?? {}
  const answer = await till.payments.cancel(till.account(ann))
  expect(answer).toMatchObject({ ok: true, until: renews })
  expect(till.billing()).toEqual([])
  expect(await till.payments.cancel(till.account(ann))).toMatchObject({ ok: true, already: true })
  await till.payments.expire()
  expect(till.account(ann)).toMatchObject({ tier: 'pro', subscription: { status: 'ending' } })
  later(32)
  expect(publicAccount(till.account(ann)).subscription).toMatchObject({ status: 'ending' })
  await till.payments.expire()
  expect(till.account(ann)).toMatchObject({ tier: 'free', subscription: { status: 'ended' } })
})

test('while payments are closed, a member cancels at once, and the sweep tells the processor', async () => {
  const till = await openTill()
  const ann = await paying(till)
  vi.stubEnv('QUORVELL_PAYMENTS', 'none')
  expect(await till.payments.cancel(till.account(ann))).toMatchObject({ ok: true })
  expect(till.account(ann).subscription?.status).toBe('ending')
  expect(till.billing()).toHaveLength(1)
  await till.payments.expire()
  expect(till.billing()).toEqual([])
})

test('a gift is known as one, and under it people still look after what they pay for', async () => {
  const till = await openTill()
  const seen = (id: string) => publicAccount(till.account(id)).subscription
  const ann = await paying(till)
  const bo = await till.join('Bo')
  for (const id of [ann, bo]) await give(till, id, 'elite', 7)
  expect(seen(ann)).toMatchObject({ tier: 'pro' })
  expect(seen(ann)).not.toHaveProperty('given')
  expect(seen(bo)).toMatchObject({ tier: 'elite', given: true })
  await till.payments.cancel(till.account(ann))
  expect(seen(ann)).toMatchObject({ tier: 'elite', given: true, next: { tier: 'pro' } })
})

test.each<[string, (till: Till, ann: string) => Promise<unknown>]>([
  ['is paid for', async (till, ann) => till.tell(await till.pay(ann, till.plan('elite')))],
  [
    'was paid for before it, and is heard of late',
    async (till, ann) => {
      const event = await till.pay(ann, till.plan('elite'))
      later(1)
      await give(till, ann, 'pro', 90)
      await till.tell(event)
    },
  ],
])('a gift takes nothing away from somebody whose better membership %s', async (_, getBetter) => {
  const till = await openTill()
  const ann = await till.join('Ann')
  await getBetter(till, ann)
  await give(till, ann, 'pro', 90)
  expect(till.account(ann).tier).toBe('elite')
  await till.payments.cancel(till.account(ann))
  later(61)
  await till.payments.expire()
  expect(till.account(ann).tier).toBe('pro')
  later(30)
  await till.payments.expire()
  expect(till.account(ann)).toMatchObject({ tier: 'free', subscription: { status: 'ended' } })
})

test('what staff give holds at once, also over a better gift, which comes back after it', async () => {
  const till = await openTill()
  const ann = await till.join('Ann')
  await give(till, ann, 'elite', 60)
  await give(till, ann, 'pro', 7)
  expect(till.account(ann).tier).toBe('pro')
  later(8)
  await till.payments.expire()
  expect(till.account(ann).tier).toBe('elite')
})

test('staff make a gift shorter by giving it again', async () => {
  const till = await openTill()
  const ann = await till.join('Ann')
  for (const days of [365, 7]) {
    await give(till, ann, 'pro', days)
    const gift = { via: 'admin:Bea', until: inDays(days) }
    await till.payments.fulfil(till.account(ann), till.beasts, gift)
  }
  later(8)
  await till.payments.expire()
  expect(till.account(ann)).toMatchObject({ tier: 'free', owns: [] })
})

test('another card buys no time, also after a cancellation', async () => {
  const till = await openTill()
  const ann = await paying(till)
  await till.payments.cancel(till.account(ann))
  const before = till.account(ann)
  later(20)
  const [id] = till.paddle.subscriptions.keys()
  const pressed = new URLSearchParams({ pressed: 'Change card' })
  await fetch(`${till.paddle.url}/portal/${id}/card`, { method: 'POST', body: pressed })
  expect(await till.tell(till.lastTold())).toMatchObject({ answer: { ignored: true } })
  expect(till.account(ann)).toBe(before)
})

test.each(['refuse the next call', 'drop the next call'] as const)(
  'a cancellation that the processor meets with “%s” changes nothing',
  async (trouble) => {
    const till = await openTill()
    const ann = await paying(till)
    const before = till.account(ann)
    till.paddle.pretend(trouble)
    const answer = await till.payments.cancel(before)
    expect(answer).toMatchObject({ error: expect.stringContaining('Nothing has changed') })
    till.paddle.pretend(trouble)
    expect(await till.stopRenewal(ann)).toMatch(/Nothing has changed/)
    expect(till.account(ann)).toBe(before)
  },
)

test('whoever cancelled at the processor can cancel here too, and leave', async () => {
  const till = await openTill()
  const ann = await paying(till)
  for (const each of till.paddle.subscriptions.values()) each.cancels = true
  expect(await till.payments.cancel(till.account(ann))).toMatchObject({ ok: true })
  expect(await till.stopRenewal(ann)).toBeNull()
})

test('a cancellation leaves alone what was bought while the processor was asked', async () => {
  const till = await openTill()
  const ann = await paying(till)
  const elite = await till.pay(ann, till.plan('elite'))
  const outside = fetch
  let asked = false
  vi.stubGlobal('fetch', async (...call: Parameters<typeof fetch>) => {
    const isFirst = !asked && String(call[0]).endsWith('/cancel')
    asked ||= isFirst
    if (isFirst) await till.tell(elite)
    return outside(...call)
  })
  const answer = await till.payments.cancel(till.account(ann))
  expect(answer).toMatchObject({ error: expect.stringContaining('has just changed') })
  expect(till.account(ann)).toMatchObject({ tier: 'elite', subscription: { status: 'active' } })
  expect(till.billing()).toEqual(['pri_Elite_month'])
})

test('nobody who leaves goes on paying, also for what gave way or lies under a gift', async () => {
  const till = await openTill()
  const ann = await paying(till)
  await give(till, ann, 'elite', 30)
  await till.accounts.update(ann, { toStop: ['sub_unknown'] })
  expect(await till.stopRenewal(ann)).toMatch(/couldn’t stop/)
  await till.accounts.update(ann, { toStop: [] })
  expect(await till.stopRenewal(ann)).toBeNull()
  expect(till.billing()).toEqual([])
})

test.each([
  [
    'free one',
    (till: Till, ann: string) => till.payments.checkout(till.account(ann), till.plan('elite').id),
  ],
  [
    'hand of staff',
    (till: Till, ann: string) => till.payments.revoke(till.account(ann), till.plan('pro')),
  ],
])('a membership that a %s takes away is not billed again', async (_, takeAway) => {
  const till = await openTill()
  const ann = await paying(till)
  till.shop.put({ id: till.plan('elite').id, price: 0 })
  await takeAway(till, ann)
  expect(till.account(ann).tier).not.toBe('pro')
  await till.payments.expire()
  expect(till.billing()).toEqual([])
})

test('a year that was paid for comes back after a month of something else', async () => {
  const till = await openTill()
  const ann = await till.join('Ann')
  await till.tell(await till.pay(ann, till.plan('pro', 'year')))
  const year = till.account(ann).subscription?.renews
  await till.tell(await till.pay(ann, till.plan('elite')))
  await vi.waitFor(() => expect(till.billing()).toEqual(['pri_Elite_month']))
  expect(publicAccount(till.account(ann)).subscription).toMatchObject({
    tier: 'elite',
    next: { tier: 'pro', until: year },
  })
  const again = await till.payments.checkout(till.account(ann), till.plan('pro').id)
  expect(again).toMatchObject({ error: expect.stringContaining('You have Pro already') })
  expect(await till.payments.cancel(till.account(ann))).toMatchObject({
    message: expect.stringContaining('Then you have Pro again.'),
  })
  later(32)
  await till.payments.expire()
  expect(till.account(ann)).toMatchObject({ tier: 'pro', subscription: { until: year } })
  later(365)
  await till.payments.expire()
  expect([till.account(ann).tier, till.billing()]).toEqual(['free', []])
})

test('a gift covers what its member pays for, and gives way to it again', async () => {
  const till = await openTill()
  const ann = await paying(till)
  await till.payments.fulfil(till.account(ann), till.plan('elite'), { via: 'admin:Bea' })
  const again = await till.payments.checkout(till.account(ann), till.plan('pro').id)
  expect(again).toMatchObject({ error: expect.stringContaining('You have Pro already') })
  await give(till, ann, 'elite', 45)
  later(31)
  await till.paddle.pretend('next period')
  await till.tell(till.lastTold())
  await till.payments.expire()
  expect(till.account(ann).tier).toBe('elite')
  later(15)
  await till.payments.expire()
  expect(till.account(ann)).toMatchObject({ tier: 'pro', subscription: { status: 'active' } })
  expect(till.account(ann).subscription).not.toHaveProperty('covers')

  await give(till, ann, 'elite', 45)
  expect(await till.payments.cancel(till.account(ann))).toMatchObject({ ok: true })
  expect([till.account(ann).tier, till.billing()]).toEqual(['elite', []])
  later(46)
  await till.payments.expire()
  expect(till.account(ann)).toMatchObject({ tier: 'free', subscription: { status: 'ended' } })
})

test('a gift that is given again still ends, also when the first one has just run out', async () => {
  const till = await openTill('none')
  const ann = await till.join('Ann')
  for (const days of [20, 31, 0]) {
    await give(till, ann, 'pro', 30)
    later(days)
  }
  later(31)
  await till.payments.expire()
  expect(till.account(ann).tier).toBe('free')
})

test('a week of something that was bought for good takes nothing away', async () => {
  const till = await openTill('test')
  const ann = await till.join('Ann')
  await till.payments.checkout(till.account(ann), till.beasts.id)
  const week = { via: 'admin:Bea', until: inDays(7) }
  await till.payments.fulfil(till.account(ann), till.beasts, week)
  later(8)
  await till.payments.expire()
  expect(till.account(ann).owns).toMatchObject([{ id: 'beasts' }])
  await till.payments.revoke(till.account(ann), till.beasts)
  expect(till.account(ann).owns).toEqual([])
})

test('the customer portal opens for whoever has paid, at the subscription that they pay for', async () => {
  const till = await openTill()
  const bea = await till.join('Bea')
  const nothing = await till.payments.portal(till.account(bea))
  expect(nothing).toMatchObject({ error: expect.stringContaining('hasn’t bought anything') })
  const ann = await paying(till)
  await give(till, ann, 'elite', 30)
  const [id] = till.paddle.subscriptions.keys()
  expect(await till.payments.portal(till.account(ann))).toMatchObject({
    ok: true,
    overview: `${till.paddle.url}/portal`,
    cancel: `${till.paddle.url}/portal/${id}/cancel`,
  })
  till.paddle.pretend('drop the next call')
  const down = await till.payments.portal(till.account(ann))
  expect(down).toMatchObject({ error: expect.stringContaining('couldn’t reach') })
})

test('nobody opens the billing pages of somebody whose address they typed at the checkout', async () => {
  const till = await openTill()
  const ann = await paying(till)
  const bea = await till.join('bea')
  till.paddle.emails.set(till.account(ann).paddleCustomerId ?? '', 'Bea@example.org')
  expect(await till.payments.portal(till.account(ann))).toMatchObject({ ok: true })
  await till.accounts.update(bea, { emailVerified: true })
  expect(await till.payments.portal(till.account(ann))).toMatchObject({
    error: expect.stringContaining('belongs to another account'),
  })
})

test.each([
  ['', null, 'for good'],
  ['1d', '2026-02-01T09:00:00.000Z', 'for 1 day'],
  ['2 W', '2026-02-14T09:00:00.000Z', 'for 2 weeks'],
  ['1m', '2026-03-03T09:00:00.000Z', 'for 1 month'],
  ['01y', '2027-01-31T09:00:00.000Z', 'for 1 year'],
])('“%s” is a length', (typed, until, words) => {
  vi.stubEnv('TZ', 'UTC')
  expect(parseLength(typed, Date.parse('2026-01-31T09:00:00Z'))).toEqual({ until, words })
})

test.each(['0d', '12345d', '3', '1x', '-1d'])('“%s” is no length', (typed) => {
  expect(parseLength(typed)).toHaveProperty('error')
})
