// The shop as one visitor sees it: what is for sale, what they have already, and what they may do about it.
import { TIERS, tierFor } from '../../ground/tiers.ts'
import type { ShopCatalog, ShopItemView, ShopPick } from '../../protocol/index.ts'
import type { Account, Auth } from '../accounts/account.ts'
import { cancellable, comingBack } from '../payments/layers.ts'
import type { Payments } from '../payments/payments.ts'
import { benefitsOf } from './benefits.ts'
import { KINDS, money, type ShopItem } from './items.ts'
import { hasItem } from './ownership.ts'
import type { Shop } from './store.ts'

export interface ShopParts {
  auth: Pick<Auth, 'enabled' | 'accountFromRequest'>
  shop: Shop
  payments: Pick<
    Payments,
    'provider' | 'checkout' | 'lookAtCheckouts' | 'awaited' | 'cancel' | 'portal' | 'expire'
  >
  /** The game systems that are installed here. */
  packs(): readonly { id: string; name: string }[]
}

export function catalogFor(
  account: Account | null,
  { auth, shop, payments, packs }: ShopParts,
): ShopCatalog {
  const mode = payments.provider()
  return {
    accountsOn: auth.enabled,
    open: mode !== 'none' && !shop.broken,
    test: mode === 'test',
    signedIn: account !== null,
    account: account && accountView(account, payments.awaited(account)),
    free: {
      name: tierFor('free').name,
      benefits: benefitsOf('free'),
      yours: account?.tier === 'free',
    },
    pick: pickView(shop, account),
    items: shop.forSale().map((item) => itemView(item, account, packs())),
  }
}

function accountView(account: Account, awaited: string | null) {
  const { username, tier, emailVerified } = account
  const subscription = cancellable(account)
  const next = comingBack(account, subscription)
  return {
    username,
    tier,
    tierName: tierFor(tier).name,
    emailVerified,
    // One that is set to end can't be cancelled again.
    subscription:
      subscription?.status === 'active'
        ? {
            ...subscription,
            ...(subscription.tier !== tier && { tierName: tierFor(subscription.tier).name }),
          }
        : null,
    ...(next && { next: { tierName: tierFor(next.tier).name, until: next.until ?? null } }),
    ...(awaited && { awaited }),
  }
}

function pickView(shop: Shop, account: Account | null): ShopPick | null {
  const pick = shop.pickFor()
  if (!pick) return null
  const { name, description, kind } = pick.item
  return {
    name,
    description,
    kindName: KINDS[kind],
    month: pick.month,
    yoursUntil: shop.pickEntitlement(account)?.until ?? null,
    weeks: TIERS.flatMap(({ key, name, limits: { featuredWeeks } }) =>
      featuredWeeks ? [{ tier: key, name, weeks: featuredWeeks }] : [],
    ),
  }
}

function itemView(
  item: ShopItem,
  account: Account | null,
  packs: ReturnType<ShopParts['packs']>,
): ShopItemView {
  const { id, kind, name, description, price, interval } = item
  const tier = kind === 'tier' ? item.grants.tier : null
  const systemId = kind === 'system' ? item.grants.systemId : null
  const system = packs.find((pack) => pack.id === systemId)?.name ?? systemId
  return {
    id,
    kind,
    kindName: KINDS[kind],
    name,
    description,
    price: price ?? 0,
    priceText: money(price),
    interval,
    tier,
    benefits: tier && benefitsOf(tier),
    gives: system ? `The ${system} game system, to host with.` : '',
    owned: hasItem(account, item),
  }
}
