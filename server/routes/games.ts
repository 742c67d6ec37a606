import type { Express } from 'express'
import { fromThisComputer } from '../../ground/http/local-request.ts'
import type { Core } from '../../play/core.ts'
import type { GameRecord } from '../../protocol/index.ts'
import { copyright } from '../../service/site/brand.ts'
import type { ListeningInfo } from '../startup/addresses.ts'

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

export function mountGames(
  app: Express,
  core: Pick<Core, 'rooms' | 'gamesList'>,
  { version, listening }: { version: string; listening: () => ListeningInfo },
): void {
  app.get('/api/games', (_request, response) => {
    response.set('Cache-Control', 'no-store').json({ games: core.gamesList() })
  })

  app.get('/api/status', (request, response) => {
    const rooms = [...core.rooms.values()]
    const seated = rooms.flatMap((room) => [...room.seats.values()].filter((seat) => seat.socketId))
    response.json({
      ok: true,
      app: 'quorvell',
      version,
      rooms: rooms.length,
      players: seated.length,
      uptimeSeconds: Math.round(process.uptime()),
      copyright: copyright(),
      ...(fromThisComputer(request) && listening()),
    })
  })
}
