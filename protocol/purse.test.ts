import { expect, test } from 'vitest'
import {
  add,
  applyEntry,
  type Denomination,
  denominationsOf,
  divide,
  pay,
  priceOf,
  purseOf,
  total,
} from './purse.ts'

const COINS = coins(
  { field: 'cp', worth: 1, name: 'Copper' },
  { field: 'gp', worth: 100, name: 'Gold' },
  { field: 'ep', worth: 50, name: 'Electrum', change: false },
  { field: 'pp', worth: 1000, name: 'Platinum' },
  { field: 'sp', worth: 10.9, name: 'Silver' },
)
/** No coin of these is a whole part of the other. */
const ODD_COINS = coins(
  { field: 'crowns', worth: 25, name: 'Crown' },
  { field: 'shillings', worth: 10 },
)

function coins(...denominations: unknown[]): Denomination[] {
  return denominationsOf({ currency: { denominations } })
}

test('only what has a field and a worth is a coin, and the largest comes first', () => {
  expect(COINS.map(({ field, worth }) => [field, worth])).toEqual([
    ['pp', 1000],
    ['gp', 100],
    ['ep', 50],
    ['sp', 10],
    ['cp', 1],
  ])
  expect(
    coins(
      null,
      { worth: 5 },
      { field: 'a', worth: '5' },
      { field: 'b', worth: 0.9 },
      { field: 'c', worth: 2 },
    ),
  ).toEqual([{ field: 'c', short: 'c', name: 'c', worth: 2, change: true }])
  expect(denominationsOf({ currency: { denominations: 'none' } })).toEqual([])
  expect(denominationsOf(null)).toEqual([])
})

test('a purse is read from a character, whatever stands in its fields', () => {
  const fields = { pp: '2', gp: 3.9, ep: -4, sp: { toString: 1 }, cp: Number.NaN, hp: 12 }
  expect(purseOf({ fields }, COINS)).toEqual({ pp: 2, gp: 3, ep: 0, sp: 0, cp: 0 })
  expect(purseOf(null, coins({ field: 'constructor', worth: 1 }))).toEqual({ constructor: 0 })
  expect(add({ gp: 1, old: 5 }, { gp: 2.5, cp: -1 }, COINS)).toEqual({
    pp: 0,
    gp: 3,
    ep: 0,
    sp: 0,
    cp: 0,
  })
})

test.each([
  ['5 GP', 500],
  [' 1,500gp ', 150_000],
  ['2.5 sp', 25],
  ['0.5 cp', 1],
  ['1.1 gp', 110],
  ['5 gold', null],
  ['10 xx', null],
  [', gp', null],
  ['Varies', null],
  [5, null],
])('the price %j is %j', (price, amount) => {
  expect(priceOf(price, COINS)).toBe(amount)
})

test.each([
  [{ gp: 3, ep: 1, sp: 4, cp: 7 }, 125, { gp: 2, sp: 7, cp: 2 }, 'Gold'],
  [{ gp: 1, sp: 2 }, 15, { gp: 1, cp: 5 }, 'Silver'],
  [{ pp: 1, cp: 5 }, 8, { gp: 9, sp: 9, cp: 7 }, 'Platinum'],
  [{ cp: 500 }, 50, { cp: 450 }, null],
  [{ ep: 1 }, 30, { sp: 2 }, 'Electrum'],
  [{ gp: 1, sp: 1 }, 110, {}, null],
  [{ cp: 3 }, 0.2, { cp: 2 }, null],
])('%j pays %d and keeps %j', (purse, cost, kept, broke) => {
  const before = { ...purse }
  expect(pay(purse, cost, COINS)).toEqual({
    ok: true,
    purse: { pp: 0, gp: 0, ep: 0, sp: 0, cp: 0, ...kept },
    broke,
  })
  expect(purse).toEqual(before)
})

test.each([
  [{ sp: 2 }, 25, COINS, 'not enough coin'],
  [{ sp: 2 }, -1, COINS, 'that is not a price'],
  [{ sp: 2 }, Number.NaN, COINS, 'that is not a price'],
  [{ sp: 2 }, 1, [], 'this game has no money'],
  [{ crowns: 1 }, 10, ODD_COINS, 'Crown cannot be broken into smaller coins in this game'],
])('%j can not pay %d', (purse, cost, denominations, reason) => {
  const refused = pay(purse, cost, denominations)
  expect(refused).toEqual({ ok: false, reason, purse })
  expect(refused.purse).toBe(purse)
})

test('what is free costs nothing, even in a game without money', () => {
  expect(pay({ gp: 1 }, 0, [])).toEqual({ ok: true, purse: { gp: 1 }, broke: null })
})

test.each([
  [{ gp: 7 }, 3, { gp: 2, sp: 3, cp: 3 }, { cp: 1 }],
  [{ gp: 2 }, 4, { sp: 5 }, {}],
  [{ ep: 1 }, 2, { sp: 2, cp: 5 }, {}],
  [{ cp: 2 }, 3, {}, { cp: 2 }],
  [{ pp: 1, cp: 4 }, 1, { pp: 1, cp: 4 }, {}],
])('%j shared by %d is %j each, with %j over', (purse, people, each, over) => {
  const empty = { pp: 0, gp: 0, ep: 0, sp: 0, cp: 0 }
  const { shares, left } = divide(purse, people, COINS)
  expect(shares).toEqual(Array.from({ length: people }, () => ({ ...empty, ...each })))
  expect(left).toEqual({ ...empty, ...over })
})

test('sharing and paying never make or lose money', () => {
  const any = (most: number) => Math.floor(Math.random() * most)
  for (let round = 0; round < 2000; round++) {
    for (const denominations of [COINS, ODD_COINS]) {
      const purse = Object.fromEntries(denominations.map(({ field }) => [field, any(12)]))
      const worth = total(purse, denominations)
      const { shares, left } = divide(purse, 1 + any(9), denominations)
      const shared = shares.reduce((sum, share) => sum + total(share, denominations), 0)
      expect(shared + total(left, denominations)).toBe(worth)
      const cost = any(worth + 1)
      const paid = pay(purse, cost, denominations)
      expect(total(paid.purse, denominations)).toBe(paid.ok ? worth - cost : worth)
      if (denominations === COINS) expect(paid.ok).toBe(true)
    }
  }
})

test('without anybody to share with, all of it stays', () => {
  expect(divide({ crowns: 1 }, 2, ODD_COINS).left).toEqual({ crowns: 1, shillings: 0 })
  for (const nobody of [0, Number.NaN, Number.POSITIVE_INFINITY]) {
    expect(divide({ crowns: 1 }, nobody, ODD_COINS)).toEqual({
      shares: [],
      left: { crowns: 1, shillings: 0 },
    })
  }
})

test.each([
  ['400', 250, 400],
  ['-100', 250, 150],
  ['+50', 250, 300],
  ['- 20', 250, 230],
  ['-300', 250, 0],
  ['+1,000', 250, 1250],
  ['-', 250, 250],
  ['12.5', 250, 250],
  ['', 250, 250],
  [null, 250, 250],
  ['+5', 'none', 5],
  ['9'.repeat(400), 250, 250],
])('%j typed over %j leaves %d', (typed, current, count) => {
  expect(applyEntry(typed, current)).toBe(count)
})
