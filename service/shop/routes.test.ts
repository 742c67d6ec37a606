import express from 'express'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Ask, asking } from '../../ground/http/fixtures/asking.ts'
import { record } from '../../ground/input/read.ts'
import type { ShopCatalog, Subscription } from '../../protocol/index.ts'
import type { Account } from '../accounts/account.ts'
import { MemoryAccountStore } from '../accounts/account-store.ts'
import type { ShopParts } from './catalog.ts'
import { mountShop } from './routes.ts'
import { Shop } from './store.ts'

let account: Account | null
let payments: ShopParts['payments']
let parts: ShopParts
let ask: Ask

beforeEach(async () => {
  const wanted = {
    email: 'ann@example.org',
    passwordHash: '',
    termsVersion: '',
    marketingOptIn: false,
  }
  const accounts = new MemoryAccountStore()
  const { id } = await accounts.create({ ...wanted, username: 'Ann', usernameKey: 'ann' })
  account = await accounts.update(id, { emailVerified: true })
  payments = {
    provider: vi.fn(() => 'paddle' as const),
    checkout: vi.fn(async () => ({ ok: true as const, order: 'order-1', redirect: '/checkout' })),
    lookAtCheckouts: vi.fn(async () => {}),
    awaited: () => null,
    cancel: vi.fn(async () => ({ error: 'You don’t have a membership to cancel.' })),
    portal: vi.fn(async () => ({ error: 'Payments aren’t open here.' })),
    expire: vi.fn(async () => 0),
  }
  const auth = { enabled: true, accountFromRequest: () => account }
  const packs = () => [{ id: 'kessary', name: 'Kessary' }]
  parts = { auth, shop: new Shop(), payments, packs }
  ask = await asking((_, app) => mountShop(app, parts))
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const catalog = async () => record((await ask('/api/shop')).answer)

test('each visitor sees what is for sale, and what of it is theirs', async () => {
  for (const systemId of ['kessary', 'stars']) {
    const system = { kind: 'system', name: 'A game', price: 12, grants: { systemId } }
    parts.shop.put({ ...system, published: true })
  }
  account = account && { ...account, tier: 'elite', owns: [{ id: 'stars', kind: 'system' }] }
  const { items, ...about } = await catalog()
  expect(about).toMatchObject({ accountsOn: true, open: true, test: false, signedIn: true })
  expect(about).toMatchObject({ account: { tierName: 'Elite', subscription: null }, pick: null })
  const shown = (each: ShopCatalog['items'][number]) => [each.priceText, each.gives, each.owned]
  const views = Array.isArray(items) ? items.map(shown) : []
  expect(views.slice(0, 4)).toEqual([
    ['$4.99', '', false],
    ['$49.90', '', false],
    ['$7.99', '', true],
    ['$79.90', '', true],
  ])
  expect(views.slice(8)).toEqual([
    ['$12.00', 'The Kessary game system, to host with.', false],
    ['$12.00', 'The stars game system, to host with.', true],
  ])
  account = null
  const { signedIn, items: forAll } = await catalog()
  expect([signedIn, Array.isArray(forAll) && forAll.some(({ owned }) => owned)]).toEqual([
    false,
    false,
  ])
})

test('a membership that is set to end can’t be cancelled again', async () => {
  const subscription: Subscription = {
    itemId: 'tier-1',
    tier: 'pro',
    interval: 'month',
    since: '2026-03-01T12:00:00.000Z',
    renews: '2026-04-01T12:00:00.000Z',
    status: 'active',
    via: 'order-1',
  }
  account = account && { ...account, subscription }
  expect(await catalog()).toMatchObject({ account: { subscription } })
  account = account && { ...account, subscription: { ...subscription, status: 'ending' } }
  expect(await catalog()).toMatchObject({ account: { subscription: null } })
})

test('only somebody who can be written to gets as far as the payments', async () => {
  const buy = { itemId: 'tier-1' }
  const whole = account
  account = null
  expect(await ask('/api/shop/checkout', buy)).toMatchObject({
    status: 401,
    answer: { error: 'Sign in first — what you buy goes on your account.' },
  })
  expect(await ask('/api/shop/cancel', {})).toMatchObject({ status: 401 })
  account = whole && { ...whole, emailVerified: false }
  expect(await ask('/api/shop/checkout', buy)).toMatchObject({ status: 403 })
  expect(await ask('/api/shop/portal', {})).toMatchObject({ status: 400 })
  account = whole
  const large = { itemId: 'x'.repeat(5000) }
  expect(await ask('/api/shop/checkout', large)).toMatchObject({ status: 413 })
  const foreign = { headers: { Origin: 'https://elsewhere.example' } }
  expect(await ask('/api/shop/checkout', buy, foreign)).toMatchObject({ status: 403 })
  const form = { headers: { 'Content-Type': 'text/plain' } }
  expect(await ask('/api/shop/checkout', buy, form)).toMatchObject({ status: 415 })
  expect(payments.checkout).not.toHaveBeenCalled()

  expect(await ask('/api/shop/checkout', buy)).toMatchObject({
    status: 200,
    answer: { ok: true, redirect: '/checkout' },
  })
  expect(payments.checkout).toHaveBeenCalledExactlyOnceWith(account, 'tier-1', true)
  const closed = { ok: false, closed: true, message: 'Not yet.' } as const
  vi.mocked(payments.checkout).mockResolvedValueOnce(closed)
  expect(await ask('/api/shop/checkout', buy)).toMatchObject({ status: 200, answer: closed })
  vi.mocked(payments.checkout).mockResolvedValueOnce({ error: 'That isn’t for sale.' })
  expect(await ask('/api/shop/checkout', {})).toMatchObject({ status: 400 })
})

test('somebody who presses without end is told to wait, and nobody else', async () => {
  const buy = async () => (await ask('/api/shop/checkout', { itemId: 'tier-1' })).status
  for (let press = 0; press < 60; press++) expect(await buy()).toBe(200)
  expect(await buy()).toBe(429)
  account = account && { ...account, id: 'somebody else' }
  expect(await buy()).toBe(200)
})

test('what was given for a while is ended every minute, also after a sweep that failed', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { expire } = payments
  vi.mocked(expire).mockRejectedValueOnce(new Error('the disk is full'))
  mountShop(express(), parts)
  await vi.advanceTimersByTimeAsync(4_999)
  expect(expire).toHaveBeenCalledTimes(0)
  await vi.advanceTimersByTimeAsync(1)
  expect(expire).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(expire).toHaveBeenCalledTimes(2)
  expect(expire).toHaveBeenLastCalledWith()
  expect(console.error).toHaveBeenCalledExactlyOnceWith(
    "  Couldn't end expired gifts: the disk is full",
  )
})
