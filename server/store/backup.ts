// A whole table as one file that its GM keeps, and the way back. It holds every player's seat token, so it is
// for the GM alone. A restore is always a new table beside the one it was taken from.
import type { TableId } from '../../protocol/index.ts'
import { isRecord, list, number, record, text } from '../input/read.ts'
import type { Room, Seat } from '../tables/room.ts'
import { deserialise } from './deserialise.ts'
import { tableFrom } from './restored-table.ts'
import { SAVED_LOG } from './serialise.ts'
import { isFileName } from './shapes/map.ts'

export const FORMAT = 'quorvell.table'
export const VERSION = 1

/** With the ending of a restore it is as long as a table's id may be. */
const MAX_OLD_ID = 30
const MAX_NAME = 60

export function exportTable(
  room: Room,
  { appVersion = null }: { appVersion?: string | null } = {},
) {
  return {
    format: FORMAT,
    version: VERSION,
    exportedAt: new Date().toISOString(),
    appVersion,
    note: 'A backup of one Quorvell table. It contains every player’s character and their seat keys: treat it like the game itself.',
    table: {
      id: room.id,
      name: room.name || room.id,
      systemId: room.systemId,
      createdAt: room.createdAt,
      listed: room.listed,
      log: room.log.slice(-SAVED_LOG),
      encounter: room.encounter,
      map: room.map,
      tokens: room.tokens,
      walls: room.walls,
      lights: room.lights,
      lighting: room.lighting,
      grid: room.grid,
      maxPlayers: room.maxPlayers,
      shareContent: room.shareContent,
      shared: room.shared,
      scenes: room.scenes,
      sceneId: room.sceneId,
      labels: room.labels,
      customMonsters: room.customMonsters,
      seats: Array.from(room.seats.values(), exportSeat),
    },
  }
}

function exportSeat({ id, token, name, color, isGM, joinedAt, portrait, characters }: Seat) {
  return { id, token, name, color, isGM, joinedAt, portrait, characters }
}

type Imported = { ok: true; room: Room; images: string[] } | { ok: false; error: string }

/** Old bans, the password and the co-GMs stay behind: a backup is often old, and often moved. */
export function importTable(
  data: unknown,
  { id = null, name = null }: { id?: TableId | null; name?: string | null } = {},
): Imported {
  if (!isRecord(data)) return no('That file isn’t readable.')
  if (data.format !== FORMAT) return no('That isn’t a Quorvell table backup.')
  const version = number(data.version) ?? 0
  if (version < 1 || version > VERSION) {
    const given = text(data.version) || 'unknown'
    return no(
      `That backup was made by a newer version of Quorvell (format ${given}). Update, then try again.`,
    )
  }
  const { table } = data
  if (!isRecord(table) || !Array.isArray(table.seats)) {
    return no('That backup is missing the table itself.')
  }
  const room = deserialise({
    ...tableFrom(table),
    id: id || newId(text(table.id) || 'table'),
    name: (name || text(table.name) || 'Restored game').slice(0, MAX_NAME),
  })
  if (room.seats.size === 0) return no('That backup has no seats in it.')
  return { ok: true, room, images: imagesIn(data) }
}

function no(error: string): Imported {
  return { ok: false, error }
}

let lastRestore = 0

/** Two restores in one millisecond are still two tables. */
function newId(oldId: TableId): TableId {
  lastRestore = Math.max(Date.now(), lastRestore + 1)
  return `${oldId.slice(0, MAX_OLD_ID)}-r${lastRestore.toString(36)}`
}

/** The pictures that a backup speaks of; they are never in the file. */
export function imagesIn(data: unknown): string[] {
  const table = record(record(data).table)
  const named = [
    record(table.map).file,
    ...list(table.scenes).map((scene) => record(record(scene).map).file),
    ...list(table.seats).map((seat) => record(record(seat).portrait).file),
    ...list(table.tokens).map((token) => record(token).art),
  ]
  return [...new Set(named.filter(isFileName))]
}
