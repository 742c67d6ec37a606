import type { GameRecord } from '../../protocol/index.ts'
import type { Core } from '../core.ts'

/** The server browser's list. No password, token or player's name is ever in it. */
export function gamesList(core: Pick<Core, 'rooms' | 'hostOf' | 'packFor'>): GameRecord[] {
  return [...core.rooms.values()]
    .filter((room) => room.listed)
    .map((room) => ({
      shown: room.tutorial,
      game: {
        id: room.id,
        name: room.name || room.id,
        locked: room.password !== null,
        gm: core.hostOf(room)?.name ?? null,
        players: room.seats.size,
        online: [...room.seats.values()].filter((seat) => seat.socketId).length,
        savedAt: room.savedAt || room.createdAt || 0,
        system: core.packFor(room.systemId)?.name ?? null,
      },
    }))
    .filter(({ shown, game }) => shown || game.online > 0)
    .map(({ game }) => game)
    .sort((a, b) => b.online - a.online || b.savedAt - a.savedAt)
}
