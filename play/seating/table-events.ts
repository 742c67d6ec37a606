import { setImmediate as nextTick } from 'node:timers/promises'
import { refuse } from '../../protocol/index.ts'
import { type Connection, SLOW_LITTLE } from '../connection/connection.ts'
import type { Core } from '../core.ts'
import { fewATick } from '../tables/once-a-tick.ts'
import { forgetPage } from '../tables/party-sheets.ts'
import type { Room } from '../tables/room.ts'
import { heldBy } from '../tables/seats.ts'
import { cameByCode } from './handshake.ts'

const GMS_ONLY = 'Only the GM can see the whole party.'

type SheetCore = Pick<Core, 'packFor' | 'partyFor' | 'resolveCharacter' | 'sendEntry'>

/** The list of games, leaving a table, and the GM's view of everybody's sheets. */
export function registerTableEvents(
  connection: Connection,
  core: SheetCore & Pick<Core, 'gamesList' | 'gathered' | 'markOffline' | 'restart'>,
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
  connection.on('gm:party', { who: 'gm', refusal: GMS_ONLY }, async (asked, { room, seat }) => {
    const asksOn = asked.asksOn === true
    const byCode = cameByCode(connection.socket)
    if (!asksOn || asked.missed === true) forgetPage(seat)
    if (!asksOn && !byCode) {
      await workOutSheets(core, room)
      if (!connection.isGM()) return refuse(GMS_ONLY)
      return { party: core.partyFor(room, seat, Number.POSITIVE_INFINITY).party }
    }
    // Several sheets are too long an answer for a relay, and a page on a narrow line would take its line for dead.
    const { party, left, isWhole } = core.partyFor(room, seat, 1)
    if (isWhole) return { party }
    if (!asksOn) for (const each of left) sendLater(room, each)
    return { party, more: true, left: left.length }
  })
}

/** That takes a while, and is done once for each. So everybody else is heard in between. */
async function workOutSheets(core: SheetCore, room: Room): Promise<void> {
  for (const seat of room.seats.values()) {
    const held = heldBy(core, room, seat)
    if (!held) continue
    core.resolveCharacter(held.pack, held.character)
    await nextTick()
  }
}
