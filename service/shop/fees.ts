// Nothing calls this yet: nobody can sell their own work here. Once somebody does, the service keeps a fee on that and
// on nothing else. A creator agrees to it for each item, and that agreement holds for as long as the item exists. So a
// published schedule is never changed; a new one is added beside it.
import { isRecord, number } from '../../ground/input/read.ts'
import type { Cents, Milliseconds } from '../../protocol/index.ts'

export interface Band {
  from: Cents
  /** Null has no upper end. */
  to: Cents | null
  percent: number
  /** The reason that a statement gives. */
  what: string
}

export interface Schedule {
  version: string
  /** The first that a price fits into counts. */
  bands: readonly Band[]
  /** Shown beside the box that a creator ticks. */
  summary: string
}

/** The newest last. */
export const SCHEDULES: readonly Schedule[] = [
  {
    version: '2026-09-23',
    bands: [
      { from: 0, to: 0, percent: 0, what: 'free' },
      { from: 1, to: 598, percent: 10, what: 'under $5.99' },
      { from: 599, to: null, percent: 5, what: '$5.99 and up' },
    ],
    summary:
      'Quorvell takes a handling fee on what you sell: 5% on items priced $5.99 and up, 10% on items priced below that, and nothing at all on free items. Nothing is taken during a free week we run.',
  },
]

/** What new agreements are made under. */
export const CURRENT = '2026-09-23'

/** Publishers have deals of their own, and the service charges itself nothing. */
export const SOURCES = ['creator', 'publisher', 'quorvell'] as const

export interface Split {
  gross: Cents
  fee: Cents
  /** What the creator gets. */
  net: Cents
  percent: number
  why: string
  version: string
}

/** One for each item and creator: a second item is a second decision. It is kept on the item, as its `terms`. */
export interface Agreement {
  accountId: string
  itemId: string
  version: string
  acceptedAt: Milliseconds
  /** A copy, so that a statement can be explained without looking anything up. */
  bands: Band[]
}

export function schedule(version: string): Schedule | null {
  return SCHEDULES.find((each) => each.version === version) ?? null
}

/** In whole cents: in dollars, 599 would become 598.9999. */
const wholeCents = (price: unknown): Cents => Math.max(0, Math.floor(number(price) ?? 0))

export function bandFor(cents: Cents, version = CURRENT): Band | null {
  const price = wholeCents(cents)
  const bands = schedule(version)?.bands ?? []
  return bands.find(({ from, to }) => price >= from && (to === null || price <= to)) ?? null
}

/** Fractions of a cent go to the creator. */
export function split(
  cents: Cents,
  { source = 'creator', freeWeek = false, version = CURRENT } = {},
): Split {
  const gross = wholeCents(cents)
  const nothing = (why: string) => ({ gross, fee: 0, net: gross, percent: 0, why, version })
  if (!SOURCES.some((each) => each === source)) {
    return nothing('an unknown source, so nothing is taken')
  }
  if (source !== 'creator') return nothing('not user content')
  if (freeWeek) return nothing('given away during a free week we ran')
  if (gross === 0) return nothing('free')
  const band = bandFor(gross, version)
  if (!band) return nothing(`no fee schedule called ${version}`)
  const { percent, what } = band
  const fee = Math.floor((gross * percent) / 100)
  return { gross, fee, net: gross - fee, percent, why: what, version }
}

export function agreement({
  accountId,
  itemId,
  version = CURRENT,
  at = Date.now(),
}: {
  accountId: string
  itemId: string
  version?: string
  at?: Milliseconds
}): { agreement: Agreement } | { error: string } {
  if (!accountId || !itemId) return { error: 'An agreement needs an account and an item.' }
  const agreed = schedule(version)
  if (!agreed) return { error: 'There is no fee schedule by that name.' }
  const bands = agreed.bands.map((band) => ({ ...band }))
  return { agreement: { accountId, itemId, version, acceptedAt: at, bands } }
}

export function hasAgreed(item: { terms?: unknown }, accountId: string): boolean {
  const { terms } = item
  if (!isRecord(terms) || !terms.acceptedAt || !accountId) return false
  return terms.accountId === accountId && SCHEDULES.some(({ version }) => version === terms.version)
}

export function wordsFor(version = CURRENT): string {
  return schedule(version)?.summary ?? ''
}
