// What happens at a table is said here once: kept in its log, saved, and sent to whoever may see it.
import { randomBytes } from 'node:crypto'
import { cutText } from '../../engine/character/text.ts'
import type { Line, LogEntry, SeenEntry } from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import type { Room, Seat } from './room.ts'

/** Lines that a table keeps. */
export const MAX_LOG = 200
/** Characters of one. Nobody reads the deeds of thousands. */
export const LONGEST_LINE = 20_000
/** Characters of what a roll is called. */
export const MAX_ROLL_LABEL = 60

/** Whose line it is. */
export const speaker = ({ name, id, color }: Seat) => ({ from: name, fromId: id, color })

export function broadcast(core: Pick<Core, 'io' | 'saveTable'>, room: Room, line: Line): LogEntry {
  const at = Date.now()
  const entry: LogEntry = { ...line, at, id: `${at}-${randomBytes(4).toString('hex')}` }
  if (entry.type === 'system') entry.text = cutText(entry.text, LONGEST_LINE)
  room.log.push(entry)
  // A log from a backup may be too long by more than this line.
  if (room.log.length > MAX_LOG) room.log.splice(0, room.log.length - MAX_LOG)
  core.saveTable(room)
  if (!isSecret(entry)) {
    core.io.to(room.id).emit('event', entry)
    return entry
  }
  for (const seat of room.seats.values()) {
    if (seat.socketId) core.io.to(seat.socketId).emit('event', viewFor(entry, seat))
  }
  return entry
}

function isSecret(entry: LogEntry): entry is Extract<LogEntry, { type: 'roll' }> {
  return entry.type === 'roll' && entry.secret
}

/** A secret roll's numbers reach nobody but its roller, live or in the history. */
export function viewFor(entry: LogEntry, seat: Seat | null): SeenEntry {
  if (!isSecret(entry) || (seat && seat.id === entry.ownerSeatId)) return entry
  const { id, at, from, color } = entry
  return { id, at, type: 'secret-roll', from, color }
}

export function pushPlayers(core: Pick<Core, 'io' | 'playerList'>, room: Room): void {
  core.io.to(room.id).emit('players', core.playerList(room))
}
