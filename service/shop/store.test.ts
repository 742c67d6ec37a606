import { existsSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Secrets } from '../../ground/secrets/secrets.ts'
import type { ShopItem } from './items.ts'
import { Shop } from './store.ts'

const secrets = Secrets.ephemeral()
const BEASTS = {
  kind: 'content',
  name: 'Beasts of the Salt Coast',
  price: '8.00',
  grants: { contentKind: 'bestiary' },
  published: true,
}
let dir = ''
const file = () => join(dir, 'shop.json')

beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'shop-'))
})
afterEach(() => {
  vi.restoreAllMocks()
  rmSync(dir, { recursive: true, force: true })
})

function added(shop: Shop, input: object): ShopItem {
  const answer = shop.put({ ...input })
  if ('error' in answer) throw new Error(answer.error)
  return answer.item
}

const shelf = (shop: Shop) =>
  shop.forSale().map(({ name, interval, price }) => `${name} ${interval} ${price}`)

test('a new shop sells every membership from its first start, and none twice after the next', () => {
  const plans = [
    'Pro membership month 499',
    'Pro membership year 4990',
    'Elite membership month 799',
    'Elite membership year 7990',
    'Mythic membership month 999',
    'Mythic membership year 9990',
    'Ultimate membership month 1599',
    'Ultimate membership year 15990',
  ]
  expect(shelf(new Shop(dir, secrets))).toEqual(plans)
  expect(readFileSync(file(), 'utf8')).toMatch(/^v1\./)
  expect(statSync(file()).mode & 0o777).toBe(0o600)
  expect(shelf(new Shop(dir, secrets))).toEqual(plans)
})

test('a start brings an older shop up to date, and leaves alone what somebody changed', () => {
  const shop = new Shop()
  const [pro, , elite, eliteYear, ...others] = shop.all()
  if (!pro || !elite || !eliteYear) throw new Error('there are no memberships')
  const unpriced = { price: null, published: false, interval: null }
  const items = [
    { ...added(shop, BEASTS) },
    ...others,
    // As the very first shops had them.
    { ...elite, ...unpriced, description: 'Not yet decided.' },
    { ...pro, price: 600, description: 'Ours.', updatedByHand: true },
  ]
  writeFileSync(file(), JSON.stringify({ items, systems: 7, orders: [] }))
  const next = new Shop(dir, secrets)
  expect(shelf(next).slice(0, 4)).toEqual([
    'Pro membership month 600',
    'Pro membership year 6000',
    'Elite membership month 799',
    'Elite membership year 7990',
  ])
  expect(next.all()).toHaveLength(9)
  expect(next.all().at(-1)?.name).toBe(BEASTS.name)
  const [first, second, third] = next.all().map(({ description }) => description)
  expect([first, second]).toEqual(['Ours.', 'Ours.'])
  expect(third).toMatch(/^For a bigger group/)
})

test.each([
  ['somebody’s other key', () => new Shop(dir, Secrets.ephemeral())],
  ['a cut file', () => writeFileSync(file(), '{"items": [')],
  ['an empty file', () => writeFileSync(file(), '')],
  ['an item without a price', () => writeFileSync(file(), '{"items":[{"id":"tier-1"}]}')],
])('%s costs no price: the shop goes on in memory and writes nothing', (_, damage) => {
  const said = vi.spyOn(console, 'error').mockImplementation(() => {})
  damage()
  const before = readFileSync(file(), 'utf8')
  const shop = new Shop(dir, secrets)
  expect(shop.broken).toBe(true)
  expect(said.mock.lastCall?.[0]).toMatch(/^ {2}Shop: could not read .+ Nothing will be saved/)
  expect(shop.all()).toEqual([])
  added(shop, BEASTS)
  expect(shelf(shop)).toHaveLength(1)
  expect(readFileSync(file(), 'utf8')).toBe(before)
})

test('what was removed is gone from the shop and still known, until somebody changes it again', () => {
  const shop = new Shop()
  const { id } = added(shop, BEASTS)
  expect(shop.remove(id)).toEqual({ ok: true })
  expect([shop.forSale().length, shop.all().length]).toEqual([8, 8])
  expect(shop.get(id)).toMatchObject({ archived: true, published: false })
  expect(shop.put({ id, name: 'Beasts' })).toMatchObject({ ok: true })
  expect(shop.all().at(-1)).toMatchObject({ id, name: 'Beasts', published: false })
  expect(shop.remove('nobody')).toEqual({ error: 'No such item.' })
})

