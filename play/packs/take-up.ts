// What tables make of game systems that were loaded anew.
import type { Core } from '../core.ts'
import { changeCharacters } from '../sheet/change-character.ts'
import { giveBack, tellOutdated } from '../sheet/leftovers.ts'
import type { Room } from '../tables/room.ts'
import { type Reloaded, tellGMsAboutPacks } from './registry.ts'

export function takeUpPacks(core: Core, reloaded: Reloaded): void {
  tellGMsAboutPacks(core, reloaded)
  for (const room of core.rooms.values()) {
    if (room.systemId && reloaded.changed.includes(room.systemId)) goOnWithNew(core, room)
    // Those whom nobody is shown now need no word of it.
    giveBack(core, room)
    if (room.awaitedSystem !== null) returnToOwn(core, room)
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
  // Else something other may be wrong with it by now.
  core.pushRoom(room)
}

/** What waited for these rules takes its place again, whoever is there to see it. */
function goOnWithNew(core: Core, room: Room): void {
  const pack = core.packFor(room.systemId)
  if (!pack) return
  tellOutdated(core, room, pack)
  const waiting = [...room.seats.values()].flatMap((seat) => {
    const character = seat.characters[pack.id]
    const waits = (seat.leftovers[pack.id] ?? []).length > 0
    return character && waits ? [[seat, { ...character }] as const] : []
  })
  changeCharacters(core, room, new Map(waiting))
}
