import { refuse } from '../../protocol/index.ts'
import { type Connection, SLOW_LITTLE } from '../connection/connection.ts'
import type { Core } from '../core.ts'
import { fewATick } from '../tables/once-a-tick.ts'
import { cameByCode } from './handshake.ts'

/** Characters that come in one answer. */
const SMALL_PARTY = 6

/** The list of games, leaving a table, and the GM's view of everybody's sheets. */
export function registerTableEvents(
  connection: Connection,
  core: Pick<Core, 'gamesList' | 'gathered' | 'markOffline' | 'partyFor' | 'restart' | 'sendEntry'>,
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

  const sendLater = fewATick(
    (room, seat) => {
      const here = connection.here()
      if (here?.room === room && here.seat.isGM) core.sendEntry(room, here.seat, seat)
    },
    core.gathered,
    1,
  )
  connection.on(
    'gm:party',
    { who: 'gm', refusal: 'Only the GM can see the whole party.' },
    ({ asksOn }, { room, seat }) => {
      // A relay carries no answer as long as six sheets.
      const small = cameByCode(connection.socket) ? 1 : SMALL_PARTY
      const { party, left, isWhole } = core.partyFor(room, seat, small)
      if (isWhole) return { party }
      if (asksOn !== true) for (const each of left) sendLater(room, each)
      return { party, more: true, left: left.length }
    },
  )
}
