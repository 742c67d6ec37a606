import type { Room } from '../tables/room.ts'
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
