import { connectionsOf, type Room } from '../tables/room.ts'
import { type PartyCore, viewOf } from './store.ts'

/** Every change of the pot and the shop ends here. */
export function changed(core: PartyCore, room: Room): void {
  core.saveTable(room)
  core.party.push(room)
}

export function push(core: Pick<PartyCore, 'io' | 'packFor'>, room: Room): void {
  const pack = core.packFor(room.systemId)
  for (const isGM of [true, false]) {
    const to = connectionsOf(room, { isGM })
    if (to.length > 0) core.io.to(to).emit('party:loot', viewOf(room, pack, isGM))
  }
}
