import { expect, test, vi } from 'vitest'
import type { Tier } from '../../protocol/index.ts'
import { openDesk } from '../../tests/open-desk.ts'

const DAY = 86_400_000

test('nobody is billed on while they are shut out, and whoever is let in at once goes on', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'performance'] })
  const desk = await openDesk()
  await desk.sitDown('Odile')
  const { id } = await desk.join('Ann')
  await desk.tell(await desk.pay(id, desk.plan('pro')))
  const billedAfter = async (...steps: object[]) => {
    for (const step of steps) await desk.post('account/moderate', { id, ...step })
    await desk.payments.expire()
    return desk.billing().length
  }
  const suspend = (length: string) => ({ action: 'suspend', length })
  expect(await billedAfter(suspend(''))).toBe(1)
  expect(await billedAfter({ action: 'lift' })).toBe(1)
  vi.setSystemTime(Date.parse(desk.account(id).subscription?.renews ?? '') - 1.5 * DAY)
  expect(await billedAfter(suspend('1d'))).toBe(1)
  desk.paddle.pretend('drop the next call')
  expect(await billedAfter(suspend(''))).toBe(1)
  expect(desk.account(id).suspended).toMatchObject({ until: null })
  vi.advanceTimersByTime(3_600_000)
  expect(await billedAfter()).toBe(0)
  expect(desk.account(id)).toMatchObject({ tier: 'pro', subscription: { status: 'ending' } })
})

test('a gift that is given twice ends, and what was there before comes back', async () => {
  const desk = await openDesk()
  const { id } = await desk.join('Ann')
  await desk.sitDown('Odile')
  const give = (length: string) =>
    desk.post('account/grant', { id, itemId: desk.plan('pro').id, length })
  expect(await give('soon')).toMatchObject({ status: 400 })
  await give('1m')
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 20 * DAY })
  expect((await give('1m')).answer).toMatchObject({ account: { tier: 'pro' }, until: /^20/ })
  vi.setSystemTime(Date.now() + 32 * DAY)
  await desk.payments.expire()
  expect(desk.account(id)).toMatchObject({ tier: 'free', subscription: { status: 'ended' } })
  expect(desk.shop.recentOrders().map(({ status, note }) => `${status} ${note}`)).toEqual([
    'given-by-admin Odile',
    'given-by-admin Odile',
  ])
  expect(desk.log()[0]).toMatch(/^give Ann: Pro.* for 1 month$/)
})

test('nobody goes on paying for a membership that staff take away', async () => {
  const desk = await openDesk()
  await desk.sitDown('Odile')
  const pro = desk.plan('pro')
  for (const [username, takeAway] of [
    ['Ann', (id: string) => desk.post('account/grant', { id, itemId: pro.id, take: true })],
    ['Bo', (id: string) => desk.post('account', { id, tier: 'free' })],
    ['Cy', () => desk.post('console', { line: 'tier Cy guest' })],
  ] as const) {
    const { id } = await desk.join(username)
    await desk.tell(await desk.pay(id, pro))
    expect(desk.account(id).tier).toBe('pro')
    // A better one is a present, and they go on with their own.
    await desk.post('account', { id, tier: 'elite' })
    await desk.post('account', { id, tier: 'pro' })
    expect(desk.billing()).toHaveLength(1)

    desk.paddle.pretend('drop the next call')
    const refused = await takeAway(id)
    expect(JSON.stringify(refused.answer)).toMatch(/"(error|err)"/)
    expect(desk.account(id).tier).toBe('pro')

    await takeAway(id)
    expect(desk.billing()).toEqual([])
    expect(desk.account(id).tier).not.toBe('pro')
  }
})

test('a gift that is taken back gives way to what its member pays for', async () => {
  const desk = await openDesk()
  await desk.sitDown('Odile')
  const { id } = await desk.join('Ann')
  await desk.tell(await desk.pay(id, desk.plan('pro')))
  for (const tier of ['elite', 'pro'] as const) {
    const gift = { id, itemId: desk.plan(tier).id }
    await desk.post('account/grant', gift)
    expect(desk.account(id).tier).toBe(tier)
    await desk.post('account/grant', { ...gift, take: true })
    expect(desk.account(id)).toMatchObject({ tier: 'pro', subscription: { status: 'active' } })
    expect(desk.billing()).toHaveLength(1)
  }
})

test('staff are shown the membership that counts, and no smaller gift that waits', async () => {
  const desk = await openDesk()
  await desk.sitDown('Odile')
  const { id } = await desk.join('Ann')
  await desk.tell(await desk.pay(id, desk.plan('elite')))
  const gift = { id, itemId: desk.plan('pro').id, length: '3m' }
  expect(await desk.post('account/grant', gift)).toMatchObject({
    answer: { account: { tier: 'elite', subscription: { tier: 'elite' } } },
  })
})

test('a gift that staff end by another membership stays away, also after a payment or another gift', async () => {
  const desk = await openDesk()
  await desk.sitDown('Odile')
  const give = (id: string, tier: Tier) =>
    desk.post('account/grant', { id, itemId: desk.plan(tier).id, length: '3m' })
  const ann = await desk.join('Ann')
  await desk.tell(await desk.pay(ann.id, desk.plan('pro')))
  await give(ann.id, 'elite')
  await desk.post('account', { id: ann.id, tier: 'pro' })
  await desk.paddle.pretend('next period')
  await desk.tell(desk.lastTold())
  expect(desk.account(ann.id)).toMatchObject({ tier: 'pro', subscription: { status: 'active' } })

  const bo = await desk.join('Bo')
  await give(bo.id, 'elite')
  await desk.post('console', { line: 'tier Bo free' })
  expect(desk.account(bo.id)).toMatchObject({ tier: 'free', subscription: null })
  await give(bo.id, 'pro')
  expect(desk.account(bo.id).tier).toBe('pro')
})

test('a refunded year stays away when a month under it ends, and what was paid for outlasts a present', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'performance'] })
  const desk = await openDesk()
  await desk.sitDown('Odile')
  const afterBuying = async (username: string, ...plans: [Tier, string][]) => {
    const { id } = await desk.join(username)
    for (const plan of plans) {
      vi.setSystemTime(Date.now() + 3_600_000)
      await desk.tell(await desk.pay(id, desk.plan(...plan)))
    }
    return id
  }
  const ann = await afterBuying('Ann', ['pro', 'month'], ['elite', 'year'])
  await desk.post('account', { id: ann, tier: 'pro' })
  const bo = await afterBuying('Bo', ['mythic', 'year'], ['pro', 'month'])
  await desk.post('account', { id: bo, tier: 'elite' })
  await desk.post('account/grant', { id: bo, itemId: desk.plan('pro').id, length: '1w' })
  await desk.payments.cancel(desk.account(bo))
  const cy = await afterBuying('Cy', ['elite', 'year'], ['pro', 'month'], ['mythic', 'month'])
  await desk.post('account', { id: cy, tier: 'pro' })
  vi.setSystemTime(Date.now() + 32 * DAY)
  await desk.payments.expire()
  expect([ann, bo, cy].map((id) => desk.account(id).tier)).toEqual(['free', 'mythic', 'elite'])
})