test('a full shop takes no new item, and what it has can still be changed', () => {
  const shop = new Shop()
  const { id } = added(shop, BEASTS)
  while (shop.all().length < 500) added(shop, BEASTS)
  shop.remove(id)
  expect(shop.put(BEASTS)).toEqual({ error: 'The shop is full.' })
  expect(shop.put({ id, price: null })).toMatchObject({ ok: true, item: { price: null } })
  const noPrice = { error: 'Give it a price before putting it on sale.' }
  expect(shop.put({ id, published: true })).toEqual(noPrice)
  expect(shop.get(id)?.published).toBe(false)
  expect(shop.put({ id, published: true, price: 0 })).toMatchObject({ ok: true })
})

test('an order and the payment that settles it outlive a restart, the oldest giving way', () => {
  const shop = new Shop(dir, secrets)
  const [item] = shop.forSale()
  if (!item) throw new Error('nothing is for sale')
  const wanted = { accountId: 'ann', item, provider: 'paddle' } as const
  const { id } = shop.recordOrder({ ...wanted, status: 'started', priceId: 'pri_1' })
  shop.rememberEvent('evt_0')
  expect(shop.markOrder(id, { status: 'complete', note: '<evt_1>', eventId: 'evt_1' })).toBeTruthy()
  expect(shop.markOrder('order-0', { status: 'complete', eventId: 'evt_2' })).toBeNull()

  const next = new Shop(dir, secrets)
  const settled = { id, itemId: item.id, price: 499, currency: 'USD', priceId: 'pri_1' }
  expect(next.orderById(id)).toMatchObject({ ...settled, status: 'complete', note: 'evt_1' })
  expect(['evt_0', 'evt_1', 'evt_2', ''].map((each) => next.sawEvent(each))).toEqual([
    true,
    true,
    false,
    false,
  ])

  const busy = new Shop()
  const open = busy.recordOrder({ ...wanted, status: 'started' })
  busy.noteCheckout(open.id, { checkout: { id: 'txn_1', url: '/checkout' } })
  const odd = busy.recordOrder({ ...wanted, status: 'unmatched' })
  const first = busy.recordOrder({ ...wanted, status: 'started' })
  for (let press = 0; press < 4999; press++) busy.recordOrder({ ...wanted, status: 'started' })
  expect(busy.orderById(first.id)).toEqual(first)
  // The computer's clock is months ahead for a moment.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 200 * 86_400_000 })
  const last = busy.recordOrder({ ...wanted, status: 'failed', note: 'no' })
  vi.useRealTimers()
  expect(busy.orderById(first.id)).toBeNull()
  expect(busy.recentOrders(2)).toEqual([last, busy.recentOrders(5000)[1]])
  expect(busy.recentOrders(9999)).toHaveLength(5002)
  // A payment may still come for the one, and nobody has looked into the other.
  expect([busy.openOrders('ann'), busy.oddOrders()]).toMatchObject([[{ id: open.id }], [odd]])
})

test('the month has one pick, never a membership, and a refused one changes nothing', () => {
  const shop = new Shop()
  const [membership] = shop.all()
  const beasts = added(shop, { ...BEASTS, published: false })
  expect(shop.setPick('2026-03', beasts.id, 'ann')).toMatchObject({ ok: true })
  expect(shop.setPick('2026-01', beasts.id, 'ann')).toMatchObject({ ok: true })
  for (const id of [membership?.id ?? '', 'nothing']) {
    expect(shop.setPick('2026-03', id, 'ann')).toHaveProperty('error')
  }
  expect(shop.setPick('2026-13', beasts.id, 'ann')).toEqual({ error: 'Pick a month.' })
  expect(shop.picks().map(({ month }) => month)).toEqual(['2026-01', '2026-03'])
  const march = Date.UTC(2026, 2, 31, 23, 59)
  expect(shop.pickFor(march)).toEqual({ month: '2026-03', item: beasts })
  expect(shop.pickFor(march + 60_000)).toBeNull()
  expect(shop.setPick('2026-03', null, 'ann')).toMatchObject({ ok: true })
  expect(shop.pickFor(march)).toBeNull()
  expect(existsSync(file())).toBe(false)
})
