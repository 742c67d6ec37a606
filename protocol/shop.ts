// What the shop sells, and the addresses of the shop and the payments.
import type { IsoTime } from './accounts.ts'
import type { Nothing, Route } from './basics.ts'
import type { Tier } from './people.ts'

/** In the smallest unit of the currency. */
export type Cents = number

/** A game system, a set of content, or a membership. */
export type ShopKind = 'system' | 'content' | 'tier'

/** How often a membership is paid. */
export type Interval = 'month' | 'year'

export type ContentKind = 'rules' | 'bestiary' | 'art' | 'module'

/** What buying it gives. */
export type Sold =
  | { kind: 'system'; interval: null; grants: { systemId: string } }
  | { kind: 'content'; interval: null; grants: { contentId: string; contentKind: ContentKind } }
  | { kind: 'tier'; interval: Interval; grants: { tier: Tier } }

export type ShopItem = Readonly<
  Sold & {
    id: string
    name: string
    description: string
    /** Null isn't priced yet, and 0 is free. */
    price: Cents | null
    currency: 'USD'
    published: boolean
    /** Out of the shop, but kept for old orders and for whoever owns it. */
    archived: boolean
    createdAt: IsoTime
    updatedAt: IsoTime
    /** Somebody changed it, so no start changes it any more. */
    updatedByHand?: true
  }
>

/** A membership as it was bought or given. Payments write it onto the account. */
export interface Subscription {
  /** The shop item that gave it. */
  itemId: string
  tier: Tier
  interval: Interval
  since: IsoTime
  /** When the next payment falls due; null once it doesn't renew. */
  renews: IsoTime | null
  /** "ending" once it doesn't renew. */
  status: 'active' | 'ending' | 'ended'
  /** An order, a payment, or "admin:" and who gave it. */
  via: string
  /** The payment processor's id of it. */
  paddleId?: string
  /** When its first payment was made, which may be long before the processor told of it. */
  paidAt?: IsoTime
  until?: IsoTime
  /** The tier to go back to when it ends. */
  before?: Tier
  cancelled?: IsoTime
  ended?: IsoTime
  /** Those that lie under it and come back after it. The newest first; none of them covers others. */
  covers?: readonly Subscription[]
}

/** Staff gave it. Everything else was bought, if for nothing. Records that were written by hand may not say. */
export const isGift = ({ via = '' }: { via?: string }) => via.startsWith('admin:')

export interface ShopItemView {
  id: string
  kind: ShopKind
  kindName: string
  name: string
  description: string
  price: Cents
  priceText: string
  /** Null for all that is paid once. */
  interval: Interval | null
  /** The membership that it grants. */
  tier: Tier | null
  benefits: string[] | null
  /** What a game system lets its owner do; empty for everything else. */
  gives: string
  owned: boolean
}

export interface ShopPick {
  name: string
  description: string
  kindName: string
  /** "YYYY-MM" */
  month: string
  yoursUntil: IsoTime | null
  weeks: { tier: Tier; name: string; weeks: number }[]
}

export interface ShopCatalog {
  accountsOn: boolean
  /** Whether anything can be paid for. */
  open: boolean
  /** No money changes hands. */
  test: boolean
  signedIn: boolean
  account: {
    username: string
    tier: Tier
    tierName: string
    emailVerified: boolean
    /** What they bought last, or were given; only while it renews. Under a gift it has a name of its own. */
    subscription: (Subscription & { tierName?: string }) | null
    /** The membership that comes back when that one ends. */
    next?: { tierName: string; until: IsoTime | null }
    /** What they have paid for and still wait for, in a sentence. */
    awaited?: string
  } | null
  free: { name: string; benefits: string[]; yours: boolean }
  pick: ShopPick | null
  items: ShopItemView[]
}

/** How a Buy went on: granted at once, to be paid at the processor, closed for now, or with a question first. */
export type CheckoutAnswer =
  | { ok: true; order: string; message: string; free?: true; test?: true }
  | { ok: true; order: string; redirect: string }
  | { ok: false; closed: true; message: string }
  /** What becomes of the membership that they have, for whoever says that they aren't sure. Nothing has happened. */
  | { ok: false; asks: string }

export interface ShopPosts {
  '/api/shop/checkout': Route<{ itemId: string; sure?: boolean }, CheckoutAnswer>
  /** Addresses at the processor, good for a short while. */
  '/api/shop/portal': Route<
    Nothing,
    {
      ok: true
      overview: string | null
      updatePaymentMethod: string | null
      cancel: string | null
    }
  >
  /** The paid period stays. */
  '/api/shop/cancel': Route<
    Nothing,
    { ok: true; already?: true; until: IsoTime | null; message: string }
  >
}

export interface ShopReads {
  '/api/shop': ShopCatalog
  /** What opens the processor's checkout. The token is public, and can do nothing else. */
  '/api/paddle/client': { ready: false } | { ready: true; sandbox: boolean; token: string }
}
