// What happens at a table is said here once: kept in its log, saved, and sent to whoever may see it.
import { randomBytes } from 'node:crypto'
import type { Line, LogEntry, PartyEntry, SeenEntry } from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import { fewATick } from './once-a-tick.ts'
import { bySeniority, connectionsOf, type Room, type Seat } from './room.ts'

/** Lines that a table keeps. */
export const MAX_LOG = 200
/** Characters of what a roll is called. */
export const MAX_ROLL_LABEL = 60

/** Whose line it is. */
export const speaker = ({ name, id, color }: Seat) => ({ from: name, fromId: id, color })

export function broadcast(core: Pick<Core, 'io' | 'saveTable'>, room: Room, line: Line): LogEntry {
  const at = Date.now()
  const entry: LogEntry = { ...line, at, id: `${at}-${randomBytes(4).toString('hex')}` }
  room.log.push(entry)
  // By more than this line when it came from a backup.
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

type PartyReader = Pick<Core, 'packFor' | 'resolveCharacter' | 'publicSheet'>

export function partyEntry(core: PartyReader, room: Room, seat: Seat): PartyEntry {
  const pack = core.packFor(room.systemId)
  const character = (pack && seat.characters[pack.id]) ?? null
  return {
    seatId: seat.id,
    player: seat.name,
    color: seat.color,
    isGM: seat.isGM,
    online: seat.socketId !== null,
    character,
    sheet:
      pack && character ? core.publicSheet(core.resolveCharacter(pack, character), pack) : null,
  }
}

export function partyList(core: PartyReader, room: Room): PartyEntry[] {
  return bySeniority(room).map((seat) => partyEntry(core, room, seat))
}

/** Tells the GMs that one seat's character changed; not the GM who changed it. */
export function notifyParty(
  core: Pick<Core, 'io'> & PartyReader,
  room: Room,
  changedSeat: Seat,
  bySeat: Seat | null,
): void {
  const gms = connectionsOf(room, { isGM: true }).filter((id) => id !== bySeat?.socketId)
  if (gms.length > 0) core.io.to(gms).emit('party:update', partyEntry(core, room, changedSeat))
}

/** The same, once for all that was changed meanwhile. A GM who made only some of it is told too. */
export function partyNotifier(
  gathered: Core['gathered'],
  notify: Core['notifyParty'],
): Core['notifyParty'] {
  const changedBy = new WeakMap<Seat, Seat | null>()
  const tell = fewATick((room, changedSeat) => {
    const by = changedBy.get(changedSeat) ?? null
    changedBy.delete(changedSeat)
    notify(room, changedSeat, by)
  }, gathered)
  return (room, changedSeat, bySeat) => {
    const isOthersToo = changedBy.has(changedSeat) && changedBy.get(changedSeat) !== bySeat
    changedBy.set(changedSeat, isOthersToo ? null : bySeat)
    tell(room, changedSeat)
  }
}
