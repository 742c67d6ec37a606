// The shop as it comes out of its file. An entry that can't be understood leaves the whole file closed: going on
// without it would lose a price or somebody's payment with the next save.
import { isRecord, list, record } from '../../ground/input/read.ts'
import {
  either,
  type Guard,
  isFlag,
  isNumber,
  isText,
  listOf,
  mapOf,
  oneOf,
  orNull,
  shape,
} from '../../ground/input/shape.ts'
import type { IsoTime } from '../../protocol/index.ts'
import { isContentKind, isInterval, isPaidTier, type ShopItem } from './items.ts'
import { isOrder, type Order } from './orders.ts'
import { type Access, isAccess } from './ownership.ts'
import { isPick, type MonthlyPick } from './picks.ts'

export interface StoredShop {
  /** In the order of the shelf. */
  items: readonly ShopItem[]
  /** By game system; one that isn't here is free. */
  systems: Readonly<Record<string, { access: Access; updatedAt: IsoTime }>>
  /** The oldest first, as the two below. */
  orders: readonly Order[]
  /** What the payment processor told and was acted on: told again, it is no second payment. */
  events: readonly string[]
  picks?: readonly MonthlyPick[]
}

type Sold<Kind> = Pick<ShopItem & { kind: Kind }, 'kind' | 'interval' | 'grants'>

const isSold = either(
  either(
    shape<Sold<'system'>>({
      kind: oneOf('system'),
      interval: oneOf(null),
      grants: shape({ systemId: isText }),
    }),
    shape<Sold<'content'>>({
      kind: oneOf('content'),
      interval: oneOf(null),
      grants: shape({ contentId: isText, contentKind: isContentKind }),
    }),
  ),
  shape<Sold<'tier'>>({
    kind: oneOf('tier'),
    interval: isInterval,
    grants: shape({ tier: isPaidTier }),
  }),
)

const isOffer = shape<Omit<ShopItem, 'kind' | 'interval' | 'grants'>>(
  {
    id: isText,
    name: isText,
    description: isText,
    price: orNull(isNumber),
    currency: oneOf('USD'),
    published: isFlag,
    archived: isFlag,
    createdAt: isText,
    updatedAt: isText,
  },
  { updatedByHand: oneOf(true) },
)

const isItem: Guard<ShopItem> = (value): value is ShopItem => isSold(value) && isOffer(value)

const isSystems = mapOf(
  shape<StoredShop['systems'][string]>({ access: isAccess, updatedAt: isText }),
)

const FIELDS = ['items', 'systems', 'orders', 'events', 'picks']

/** Throws a sentence that names what it can't read. A field that is no list, or missing, holds nothing. */
export function readShop(held: unknown): StoredShop {
  // Another store's file, or a damaged one, must not be written over.
  if (!isRecord(held) || !FIELDS.some((field) => field in held)) throw new Error('it holds no shop')
  const systems = record(held.systems)
  if (!isSystems(systems)) throw new Error('a game system in it can’t be understood')
  return {
    items: entries(list(held.items).map(completed), isItem, 'an item'),
    systems,
    orders: entries(held.orders, isOrder, 'an order'),
    events: entries(held.events, isText, 'an event'),
    ...(held.picks !== undefined && { picks: entries(held.picks, isPick, 'a pick') }),
  }
}

/** What early shops left out: a membership was paid by the month, and needed no description. */
function completed(entry: unknown) {
  const held = record(entry)
  const interval = held.interval ?? (held.kind === 'tier' ? 'month' : null)
  return { description: '', ...held, interval }
}

function entries<T>(field: unknown, fits: Guard<T>, what: string): T[] {
  const held = list(field)
  if (listOf(fits)(held)) return held
  throw new Error(`${what} in it can’t be understood`)
}
