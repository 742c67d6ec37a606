// The games that lie here belong to whoever sits at this computer, also where their browser remembers nothing of them.
import type { Express } from 'express'
import { listTables } from '../../ground/files/saved-tables.ts'
import { jsonRoutes } from '../../ground/http/json-routes.ts'
import { text } from '../../ground/input/read.ts'
import { fitting, matching } from '../../ground/input/shape.ts'
import type { Core } from '../../play/core.ts'
import { giveHostSeat } from '../../play/seating/host-seat.ts'
import { gameOf } from '../../play/tables/games-list.ts'
import { TOKEN_PATTERN } from '../../protocol/index.ts'

/** The guard before every address of the editor has asked whoever comes this far, so this is mounted after it. */
const OWNER = { who: 'anyone' } as const

export function mountOwnGames(
  app: Express,
  core: Pick<Core, 'findRoom' | 'gamesList' | 'hostOf' | 'packFor' | 'rooms'>,
): void {
  const { get, post } = jsonRoutes(app, () => null)

  get('/api/editor/games', OWNER, () => {
    const listed = core.gamesList()
    const live = [...core.rooms.values()].map((room) => gameOf(core, room))
    const saved = listTables()
      .filter(({ id }) => !core.rooms.has(id))
      .map(({ id, name, locked, gm, players, savedAt, systemId }) => {
        const system = core.packFor(systemId)?.name ?? null
        return { id, name, locked, gm, players, online: 0, savedAt, system }
      })
    const others = [...live, ...saved]
      .filter(({ id }) => !listed.some((game) => game.id === id))
      .sort((a, b) => b.savedAt - a.savedAt)
    return { games: [...listed, ...others], listed: listed.length }
  })

  post('/api/editor/seat', OWNER, ({ id, name, code }) => {
    const room = core.findRoom(text(id))
    const token = fitting(code, matching(TOKEN_PATTERN))
    if (room && token) giveHostSeat(core, room, text(name), token)
    return { ok: true }
  })
}
