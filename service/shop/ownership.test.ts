import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Lendable, Tier } from '../../protocol/index.ts'
import type { Entitlement } from '../accounts/account.ts'
import { makeContent, maySee } from './content.ts'
import { hasItem } from './ownership.ts'
import { Shop } from './store.ts'

const PAST = '2026-03-02T11:59:59.000Z'
const FUTURE = '2026-03-02T12:01:00.000Z'

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T12:00:00.000Z') })
})
afterEach(() => {
  vi.useRealTimers()
})

const ann = (owns: Entitlement[], tier: Tier = 'pro') => ({
  id: 'ann',
  username: 'Ann',
  admin: false,
  emailVerified: true,
  tier,
  owns,
})

const owned = (kind: string, id: string, until?: string): Entitlement => ({
  id,
  kind,
  name: `The ${id}`,
  ...(until && { until }),
})

const content = (contentId: string, contentKind: string) => ({
  kind: 'content',
  name: `The ${contentId}`,
  price: 5,
  grants: { contentId, contentKind },
})

/** A shop whose pick of this month is the first of these. */
function shopWith(...items: object[]): Shop {
  const shop = new Shop()
  const [pick] = items.map((item) => shop.put({ ...item }))
  if (pick && 'item' in pick) shop.setPick('2026-03', pick.item.id, 'ann')
  return shop
}

const lending = (shop: Shop, enabled = true) => makeContent(shop, { enabled, accounts: null })
const idsOf = (sets: readonly Pick<Lendable, 'id'>[]) => sets.map(({ id }) => id)

const kessary = { kind: 'system', name: 'Kessary', price: 12, grants: { systemId: 'kessary' } }

test.each([
  ['free', 'nobody', null, true],
  ['owned', 'nobody', null, false],
  ['owned', 'somebody who has another one', ann([owned('system', 'stars')]), false],
  ['owned', 'somebody who has a book of that name', ann([owned('rules', 'kessary')]), false],
  ['owned', 'its owner', ann([owned('system', 'kessary')]), true],
  ['owned', 'whoever had it until a second ago', ann([owned('system', 'kessary', PAST)]), false],
  ['owned', 'whoever has it for another minute', ann([owned('system', 'kessary', FUTURE)]), true],
  ['owned', 'a member whose pick of the month it is', ann([], 'elite'), true],
  ['hidden', 'its owner', ann([owned('system', 'kessary')], 'ultimate'), false],
])('a game system that is %s, asked for by %s', (access, _, account, may) => {
  const shop = shopWith(kessary)
  shop.setSystemAccess('kessary', access)
  const pack = (source: 'yours' | 'built-in') => ({ id: 'kessary', source })
  expect(maySee(shop, pack('built-in'), account, { accountsOn: true })).toBe(may)
  expect(maySee(shop, pack('yours'), account, { accountsOn: true })).toBe(true)
  expect(maySee(shop, pack('built-in'), account, { accountsOn: false })).toBe(true)
})

test('a table is lent what its GM owns and nothing else, and never an adventure', () => {
  const shelf = [
    owned('bestiary', 'beasts'),
    owned('module', 'abbey'),
    owned('system', 'kessary'),
    owned('constructor', 'trap'),
    owned('art', 'faces', PAST),
    { id: 'tide', kind: 'rules', name: 'T'.repeat(90), until: FUTURE },
  ]
  const { lendableOwnedBy, shareable, shownToTable } = lending(new Shop())
  const account = ann(shelf)
  expect(lendableOwnedBy(account)).toEqual([
    { id: 'beasts', name: 'The beasts', kind: 'bestiary', kindName: 'Bestiary', lendable: true },
    { id: 'tide', name: 'T'.repeat(80), kind: 'rules', kindName: 'Rulebook', lendable: true },
  ])
  const asked = ['tide', 'beasts', 'abbey', 'faces', 'beasts', 'stolen', { id: 'beasts' }, null]
  const lent = shareable(account, asked)
  expect(idsOf(lent)).toEqual(['tide', 'beasts'])
  expect(shownToTable(lent)[1]).toEqual({
    id: 'beasts',
    name: 'The beasts',
    kind: 'bestiary',
    kindName: 'Bestiary',
  })
  expect(shareable(account, [...Array(200).fill('stolen'), 'beasts'])).toEqual([])
  expect(shareable(null, ['beasts'])).toEqual([])
})

test.each<[Tier, string, string | null]>([
  ['elite', '2026-03-07T23:59:59Z', '2026-03-08T00:00:00.000Z'],
  ['elite', '2026-03-08T00:00:00Z', null],
  ['mythic', '2026-03-14T23:59:59Z', '2026-03-15T00:00:00.000Z'],
  ['mythic', '2026-03-15T00:00:00Z', null],
  ['ultimate', '2026-03-31T23:59:59Z', '2026-04-01T00:00:00.000Z'],
  ['ultimate', '2026-04-01T00:00:00Z', null],
  ['ultimate', '2026-02-28T23:59:59Z', null],
  ['pro', '2026-03-01T00:00:00Z', null],
])('the pick of March on %s at %s', (tier, when, until) => {
  const shop = shopWith(content('beasts', 'bestiary'))
  const entitlement = shop.pickEntitlement({ tier }, Date.parse(when))
  expect(entitlement?.until ?? null).toBe(until)
  vi.setSystemTime(when)
  const lent = lending(shop).shareable(ann([], tier), ['beasts'])
  expect(idsOf(lent)).toEqual(until ? ['beasts'] : [])
})

test('the pick is listed once also for somebody who bought it', () => {
  const { lendableOwnedBy } = lending(shopWith(content('beasts', 'bestiary')))
  const bought = ann([owned('bestiary', 'beasts')], 'elite')
  expect(idsOf(lendableOwnedBy(bought))).toEqual(['beasts'])
})

test('there is nothing left to buy for whoever has the membership or the thing', () => {
  const shop = shopWith(kessary)
  const has = (owns: Entitlement[], tier: Tier) =>
    shop
      .all()
      .filter((item) => hasItem(ann(owns, tier), item))
      .map(({ name, interval }) => `${name} ${interval}`)
  expect(has([], 'pro')).toEqual(['Pro membership month', 'Pro membership year'])
  expect(has([owned('system', 'kessary')], 'free')).toEqual(['Kessary null'])
  expect(shop.all().some((item) => hasItem(null, item))).toBe(false)
})
