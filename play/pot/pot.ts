// What the party found: coins and things in one shared place, until somebody decides who gets what.

import type { Character } from '../../engine/types.ts'
import { text, trimmed, type Untrusted, wholeNumber } from '../../ground/input/read.ts'
import {
  type Answer,
  add,
  denominationsOf,
  divide as divideCoins,
  MAX_THING_NAME,
  type PotItem,
  type Purse,
  refuse,
  refused,
  total,
} from '../../protocol/index.ts'
import { changeCharacter, changeCharacters } from '../sheet/change-character.ts'
import type { PartyStore, Room, Seat } from '../tables/room.ts'
import { heldBy, NO_CHARACTER } from '../tables/seats.ts'
import { openList, USUAL_LIST, withCoins, withThing } from './bag.ts'
import { changed } from './changed.ts'
import { chosenSeats, newThingId, type PartyCore, partyOf, readCoins, spell } from './store.ts'

export const MAX_LOOT = 200
const MAX_NOTE = 120
const MAX_QUANTITY = 9999

export function addToPot(core: PartyCore, room: Room, seat: Seat, payload: Untrusted): Answer {
  const party = partyOf(room)
  const coins = denominationsOf(core.packFor(room.systemId))
  const found = readCoins(payload.purse, coins)
  const item = readItem(payload)
  if (item && party.loot.length >= MAX_LOOT) {
    return refuse('The party’s pot is full — hand some of it out first.')
  }
  const paid = total(found, coins) > 0
  if (!paid && !item) return refuse('Nothing to add.')

  if (paid) keep(party, add(readCoins(party.purse, coins), found, coins))
  if (item) party.loot.push({ id: newThingId(), ...item })
  const what = [paid && spell(found, coins), item && counted(item)].filter(Boolean).join(' and ')
  say(core, room, `${seat.name} put ${what} in the party’s pot.`)
  changed(core, room)
  return { ok: true }
}

export function takeFromPot(
  core: PartyCore,
  room: Room,
  seat: Seat,
  { id, listKey }: { id: string; listKey: unknown },
): Answer {
  const party = partyOf(room)
  const item = party.loot.find((one) => one.id === id)
  if (!item) return refuse('Somebody else already took that.')
  const held = heldBy(core, room, seat)
  if (!held) return NO_CHARACTER
  const { pack, character } = held
  const list = openList(pack, character, text(listKey) || USUAL_LIST)
  if (refused(list)) return list

  party.loot = party.loot.filter((one) => one !== item)
  say(core, room, `${seat.name} took ${item.name} from the party’s pot.`)
  changeCharacter(core, room, seat, withThing(pack, character, list, item))
  changed(core, room)
  return { ok: true }
}

export function dropFromPot(core: PartyCore, room: Room, id: string): Answer {
  const party = partyOf(room)
  const kept = party.loot.filter((item) => item.id !== id)
  if (kept.length === party.loot.length) return refuse('It is not there any more.')
  party.loot = kept
  changed(core, room)
  return { ok: true }
}

/** Shares out the pot's coins. Who has no character has nowhere to keep them, and is left out. */
export function divide(
  core: PartyCore,
  room: Room,
  seatIds: unknown,
): Answer<{ each: Purse; left: Purse }> {
  const pack = core.packFor(room.systemId)
  const coins = denominationsOf(pack)
  if (!pack || coins.length === 0) return refuse('This game system has no money.')
  const chosen = chosenSeats(room, seatIds)
  if (chosen.length === 0) return refuse('Choose who gets a share.')
  const party = partyOf(room)
  const pot = readCoins(party.purse, coins)
  if (total(pot, coins) === 0) return refuse('There is no coin in the pot.')
  const seats = chosen.filter((seat) => heldBy(core, room, seat))
  const { shares, left } = divideCoins(pot, seats.length, coins)
  const [each] = shares
  if (!each) return refuse('Nobody there has a character yet.')

  const richer = new Map<Seat, Character>()
  for (const seat of seats) {
    const character = richer.get(seat) ?? heldBy(core, room, seat)?.character
    if (character) richer.set(seat, withCoins(character, each))
  }
  keep(party, left)
  changeCharacters(core, room, richer)
  const over = total(left, coins) > 0 ? `, with ${spell(left, coins)} left over` : ''
  say(core, room, `The pot was split ${seats.length} ways: ${spell(each, coins)} each${over}.`)
  changed(core, room)
  return { ok: true, each, left }
}

/** Coins of another game stay where they are: the table may play that one again. */
function keep(party: PartyStore, purse: Purse): void {
  party.purse = { ...party.purse, ...purse }
}

/** From the GM's own hand, past the pot. What doesn't fit refuses the whole gift. */
export function give(core: PartyCore, room: Room, seat: Seat, payload: Untrusted): Answer {
  const coins = denominationsOf(core.packFor(room.systemId))
  const gift = readCoins(payload.purse, coins)
  const item = readItem(payload)
  const paid = total(gift, coins) > 0
  if (!paid && !item) return refuse('Nothing to give.')
  const held = heldBy(core, room, seat)
  if (!held) return NO_CHARACTER
  const { pack, character } = held
  const list = item && openList(pack, character, USUAL_LIST)
  if (list && refused(list)) return list

  const richer = withCoins(character, gift)
  changeCharacter(core, room, seat, item && list ? withThing(pack, richer, list, item) : richer)
  const what = [paid && spell(gift, coins), item?.name].filter(Boolean).join(' and ')
  say(core, room, `${seat.name} was given ${what}.`)
  changed(core, room)
  return { ok: true }
}

/** Null when neither a name nor a key came. */
function readItem(payload: Untrusted): Omit<PotItem, 'id'> | null {
  const name = trimmed(payload.name, MAX_THING_NAME)
  const ref = trimmed(payload.ref, MAX_THING_NAME)
  if (!name && !ref) return null
  return {
    ref: ref || null,
    name: name || ref,
    quantity: wholeNumber(payload.quantity, 1, MAX_QUANTITY, 1),
    note: trimmed(payload.note, MAX_NOTE),
  }
}

function counted({ name, quantity }: Omit<PotItem, 'id'>): string {
  return quantity > 1 ? `${quantity} × ${name}` : name
}

function say(core: PartyCore, room: Room, sentence: string): void {
  core.broadcast(room, { type: 'system', text: sentence })
}
