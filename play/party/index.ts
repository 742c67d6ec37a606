import type { Core, Party } from '../core.ts'
import { tellOwner as tellOwnerOfSheet } from '../sheet/changed.ts'
import { connectionsOf, type Room, type Seat } from '../tables/room.ts'
import { awardXp, encounterXp } from './experience.ts'
import { addToPot, divide, dropFromPot, give, takeFromPot } from './pot.ts'
import { buy, setShop } from './shop.ts'
import { characterAt, type PartyDesk, partyOf, viewOf } from './store.ts'

export type PartyCore = Pick<
  Core,
  'broadcast' | 'io' | 'notifyParty' | 'packFor' | 'publicSheet' | 'resolveCharacter' | 'saveTable'
>

/** What a table does between its fights: the party's pot, the GM's shop, and experience. */
export function makeParty(core: PartyCore): Party {
  const view = (room: Room, forGM: boolean) => viewOf(room, core.packFor(room.systemId), forGM)

  function push(room: Room): void {
    for (const isGM of [true, false]) {
      const to = connectionsOf(room, { isGM })
      if (to.length > 0) core.io.to(to).emit('party:loot', view(room, isGM))
    }
  }

  function tellOwner(room: Room, seat: Seat): void {
    core.saveTable(room)
    const pack = core.packFor(room.systemId)
    const character = characterAt(pack, seat)
    if (pack && character) tellOwnerOfSheet(core, seat, pack, character)
    core.notifyParty(room, seat, null)
  }

  const desk: PartyDesk = {
    broadcast: core.broadcast,
    packFor: core.packFor,
    tellOwner,
    changed(room) {
      core.saveTable(room)
      push(room)
    },
  }

  return {
    view,
    push,
    partyOf,
    encounterXp,
    addToPot: (room, seat, payload) => addToPot(desk, room, seat, payload),
    takeFromPot: (room, seat, which) => takeFromPot(desk, room, seat, which),
    dropFromPot: (room, id) => dropFromPot(desk, room, id),
    divide: (room, seatIds) => divide(desk, room, seatIds),
    give: (room, seat, payload) => give(desk, room, seat, payload),
    setShop: (room, payload) => setShop(desk, room, payload),
    buy: (room, seat, which) => buy(desk, room, seat, which),
    awardXp: (room, seatIds, each, why) => awardXp(desk, room, seatIds, each, why),
  }
}
