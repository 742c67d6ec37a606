import { refuse } from '../../protocol/index.ts'
import { type Connection, SLOW_LITTLE } from '../connection/connection.ts'
import type { Core } from '../core.ts'
import { cameByCode } from './handshake.ts'

const SHEETS_AT_ONCE = 2

/** The list of games, leaving a table, and the GM's view of everybody's sheets. */
export function registerTableEvents(
  connection: Connection,
  core: Pick<Core, 'gamesList' | 'markOffline' | 'partyList' | 'restart'>,
): void {
  connection.onAnyone('games:list', (_payload, _reply, wantsAnswer) => {
    if (!wantsAnswer) return
    return connection.throttle() ? refuse(SLOW_LITTLE) : { games: core.gamesList() }
  })

  connection.on('room:heard', { who: 'seated' }, () => ({ ok: true }))

  connection.on('leave', { who: 'seated' }, (_payload, { room, seat }) => {
    connection.socket.leave(room.id)
    core.markOffline(room, seat, connection.id)
    connection.room = null
    connection.seat = null
    core.restart.maybeEarly()
  })

  connection.on(
    'gm:party',
    { who: 'gm', refusal: 'Only the GM can see the whole party.' },
    (_payload, { room }, reply) => {
      const party = core.partyList(room)
      if (!cameByCode(connection.socket)) return { party }
      // A relay carries no answer as long as six sheets. The others follow one by one.
      const early = party.slice(0, SHEETS_AT_ONCE)
      reply({ party: early, more: true })
      for (const entry of party.slice(early.length)) connection.socket.emit('party:update', entry)
    },
  )
}
