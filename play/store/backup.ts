// A whole table as one file that its GM keeps, and the way back. It holds every player's character, so it is for
// the GM alone. A restore is always a new table beside the one it was taken from.
import { faultOfTable, hasToken } from '../../ground/files/table-file.ts'
import {
  isRecord,
  list,
  nameOf,
  number,
  record,
  text,
  type Untrusted,
} from '../../ground/input/read.ts'
import { looksLikeASlur } from '../../ground/language/language.ts'
import { MAX_GAME_NAME, type SeatToken, type TableId } from '../../protocol/index.ts'
import { MAX_LOG } from '../tables/announce.ts'
import {
  type KeptRoom,
  type KeptSeat,
  MAX_OPEN_SEATS,
  ownSystemOf,
  type Room,
  type Seat,
} from '../tables/room.ts'
import { keptUnder, keyOf } from '../tables/seat-keys.ts'
import { hostOf } from '../tables/seats.ts'
import { deserialise } from './deserialise.ts'
import { cutToLimits } from './restored-limits.ts'
import { waitingOf } from './serialise.ts'
import { isFileName } from './shapes/map.ts'
import { NAMELESS } from './shapes/seat.ts'

export const FORMAT = 'quorvell.table'
export const VERSION = 1

/** With the ending of a restore it is as long as a table's id may be. */
const MAX_OLD_ID = 30

/** Whether each member goes along, in the file's order. Who it is and its seats are written apart. */
const GOES_ALONG = {
  systemId: true,
  createdAt: true,
  listed: true,
  log: true,
  encounter: true,
  map: true,
  tokens: true,
  walls: true,
  lights: true,
  lighting: true,
  grid: true,
  maxPlayers: true,
  shareContent: true,
  shared: true,
  scenes: true,
  sceneId: true,
  labels: true,
  customMonsters: true,
  party: true,
  keySalt: true,
  tutorial: false,
  savedAt: false,
  fog: false,
  music: false,
  password: false,
  banned: false,
  muted: false,
} satisfies Record<Exclude<keyof KeptRoom, 'id' | 'name' | 'seats' | 'setAside'>, boolean>

const MEMBERS = Object.entries(GOES_ALONG).flatMap(([member, goes]) => (goes ? [member] : []))

function goingAlong(table: Untrusted): Untrusted {
  return Object.fromEntries(MEMBERS.map((member) => [member, table[member]]))
}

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
      ...goingAlong({ ...room, systemId: ownSystemOf(room) }),
      log: room.log.slice(-MAX_LOG),
      seats: Array.from(room.seats.values(), (seat) => exportSeat(room, seat)),
      setAside: Array.from(room.setAside.values(), (seat) => exportSeat(room, seat)),
    },
  }
}

function exportSeat(room: Room, seat: Seat) {
  const { id, name, color, isGM, joinedAt, portrait, characters } = seat
  const token = keyOf(room, seat.token)
  return {
    id,
    token,
    name,
    color,
    isGM,
    joinedAt,
    portrait,
    characters,
    asMade: waitingOf(seat),
  } satisfies Record<Exclude<keyof KeptSeat, 'coGM' | 'accountId'>, unknown>
}

interface Wishes {
  id?: TableId | null
  name?: string | null
  /** The token of whoever brings the table back. */
  host?: SeatToken | null
}

type Imported =
  /** `cut` names what was too much for a table. */
  { ok: true; room: Room; images: string[]; cut: string[] } | { ok: false; error: string }

/** Old bans, the password and the co-GMs stay behind: a backup is often old, and often moved. */
export function importTable(
  data: unknown,
  { id = null, name = null, host = null }: Wishes = {},
): Imported {
  if (!isRecord(data)) return no('That file isn’t readable.')
  if (data.format !== FORMAT) {
    const isOwnFile = Array.isArray(data.seats) && faultOfTable(data) === null
    return no(`That isn’t a Quorvell table backup.${isOwnFile ? OWN_FILE : ''}`)
  }
  const version = number(data.version) ?? 0
  if (version < 1 || version > VERSION) {
    const given = text(data.version) || 'unknown'
    return no(
      `That backup was made by a newer version of Quorvell (format ${given}). Update, then try again.`,
    )
  }
  if (!isRecord(data.table) || !Array.isArray(data.table.seats)) {
    return no('That backup is missing the table itself.')
  }
  const { table, cut } = cutToLimits(data.table)
  const seats = list(table.seats).filter(hasToken).slice(0, MAX_OPEN_SEATS)
  const room = deserialise({
    ...goingAlong(table),
    createdAt: number(table.createdAt) ?? Date.now(),
    seats,
    setAside: list(table.setAside).slice(0, MAX_OPEN_SEATS - seats.length),
    id: id || newId(text(table.id) || 'table'),
    name: nameOf(name || table.name, MAX_GAME_NAME) || 'Restored game',
  })
  if (room.seats.size === 0) return no('That backup has no seats in it.')
  for (const seat of [...room.seats.values(), ...room.setAside.values()]) {
    Object.assign(seat, { coGM: false, accountId: null })
    if (looksLikeASlur(seat.name)) seat.name = NAMELESS
  }
  if (host) seatHost(room, host)
  return { ok: true, room, images: imagesIn({ table }), cut }
}

/** Whoever brings a table back is its host: on their own seat where they have one, else on the host's. */
function seatHost(room: Room, token: SeatToken): void {
  const own = keptUnder(room, token)
  const seat = room.seats.get(own) ?? room.setAside.get(own) ?? hostOf(room)
  if (!seat) return
  for (const gm of room.seats.values()) gm.coGM = gm.isGM
  room.seats.delete(seat.token)
  room.setAside.delete(seat.token)
  Object.assign(seat, { token: keyOf(room, token), isGM: true, coGM: false })
  room.seats.set(seat.token, seat)
}

/** As the server writes them, and the app copies them among its backups. */
const OWN_FILE =
  ' It is a game’s own file: put it into the folder “tables”, where your games are kept, while Quorvell is closed.'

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
    ...[...list(table.seats), ...list(table.setAside)].map(
      (seat) => record(record(seat).portrait).file,
    ),
    ...list(table.tokens).map((token) => record(token).art),
  ]
  return [...new Set(named.filter(isFileName))]
}
