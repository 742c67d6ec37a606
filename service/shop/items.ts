// What the shop sells, and how an item becomes one from what the operator typed.
import { randomBytes } from 'node:crypto'
import { record, text, type Untrusted } from '../../ground/input/read.ts'
import { fitting, oneOf } from '../../ground/input/shape.ts'
import { TIERS, tierRank } from '../../ground/tiers.ts'
import {
  type Cents,
  type ContentKind,
  type Refusal,
  refuse,
  type ShopItem,
  type ShopKind,
  type Sold,
} from '../../protocol/index.ts'

export type { ContentKind, ShopItem }

/** With the names that people read. */
export const KINDS: Readonly<Record<ShopKind, string>> = {
  system: 'Game system',
  content: 'Content',
  tier: 'Membership',
}
export const CONTENT_KINDS = ['rules', 'bestiary', 'art', 'module'] as const satisfies ContentKind[]
export const INTERVALS = ['month', 'year'] as const
export const PAID_TIERS = TIERS.filter(({ key }) => tierRank(key) > tierRank('free'))

const MAX_NAME = 80
const MAX_DESCRIPTION = 600
const MAX_ID = 60
export const MAX_DOLLARS = 100_000

/** The shape of a game system's id. */
export const SYSTEM_ID = /^[a-z0-9][a-z0-9-]*$/

export const isKind = oneOf('system', 'content', 'tier')
export const isContentKind = oneOf(...CONTENT_KINDS)
export const isInterval = oneOf(...INTERVALS)
export const isPaidTier = oneOf(...PAID_TIERS.map(({ key }) => key))

export const newId = (kind: string) => `${kind}-${randomBytes(5).toString('hex')}`

/** Text for a page or a log: nothing in it can break a line or begin an element. */
export function cleanText(value: unknown, length: number): string {
  return text(value)
    .replace(/[\u0000-\u001F<>]/g, '')
    .trim()
    .slice(0, length)
}

/** A price as it was typed in dollars: null when there is none yet, undefined when it is no price. */
export function cents(typed: unknown): Cents | null | undefined {
  if (typed === null || typed === undefined || typed === '') return null
  const dollars = typeof typed === 'string' ? inFigures(typed) : fitting(typed, isAmount)
  if (dollars === null || !(dollars >= 0 && dollars <= MAX_DOLLARS)) return undefined
  return Math.round(dollars * 100)
}

/** A comma parts thousands. “12,50” is no price here, and must not become one of a hundred times as much. */
function inFigures(typed: string): number | null {
  const figures = typed.replace(/[$\s]/g, '')
  if (figures.includes(',') && !/^\d{1,3}(,\d{3})+(\.\d+)?$/.test(figures)) return null
  return Number(figures.replaceAll(',', ''))
}

const isAmount = (value: unknown): value is number => typeof value === 'number'

const inDollars = new Intl.NumberFormat('en-US', { style: 'currency', currency: 'USD' })

/** $1,234.50. What a page works out by itself is written by `dollars`, as $1234.50. */
export function money(price: Cents | null): string {
  return price === null ? 'Not priced yet' : inDollars.format(price / 100)
}

/** An item as the operator's form sends it. What the form leaves out stays as it was. */
export function clean(input: Untrusted, existing: ShopItem | null): { item: ShopItem } | Refusal {
  const kind = fitting(input.kind ?? existing?.kind, isKind)
  if (!kind) {
    return refuse('Pick what kind of thing it is: a game system, content, or a membership.')
  }
  const name = cleanText(input.name ?? existing?.name, MAX_NAME)
  if (!name) return refuse('Give it a name.')
  const price = input.price === undefined && existing ? existing.price : cents(input.price)
  if (price === undefined) return refuse('That price isn’t a number of dollars (like 4.99).')
  const sold = soldBy(kind, input, existing)
  if ('error' in sold) return sold
  const now = new Date().toISOString()
  const item: ShopItem = {
    ...sold,
    id: existing?.id ?? newId(kind),
    name,
    description: cleanText(input.description ?? existing?.description, MAX_DESCRIPTION),
    price,
    currency: 'USD',
    published: (input.published ?? existing?.published) === true,
    archived: false,
    createdAt: existing?.createdAt ?? now,
    updatedAt: now,
  }
  return { item }
}

function soldBy(kind: ShopKind, input: Untrusted, existing: ShopItem | null): Sold | Refusal {
  const grants = record(input.grants ?? existing?.grants)
  if (kind === 'system') {
    const systemId = cleanText(grants.systemId, MAX_ID)
    if (!SYSTEM_ID.test(systemId)) return refuse('Which game system does it give?')
    return { kind, interval: null, grants: { systemId } }
  }
  if (kind === 'tier') {
    const interval = fitting((input.interval ?? existing?.interval) || 'month', isInterval)
    if (!interval) return refuse('A membership is paid by the month or the year.')
    const tier = fitting(grants.tier, isPaidTier)
    if (!tier) return refuse(`Which membership does it give: ${paidNames()}?`)
    return { kind, interval, grants: { tier } }
  }
  const contentKind = fitting(grants.contentKind, isContentKind)
  if (!contentKind) {
    return refuse('What kind of content: a rulebook, a bestiary, art, or an adventure?')
  }
  const known = existing?.kind === 'content' ? existing.grants.contentId : newId('content')
  return {
    kind,
    interval: null,
    grants: { contentId: cleanText(grants.contentId, MAX_ID) || known, contentKind },
  }
}

const paidNames = () =>
  new Intl.ListFormat('en', { type: 'disjunction' }).format(PAID_TIERS.map(({ name }) => name))
