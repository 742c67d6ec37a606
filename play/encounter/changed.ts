import { combatantFinder } from '../tables/combatants.ts'
import type { Combatant, Room } from '../tables/room.ts'
import type { EncounterCore } from './tracker.ts'
import { push } from './views.ts'

/** Every change of the fight ends here. */
export function changed(core: EncounterCore, room: Room): void {
  core.saveTable(room)
  push(core, room)
}

/** Who is in the fight changed. The map says which token stands for whom, so it is sent again too. */
export function rosterChanged(core: EncounterCore, room: Room): void {
  changed(core, room)
  core.pushRoom(room)
}

/** Somebody's hit points changed. Where a token shows how hurt they are, the map is sent again too. */
export function healthChanged(core: EncounterCore, room: Room, who: Combatant): void {
  changed(core, room)
  const combatantOf = combatantFinder(room)
  const shows = room.tokens.some((token) => {
    return (token.seatId !== null || token.hp !== null) && combatantOf(token) === who
  })
  if (shows) core.pushRoom(room)
}
