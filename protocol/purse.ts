// The arithmetic of coins. A purse holds coins, never a sum: ten silver pieces stay ten silver pieces.
// A coin may be broken into smaller ones to pay or to share; nothing ever makes a larger one of them.
import type { Purse } from './pot.ts'

export interface Denomination {
  /** The character field that counts this coin. */
  field: string
  short: string
  name: string
  /** In the game's smallest unit; whole. */
  worth: number
  /** False for a coin that is spent like any other, but never handed out as change. */
  change: boolean
}

/** Largest first; coins of equal worth as the game lists them. */
type Coins = readonly Denomination[]

export type Payment =
  { ok: true; purse: Purse; broke: string | null } | { ok: false; reason: string; purse: Purse }

export const NOT_ENOUGH = 'not enough coin'

/** The coins of a game system; none for a game without money. */
export function denominationsOf(pack: { currency?: unknown } | null | undefined): Denomination[] {
  const listed = members(pack?.currency).denominations
  if (!Array.isArray(listed)) return []
  return listed.flatMap(readCoin).sort((a, b) => b.worth - a.worth)
}

function readCoin(entry: unknown): Denomination[] {
  const { field, short, name, worth, change } = members(entry)
  if (typeof field !== 'string' || typeof worth !== 'number') return []
  if (!Number.isFinite(worth) || worth < 1) return []
  const abbreviation = textOr(short, field)
  return [
    {
      field,
      short: abbreviation,
      name: textOr(name, abbreviation),
      worth: Math.floor(worth),
      change: change !== false,
    },
  ]
}

export function purseOf(
  character: { fields?: Record<string, unknown> } | null | undefined,
  coins: Coins,
): Purse {
  return counted(character?.fields ?? {}, coins)
}

export function total(purse: Purse, coins: Coins): number {
  return coins.reduce((sum, { field, worth }) => sum + countOf(purse, field) * worth, 0)
}

export function add(a: Purse, b: Purse, coins: Coins): Purse {
  return byCoin(coins, ({ field }) => countOf(a, field) + countOf(b, field))
}

/** A price as rulebooks write it, "1,500 gp", in the smallest unit; null when the text is no price. */
export function priceOf(price: unknown, coins: Coins): number | null {
  const read =
    typeof price === 'string' && /^\s*([\d,]+)(?:\.(\d+))?\s*([a-z]{1,3})\s*$/i.exec(price)
  if (!read) return null
  const [, grouped = '', part = '', unit = ''] = read
  const digits = grouped.replaceAll(',', '')
  const named = (name: string) => name.toLowerCase() === unit.toLowerCase()
  const coin = coins.find(({ short, field }) => named(short) || named(field))
  if (!coin || digits === '') return null
  // In whole numbers throughout: 1.1 × 100 is a little more than 110 in fractions, and would round up.
  const scale = 10n ** BigInt(part.length)
  const amount = BigInt(digits + part) * BigInt(coin.worth)
  const rounded = Number((amount + scale - 1n) / scale)
  return Number.isFinite(rounded) ? rounded : null
}

/** All or nothing: small coins first, and at most one larger coin broken for the rest. */
export function pay(purse: Purse, cost: number, coins: Coins): Payment {
  const refuse = (reason: string): Payment => ({ ok: false, reason, purse })
  if (!Number.isFinite(cost) || cost < 0) return refuse('that is not a price')
  if (cost === 0) return { ok: true, purse: { ...purse }, broke: null }
  if (coins.length === 0) return refuse('this game has no money')
  let owed = Math.ceil(cost)
  if (total(purse, coins) < owed) return refuse(NOT_ENOUGH)

  const held = counted(purse, coins)
  const smallestFirst = coins.toReversed()
  for (const { field, worth } of smallestFirst) {
    const spent = Math.min(countOf(held, field), Math.floor(owed / worth))
    held[field] = countOf(held, field) - spent
    owed -= spent * worth
  }
  if (owed === 0) return { ok: true, purse: held, broke: null }

  // Every coin still held is now worth more than what is owed, so one of them settles it.
  const broken = smallestFirst.find(({ field }) => countOf(held, field) > 0)
  if (!broken) return refuse(NOT_ENOUGH)
  held[broken.field] = countOf(held, broken.field) - 1
  let due = broken.worth - owed
  for (const { field, worth, change } of coins) {
    if (!change || worth >= broken.worth) continue
    const given = Math.floor(due / worth)
    held[field] = countOf(held, field) + given
    due -= given * worth
  }
  if (due > 0) return refuse(`${broken.name} cannot be broken into smaller coins in this game`)
  return { ok: true, purse: held, broke: broken.name }
}

/** Dealt out like cards, largest coin first. `left` is what can't be shared honestly. */
export function divide(
  purse: Purse,
  people: number,
  coins: Coins,
): { shares: Purse[]; left: Purse } {
  const count = Math.floor(people)
  const left = counted(purse, coins)
  if (!Number.isFinite(count) || count < 1) return { shares: [], left }
  const share = byCoin(coins, (coin) => {
    const each = Math.floor(countOf(left, coin.field) / count)
    const over = countOf(left, coin.field) - each * count
    const smaller = coins.find(({ worth, change }) => change && worth < coin.worth)
    if (over > 0 && smaller && coin.worth % smaller.worth === 0) {
      left[coin.field] = 0
      left[smaller.field] = countOf(left, smaller.field) + over * (coin.worth / smaller.worth)
    } else {
      left[coin.field] = over
    }
    return each
  })
  return { shares: Array.from({ length: count }, () => ({ ...share })), left }
}

/** What typing into a coin box does: "400" sets, "+50" and "-50" change, anything else is a slip. */
export function applyEntry(typed: unknown, current: unknown): number {
  const before = whole(current)
  const [, sign, digits] = /^(?:([+-])\s*)?(\d+)$/.exec(plain(typed)) ?? []
  if (digits === undefined) return before
  const amount = Number(digits)
  const after = sign ? Math.max(0, sign === '-' ? before - amount : before + amount) : amount
  return Number.isFinite(after) ? after : before
}

function plain(typed: unknown): string {
  return typeof typed === 'string' || typeof typed === 'number'
    ? String(typed).trim().replaceAll(',', '')
    : ''
}

function counted(from: Record<string, unknown>, coins: Coins): Purse {
  return byCoin(coins, ({ field }) => countOf(from, field))
}

function byCoin(coins: Coins, count: (coin: Denomination) => number): Purse {
  return Object.fromEntries(coins.map((coin) => [coin.field, count(coin)]))
}

/** Own members only: a game may call its coin's field "constructor". */
function countOf(purse: Record<string, unknown>, field: string): number {
  return Object.hasOwn(purse, field) ? whole(purse[field]) : 0
}

/** A whole count of at least 0, also when it came as text. */
function whole(value: unknown): number {
  const read = typeof value === 'number' || typeof value === 'string' ? Number(value) : 0
  return Number.isFinite(read) && read > 0 ? Math.floor(read) : 0
}

function members(value: unknown): Record<string, unknown> {
  return typeof value === 'object' && value !== null ? { ...value } : {}
}

function textOr(value: unknown, fallback: string): string {
  return typeof value === 'string' && value !== '' ? value : fallback
}
