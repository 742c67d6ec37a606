// The GM offers things, players buy them. Only the server says what something costs and who can pay it.
import { alone } from '../../engine/character/text.ts'
import type { Pack } from '../../engine/types.ts'
import { isRecord, text, trimmed, type Untrusted, wholeNumber } from '../../ground/input/read.ts'
import {
  type Answer,
  denominationsOf,
  MAX_SHOP_NAME,
  NOT_ENOUGH,
  pay,
  priceOf,
  purseOf,
  refuse,
  refused,
  type StockLine,
} from '../../protocol/index.ts'
import { changeCharacter, withValues } from '../sheet/change-character.ts'
import type { Room, Seat } from '../tables/room.ts'
import { heldBy, NO_CHARACTER } from '../tables/seats.ts'
import { entryOf, listFor, openList, USUAL_LIST, withThing } from './bag.ts'
import { changed } from './changed.ts'
import { newThingId, type PartyCore, partyOf } from './store.ts'

export const MAX_STOCK = 200
/** Characters of a catalog key. */
const MAX_REF = 80
/** Characters of a line's id and of its list's key. */
const MAX_KEY = 40
/** In the smallest coin. */
const MAX_PRICE = 99_999_999
const MAX_LEFT = 9999

export function setShop(core: PartyCore, room: Room, payload: Untrusted): Answer {
  const { shop } = partyOf(room)
  const { open, name, stock } = payload
  if (open !== undefined) shop.open = open === true
  // Sent with every key pressed in the name's box: without the blank at its end no second word begins.
  if (name !== undefined) shop.name = alone(text(name).trimStart().slice(0, MAX_SHOP_NAME))
  if (Array.isArray(stock)) shop.stock = readStock(stock)
  if (open !== undefined) {
    const called = shop.name.trim()
    const sentence = shop.open
      ? `${called || 'A shop'} is open for business.`
      : `${called || 'The shop'} has closed.`
    core.broadcast(room, { type: 'system', text: sentence })
  }
  changed(core, room)
  return { ok: true }
}

function readStock(lines: unknown[]): StockLine[] {
  return lines
    .slice(0, MAX_STOCK)
    .filter(isRecord)
    .map((line) => ({
      id: trimmed(line.id, MAX_KEY) || newThingId(),
      ref: trimmed(line.ref, MAX_REF),
      list: trimmed(line.list, MAX_KEY) || USUAL_LIST,
      price: numberOrNull(line.price, MAX_PRICE),
      left: numberOrNull(line.left, MAX_LEFT),
    }))
    .filter((line) => line.ref !== '')
}

function numberOrNull(value: unknown, most: number): number | null {
  return value === undefined || value === null || value === ''
    ? null
    : wholeNumber(value, 0, most, 0)
}

/** The GM's own price, or what the books say today; null when neither names one. */
function priceOfStock(pack: Pack, line: StockLine): number | null {
  if (line.price !== null) return line.price
  const into = listFor(pack, line.list)
  return priceOf(into && entryOf(pack, into, line.ref)?.cost, denominationsOf(pack))
}

export function buy(
  core: PartyCore,
  room: Room,
  seat: Seat,
  { id }: { id: string },
): Answer<{ name: string; broke: string | null }> {
  const { shop } = partyOf(room)
  if (!shop.open) return refuse('The shop is closed.')
  const line = shop.stock.find((one) => one.id === id)
  if (!line) return refuse('They don’t stock that.')
  if (line.left === 0) return refuse('They have sold out of that.')
  const held = heldBy(core, room, seat)
  if (!held) return NO_CHARACTER
  const { pack, character } = held
  const price = priceOfStock(pack, line)
  if (price === null) {
    return refuse('That one has no price — ask the GM what they want for it.')
  }
  const coins = denominationsOf(pack)
  const purse = purseOf(character, coins)
  const paid = pay(purse, price, coins)
  if (!paid.ok) {
    return refuse(paid.reason === NOT_ENOUGH ? 'You can’t afford that.' : paid.reason)
  }
  const into = listFor(pack, line.list)
  const entry = into && entryOf(pack, into, line.ref)
  if (into && !entry) return refuse('That isn’t in this game’s books any more.')
  const bag = openList(pack, character, line.list)
  if (refused(bag)) return bag

  const name = text(entry?.name) || line.ref
  const poorer = { ...character, fields: withValues(character.fields, paid.purse) }
  const thing = { ref: line.ref, name, quantity: 1, note: '' }
  if (line.left !== null) line.left -= 1
  // Who has no more of any coin than before has paid with that piece, and got no change.
  const gotChange = coins.some(({ field }) => (paid.purse[field] ?? 0) > (purse[field] ?? 0))
  const broke = gotChange ? paid.broke : null
  const change = broke === null ? '' : ` (a ${broke} piece was broken for change)`
  core.broadcast(room, { type: 'system', text: `${seat.name} bought ${name}.${change}` })
  changeCharacter(core, room, seat, withThing(pack, poorer, bag, thing))
  changed(core, room)
  return { ok: true, name, broke }
}
