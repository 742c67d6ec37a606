// The public service's record of what is for sale and of every attempt to buy. Its one file is sealed, because the
// orders say who tried to buy what.
import { own } from '../../engine/records.ts'
import { makePatientClock } from '../../ground/clock.ts'
import { text, type Untrusted } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { SealedFile } from '../../ground/secrets/sealed-file.ts'
import type { Secrets } from '../../ground/secrets/secrets.ts'
import { type Answer, type Milliseconds, refuse } from '../../protocol/index.ts'
import type { Entitlement } from '../accounts/account.ts'
import { clean, type ShopItem, SYSTEM_ID } from './items.ts'
import {
  isOdd,
  isOpen,
  type NewOrder,
  newOrder,
  type Order,
  type OrderStatus,
  settled,
  withoutOldest,
} from './orders.ts'
import { type Access, type Holder, isAccess } from './ownership.ts'
import { entitlementByPick, MONTH, type MonthlyPick, monthOf } from './picks.ts'
import { seededItems, upgradedItems } from './seed.ts'
import { readShop, type StoredShop } from './stored-shop.ts'

/** Archived ones included. */
const MAX_ITEMS = 500
/** Of the processor. */
const MAX_EVENTS = 5000

const NOT_THERE = refuse('No such item.')

/** A change is on the disk before it is answered. One that can't be saved throws, and stays in memory. */
export class Shop {
  private readonly file: SealedFile
  private readonly surelyPast = makePatientClock()
  private shop: StoredShop = { items: [], systems: {}, orders: [], events: [] }

  /** Without a folder it lives in memory. */
  constructor(dir: string | null = null, secrets: Secrets | null = null) {
    const form = { suffix: '.part', indent: 1 }
    this.file = new SealedFile({ dir, secrets }, 'shop.json', 'refuse', form)
    this.load()
    if (!this.broken) this.seed()
  }

  /**
   * True when the file is there and can't be read. It stays as it is, so nothing that is bought now would be
   * remembered: until the next start nobody may pay.
   */
  get broken(): boolean {
    return this.file.broken
  }

  get(id: string): ShopItem | null {
    return this.shop.items.find((item) => item.id === id) ?? null
  }

  /** For the operator: drafts too. */
  all(): ShopItem[] {
    return this.shop.items.filter(({ archived }) => !archived)
  }

  /** What a player may see and buy, in the order of the shelf. */
  forSale(): ShopItem[] {
    return this.all().filter(({ published, price }) => published && price !== null)
  }

  /** Adds an item as the operator's form sends it, or changes the one whose id it brings. */
  put(input: Untrusted): Answer<{ item: ShopItem }> {
    const { items } = this.shop
    const id = text(input.id)
    const existing = id ? this.get(id) : null
    if (id && !existing) return NOT_THERE
    if (!existing && items.length >= MAX_ITEMS) return refuse('The shop is full.')
    const cleaned = clean(input, existing)
    if ('error' in cleaned) return cleaned
    const item: ShopItem = { ...cleaned.item, updatedByHand: true }
    if (item.published && item.price === null) {
      return refuse('Give it a price before putting it on sale.')
    }
    this.save({ items: existing ? replaced(items, item) : [...items, item] })
    return { ok: true, item }
  }

  /** Takes it out of the shop. Old orders still name it, and whoever owns it keeps it. */
  remove(id: string): Answer {
    const item = this.get(id)
    if (!item) return NOT_THERE
    const updatedAt = new Date().toISOString()
    const removed = { ...item, archived: true, published: false, updatedAt }
    this.save({ items: replaced(this.shop.items, removed) })
    return { ok: true }
  }

  systemAccess(id: string): Access {
    return own(this.shop.systems, id)?.access ?? 'free'
  }

  setSystemAccess(id: string, access: unknown): Answer {
    if (!SYSTEM_ID.test(id)) return refuse('No such game system.')
    if (!isAccess(access)) return refuse('Free, for sale, or not published.')
    const entry = { access, updatedAt: new Date().toISOString() }
    this.save({ systems: { ...this.shop.systems, [id]: entry } })
    return { ok: true }
  }

  picks(): readonly MonthlyPick[] {
    return this.shop.picks ?? []
  }

