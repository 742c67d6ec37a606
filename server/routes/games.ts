import type { Express } from 'express'
import { fromThisComputer } from '../../ground/http/local-request.ts'
import type { Core } from '../../play/core.ts'
import { copyright } from '../../service/page-frame/brand.ts'
import type { ListeningInfo } from '../startup/addresses.ts'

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
