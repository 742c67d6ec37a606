import { expect, test } from 'vitest'
import { openTill, type Till } from '../../tests/open-till.ts'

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
  expect(await buy(till.beasts.id)).toMatchObject({
    ok: true,
    free: true,
    message: 'Beasts is yours.',
  })
  expect(await buy(till.beasts.id)).toEqual({ error: 'You already own that.' })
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
