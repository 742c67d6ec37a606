// The shop's and the payments' addresses.
import type { IsoTime } from './accounts.ts'
import type { Tier } from './people.ts'
import type { Nothing, Route } from './service.ts'

/** In the smallest unit of the currency. */
export type Cents = number

export type ShopKind = 'membership' | 'system' | 'content'

export interface ShopItemView {
  id: string
  kind: ShopKind
  kindName: string
  name: string
  description: string
  price: Cents
  priceText: string
  interval: string | null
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
    subscription: Record<string, unknown> | null
  } | null
  free: { name: string; benefits: string[]; yours: boolean }
  pick: ShopPick | null
  items: ShopItemView[]
}

/** How a Buy went on: granted at once, to be paid at the processor, or closed for now. */
export type CheckoutAnswer =
  | { ok: true; url?: string; message?: string; [more: string]: unknown }
  | { ok?: false; closed: true; message?: string; [more: string]: unknown }

export interface ShopPosts {
  '/api/shop/checkout': Route<{ itemId: string }, CheckoutAnswer>
  '/api/shop/portal': Route<Nothing, { ok: true; url: string }>
  '/api/shop/cancel': Route<Nothing, { ok: true; [more: string]: unknown }>
}

export interface ShopReads {
  '/api/shop': ShopCatalog
}
