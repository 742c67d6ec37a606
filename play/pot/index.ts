import type { Party } from '../core.ts'
import { push } from './changed.ts'
import { awardXp, encounterXp } from './experience.ts'
import { addToPot, divide, dropFromPot, give, takeFromPot } from './pot.ts'
import { buy, setShop } from './shop.ts'
import { type PartyCore, partyOf, viewOf } from './store.ts'

/** What a table does between its fights: the party's pot, the GM's shop, and experience. */
export function makeParty(core: PartyCore): Party {
  return {
    view: (room, forGM) => viewOf(room, core.packFor(room.systemId), forGM),
    push: core.gathered((room) => push(core, room)),
    partyOf,
    encounterXp,
    addToPot: (room, seat, payload) => addToPot(core, room, seat, payload),
    takeFromPot: (room, seat, which) => takeFromPot(core, room, seat, which),
    dropFromPot: (room, id) => dropFromPot(core, room, id),
    divide: (room, seatIds) => divide(core, room, seatIds),
    give: (room, seat, payload) => give(core, room, seat, payload),
    setShop: (room, payload) => setShop(core, room, payload),
    buy: (room, seat, which) => buy(core, room, seat, which),
    awardXp: (room, seatIds, each, why) => awardXp(core, room, seatIds, each, why),
  }
}
