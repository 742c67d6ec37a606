import type { GameRecord } from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import type { Room } from './room.ts'

type ListCore = Pick<Core, 'rooms' | 'hostOf' | 'packFor'>

/** The server browser's list. No password, token or player's name is ever in it. */
export function gamesList(core: ListCore): GameRecord[] {
  return [...core.rooms.values()]
    .filter((room) => room.listed && (room.tutorial || onlineAt(room) > 0))
    .map((room) => gameOf(core, room))
    .sort((a, b) => b.online - a.online || b.savedAt - a.savedAt)
}

export function gameOf(core: ListCore, room: Room): GameRecord {
  return {
    id: room.id,
    name: room.name || room.id,
    locked: room.password !== null,
    gm: core.hostOf(room)?.name ?? null,
    players: room.seats.size,
    online: onlineAt(room),
    savedAt: room.savedAt || room.createdAt || 0,
    system: core.packFor(room.systemId)?.name ?? null,
  }
}

const onlineAt = ({ seats }: Room) => [...seats.values()].filter((seat) => seat.socketId).length