  /** Without an item the month has no pick any more. */
  setPick(
    month: string,
    itemId: string | null,
    by: string,
  ): Answer<{ picks: readonly MonthlyPick[] }> {
    if (!MONTH.test(month)) return refuse('Pick a month.')
    const item = itemId ? this.get(itemId) : null
    if (itemId && (!item || item.archived || item.kind === 'tier')) {
      return refuse('The pick has to be a game system or content in the shop.')
    }
    const others = this.picks().filter((pick) => pick.month !== month)
    const chosen = item ? [{ month, itemId: item.id, by, at: new Date().toISOString() }] : []
    const picks = [...others, ...chosen].sort((one, other) => (one.month < other.month ? -1 : 1))
    this.save({ picks })
    return { ok: true, picks }
  }

  pickFor(when: Milliseconds = Date.now()): { month: string; item: ShopItem } | null {
    const month = monthOf(when)
    const pick = this.picks().find((each) => each.month === month)
    const item = pick && this.get(pick.itemId)
    return item && !item.archived ? { month, item } : null
  }

  /** What the month's pick gives an account just now. It is never stored. */
  pickEntitlement(
    account: Pick<Holder, 'tier'> | null,
    when: Milliseconds = Date.now(),
  ): Entitlement | null {
    const pick = this.pickFor(when)
    return account && pick && entitlementByPick(pick, account, when)
  }

  recordOrder(wanted: NewOrder): Order {
    const order = newOrder(wanted)
    this.save({ orders: [...this.shop.orders, order] })
    return order
  }

  /** The newest first. */
  recentOrders(count = 50): Order[] {
    return this.shop.orders.slice(-count).reverse()
  }

  /** Those that an account may still pay, or has paid without our having heard of it. */
  openOrders(accountId: string): Order[] {
    return this.shop.orders.filter((order) => order.accountId === accountId && isOpen(order))
  }

  /** Payments that somebody has to look into, the newest first. */
  oddOrders(): Order[] {
    return this.shop.orders.filter((order) => isOdd(order, Date.now())).reverse()
  }

  orderById(id: string): Order | null {
    return this.shop.orders.findLast((order) => order.id === id) ?? null
  }

  /** Notes how the checkout of an order stands. One that is settled meanwhile is left alone. */
  noteCheckout(id: string, changes: Partial<Pick<Order, 'status' | 'checkout'>>): void {
    const order = this.orderById(id)
    if (order?.status !== 'started') return
    this.save({ orders: replaced(this.shop.orders, { ...order, ...changes }) })
  }

  /** Settles an order. Only then is the event remembered: after a failure the processor tells it again. */
  markOrder(
    id: string,
    { status, note, eventId = '' }: { status?: OrderStatus; note?: string; eventId?: string },
  ): Order | null {
    const order = this.orderById(id)
    if (!order) return null
    const marked = settled(order, status, note)
    this.save({ orders: replaced(this.shop.orders, marked) })
    this.rememberEvent(eventId)
    return marked
  }

  /** Whether an event of the payment processor was acted on already. */
  sawEvent(eventId: string): boolean {
    return this.shop.events.includes(eventId)
  }

  rememberEvent(...eventIds: string[]): void {
    const { events } = this.shop
    const fresh = eventIds.filter((id) => id && !events.includes(id))
    if (fresh.length > 0) this.save({ events: [...events, ...fresh].slice(-MAX_EVENTS) })
  }

  private load(): void {
    try {
      const held = this.file.read()
      if (held !== undefined) this.shop = readShop(held)
    } catch (fault) {
      this.file.broken = true
      console.error(
        `  Shop: could not read ${this.file.path} — ${reasonOf(fault)}. Nothing will be saved over it.`,
      )
    }
  }

  private seed(): void {
    const { items } = this.shop
    const seeded = items.length > 0 ? upgradedItems(items) : seededItems()
    if (seeded) this.save({ items: seeded })
  }

  private save(changes: Partial<StoredShop>): void {
    const next = { ...this.shop, ...changes }
    this.shop = { ...next, orders: withoutOldest(next.orders, this.surelyPast()) }
    this.file.write(this.shop)
  }
}

function replaced<T extends { id: string }>(all: readonly T[], one: T): T[] {
  return all.map((each) => (each.id === one.id ? one : each))
}
