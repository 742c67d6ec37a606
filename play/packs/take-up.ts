// What tables make of game systems that were loaded anew.
import type { Core } from '../core.ts'
import { tellOutdated } from '../sheet/leftovers.ts'
import type { Room } from '../tables/room.ts'
import { type Reloaded, tellGMsAboutPacks } from './registry.ts'

export function takeUpPacks(core: Core, reloaded: Reloaded): void {
  tellGMsAboutPacks(core, reloaded)
  for (const room of core.rooms.values()) {
    if (room.awaitedSystem !== null) returnToOwn(core, room)
    const pack = core.packFor(room.systemId)
    if (pack && reloaded.changed.includes(pack.id)) {
      tellOutdated(core, room, pack)
      core.encounters.push(room)
      core.party.push(room)
      core.pushRoom(room)
    }
    for (const seat of room.seats.values()) core.giveBack(room, seat)
  }
}

/** A table whose own game system loads again goes on with it, and its characters with it. */
function returnToOwn(core: Core, room: Room): void {
  const pack = core.packFor(room.awaitedSystem)
  if (pack) {
    room.systemId = pack.id
    room.awaitedSystem = null
    core.broadcast(room, {
      type: 'system',
      text: `${pack.name} works again, and this table plays by it. Everybody’s character is back.`,
    })
    core.pushPlayers(room)
    core.encounters.push(room)
    core.party.push(room)
  }
  // Also where it still doesn't load: GMs read why, and that may have changed.
  core.pushRoom(room)
}
