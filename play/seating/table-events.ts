import { refuse } from '../../protocol/index.ts'
import { type Connection, SLOW_LITTLE } from '../connection/connection.ts'
import type { Core } from '../core.ts'

/** The list of games, leaving a table, and the GM's view of everybody's sheets. */
export function registerTableEvents(
  connection: Connection,
  core: Pick<Core, 'gamesList' | 'markOffline' | 'partyList' | 'restart'>,
): void {
  connection.onAnyone('games:list', (_payload, _reply, wantsAnswer) => {
    if (!wantsAnswer) return
    return connection.throttle() ? refuse(SLOW_LITTLE) : { games: core.gamesList() }
  })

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
    (_payload, { room }) => ({ party: core.partyList(room) }),
  )
}
