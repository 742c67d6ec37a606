// The party's record on a room: the pot and the shop as they are kept, and as a seat may see them.
import { own } from '../../engine/records.ts'
import type { Pack } from '../../engine/types.ts'
import { list, record, wholeNumber } from '../../ground/input/read.ts'
import {
  type Denomination,
  denominationsOf,
  type PotView,
  type Purse,
  type Shop,
} from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import type { CharacterCore } from '../sheet/change-character.ts'
import { type PartyStore, type Room, type Seat, seatById } from '../tables/room.ts'

/** Of one kind, in the pot or in one gift. */
const MAX_COINS = 9_999_999
/** More than play together. A page may name one more than once. */
const MAX_CHOSEN = 200

export type PartyCore = CharacterCore & Pick<Core, 'broadcast' | 'gathered' | 'party'>

/** The room's party record, made when there is none. */
export function partyOf(room: Room): PartyStore {
  room.party ??= { purse: {}, loot: [], shop: closedShop() }
  return room.party
}

function closedShop(): Shop {
  return { open: false, name: '', stock: [] }
}

/** A shut shop's name and shelves are the GM's notes: no player is sent them. */
export function viewOf(room: Room, pack: Pack | null, forGM: boolean): PotView {
  const { purse, loot, shop } = partyOf(room)
  const coins = denominationsOf(pack)
  return {
    purse: readCoins(purse, coins),
    coins: coins.map(({ field, name, short }) => ({ field, name, short })),
    loot: loot.map((item) => ({ ...item })),
    shop:
      forGM || shop.open
        ? { ...shop, stock: shop.stock.map((line) => ({ ...line })) }
        : closedShop(),
  }
}

/** The game's own coins in what a page sent or a table kept. */
export function readCoins(purse: unknown, coins: readonly Denomination[]): Purse {
  const counts = record(purse)
  return Object.fromEntries(
    coins.map(({ field }) => [field, wholeNumber(own(counts, field), 0, MAX_COINS, 0)]),
  )
}

/** "3 gp, 2 cp" */
export function spell(purse: Purse, coins: readonly Denomination[]): string {
  const found = coins.filter(({ field }) => (purse[field] ?? 0) > 0)
  return found.map(({ field, short }) => `${purse[field]} ${short}`).join(', ') || 'nothing'
}

let made = 0

/** For things in the pot and on the shelves; never the same twice in one server's life. */
export function newThingId(): string {
  made = (made + 1) % 4096
  return `p${Date.now().toString(36)}${made.toString(36)}`
}

/** The seats a GM chose, by their public ids. One that is named twice counts twice. */
export function chosenSeats(room: Room, ids: unknown): Seat[] {
  return list(ids)
    .slice(0, MAX_CHOSEN)
    .flatMap((id) => seatById(room, id) ?? [])
}
