import type { Core } from '../core.ts'
import type { Room } from '../tables/room.ts'

export type MapCore = Pick<Core, 'pushRoom' | 'saveTable'>

/** After a change to any map: every seat is sent its own view, then the table is saved. */
export function pushMap(core: MapCore, room: Room): void {
  core.pushRoom(room)
  core.saveTable(room)
}
