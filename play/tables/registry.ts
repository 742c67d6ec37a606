// The live tables of this server. A table is live from its creation or first look-up until it is stopped.
import { MAX_GAME_NAME, type TableId } from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import { emptyRoom, type Room } from './room.ts'

type Registry = Pick<Core, 'rooms' | 'packs' | 'packFor' | 'saveTable' | 'giveBack'> & {
  loadTable(id: TableId): Room | null
}

/** Makes and saves a new table. Its first seat becomes the GM. */
export function createRoom(
  core: Registry,
  id: TableId,
  wanted: Parameters<Core['createRoom']>[1],
): Room {
  const room = emptyRoom(id)
  room.name = (wanted.name ?? '').trim().slice(0, MAX_GAME_NAME) || id
  room.listed = wanted.listed !== false
  room.tutorial = wanted.tutorial === true
  room.systemId = usableSystem(core, wanted.systemId ?? null)
  room.maxPlayers = wanted.maxPlayers ?? null
  room.shareContent = wanted.shareContent === true
  room.password = wanted.password ?? null
  core.rooms.set(id, room)
  core.saveTable(room)
  return room
}

/** The live table, else the saved one, taken into memory with every seat away. */
export function findRoom(core: Registry, id: TableId): Room | null {
  const live = core.rooms.get(id)
  if (live) return live
  const saved = core.loadTable(id)
  if (!saved) return null
  // Characters made for a system that is gone stay on their seats, for the day it comes back.
  const own = saved.systemId
  saved.systemId = usableSystem(core, own)
  if (saved.systemId !== own) saved.awaitedSystem = own
  saved.liveSince = Date.now()
  core.rooms.set(id, saved)
  // Its rules may have been mended while no server ran.
  for (const seat of saved.seats.values()) core.giveBack(saved, seat)
  return saved
}

function usableSystem(core: Registry, wanted: string | null): string | null {
  return core.packFor(wanted)?.id ?? core.packs()[0]?.id ?? null
}
