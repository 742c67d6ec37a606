// What a new shop sells from its first start, and what later starts add to an older one. Whatever somebody changed by
// hand is left alone.
import type { Untrusted } from '../../ground/input/read.ts'
import { TIERS, tierRank } from '../../ground/tiers.ts'
import type { Tier } from '../../protocol/index.ts'
import { cents, clean, MAX_DOLLARS, PAID_TIERS, type ShopItem } from './items.ts'

/** A yearly plan costs as many months. */
const YEAR_MONTHS = 10

/** By the month, in dollars. */
const SEED_PRICES: Partial<Record<Tier, { price: string; tagline: string }>> = {
  pro: { price: '4.99', tagline: 'For the GM who hosts every week.' },
  elite: {
    price: '7.99',
    tagline: 'For a bigger group, and the first taste of the community’s pick of the month.',
  },
  mythic: { price: '9.99', tagline: 'For the GM running more than one campaign.' },
  ultimate: {
    price: '15.99',
    tagline: 'The biggest tables, the most room, and the whole month of the community’s pick.',
  },
}

/** How earlier shops described their memberships. */
const OLD_SEEDED = [
  'Supports Quorvell, and puts the Pro tag beside your name at every table.',
  'For regular hosts. Supports the servers your games run through, with the Elite tag beside your name.',
  'For the GM who runs a campaign every week. The Mythic tag, and our thanks.',
  'Unlimited games, unlimited players, and every piece of content you own shared with your table. The gold tag.',
  'Not yet decided.',
  '',
]

const SEEDS = PAID_TIERS.flatMap(({ key, name }) => {
  const seed = SEED_PRICES[key]
  return seed ? [{ tier: key, name: `${name} membership`, ...seed }] : []
})

type Seed = (typeof SEEDS)[number]

export function seededItems(): ShopItem[] {
  return SEEDS.flatMap((seed) => {
    const monthly = monthlyPlan(seed)
    return [monthly, ...yearlyPlan(monthly)]
  })
}

/** The items of an older shop as they should be now; null when they are so already. */
export function upgradedItems(before: readonly ShopItem[]): ShopItem[] | null {
  const items = [...before]
  for (const seed of SEEDS) {
    const first = items.findIndex(grants(seed.tier))
    const known = items[first]
    if (!known) items.push(monthlyPlan(seed))
    else if (known.price === null && !known.published && !known.updatedByHand) {
      items[first] = { ...known, ...onSale(seed) }
    }
    const plans = items.filter(grants(seed.tier))
    const monthly = plans.find(({ interval, price }) => interval === 'month' && price !== null)
    if (monthly && !plans.some(({ interval }) => interval === 'year')) {
      items.push(...yearlyPlan(monthly))
    }
  }
  const after = items.map(withTagline)
  const isSame = after.length === before.length && after.every((item, at) => item === before[at])
  return isSame ? null : after.toSorted((one, other) => placeOf(one) - placeOf(other))
}

const grants = (tier: Tier) => (item: ShopItem) =>
  item.kind === 'tier' && item.grants.tier === tier && !item.archived

function withTagline(item: ShopItem): ShopItem {
  const tagline = item.kind === 'tier' && SEED_PRICES[item.grants.tier]?.tagline
  const isOld = !item.updatedByHand && OLD_SEEDED.includes(item.description)
  return tagline && isOld ? { ...item, description: tagline } : item
}

/** Memberships first, from the smallest to the largest. */
function placeOf(item: ShopItem): number {
  return item.kind === 'tier' ? tierRank(item.grants.tier) : TIERS.length
}

function onSale({ price, tagline }: Seed) {
  const updatedAt = new Date().toISOString()
  return { price: cents(price) ?? null, description: tagline, published: true, updatedAt }
}

function monthlyPlan({ tier, name, price, tagline }: Seed): ShopItem {
  return plan({ name, description: tagline, price, interval: 'month', grants: { tier } })
}

/** None where it would cost more than anything may. */
function yearlyPlan(monthly: ShopItem): ShopItem[] {
  const price = ((monthly.price ?? 0) / 100) * YEAR_MONTHS
  return price > MAX_DOLLARS ? [] : [plan({ ...monthly, price, interval: 'year' })]
}

function plan(wanted: Untrusted): ShopItem {
  const cleaned = clean({ published: true, ...wanted, kind: 'tier' }, null)
  if ('error' in cleaned) throw new Error(cleaned.error)
  return cleaned.item
}
