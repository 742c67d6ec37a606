// A player whose page has another code than their seat, because of a new phone or because the game moved to another
// computer, sits down as somebody new. Their GM gives them the old seat then; a name alone never opens one.
import { type Answer, refuse } from '../../protocol/index.ts'
import { type Connection, SLOW_LITTLE } from '../connection/connection.ts'
import type { Core } from '../core.ts'
import { type Room, type Seat, seatById } from '../tables/room.ts'
import { nobodysKey } from '../tables/seat-keys.ts'
import { setAside } from './set-aside.ts'

type GiveCore = Pick<
  Core,
  | 'broadcast'
  | 'encounters'
  | 'giveBack'
  | 'io'
  | 'nameTaken'
  | 'packFor'
  | 'presence'
  | 'pushPlayers'
  | 'pushRoom'
  | 'saveTable'
>

export function registerGiveEvent(connection: Connection, core: GiveCore): void {
  connection.on(
    'gm:seat:give',
    { who: 'gm', refusal: 'Only the GM can do that.', limit: 'general', slow: SLOW_LITTLE },
    (payload, { room, seat: gm }): Answer => {
      const newcomer = seatById(room, payload.to)
      const given =
        seatById(room, payload.seatId) ??
        [...room.setAside.values()].find(({ id }) => id === payload.seatId)
      if (!newcomer?.socketId) return refuse('Whoever gets a seat has to be at the table.')
      if (!given) return refuse('That seat isn’t there any more.')
      if (given.socketId) return refuse(`${given.name} sits there now.`)
      if (!connection.isHost() && (given.isGM || (newcomer.isGM && newcomer !== gm))) {
        return refuse('Only the table’s host can do that to a GM.')
      }
      giveSeat(core, room, given, newcomer)
      return { ok: true }
    },
  )
}

/** With the seat goes all that was made on it. What somebody may do at the table is theirs, and stays with them. */
function giveSeat(core: GiveCore, room: Room, given: Seat, newcomer: Seat): void {
  const { token, socketId, isGM, coGM, accountId, tier } = newcomer
  for (const seat of [given, newcomer]) {
    core.presence.forget(seat)
    room.seats.delete(seat.token)
    room.setAside.delete(seat.token)
  }
  // Somebody else may go by the name of a seat that was set aside.
  const name = core.nameTaken(room, given.name, token) ? newcomer.name : given.name
  const seat = { ...given, token, name, isGM, coGM, accountId, tier }
  room.seats.set(token, seat)
  // The rules may have been mended while it was set aside.
  core.giveBack(room, seat)
  setAside(core, room, { ...newcomer, token: nobodysKey() }, seat)
  core.broadcast(room, {
    type: 'system',
    text: `The GM gave ${newcomer.name} the seat of ${given.name}.`,
  })
  // Nothing that their page still sends of the seat it had may touch this one, so it has to sit down again.
  newcomer.socketId = null
  if (socketId) core.io.to(socketId).emit('seat:given', { name: seat.name, color: seat.color })
  core.pushPlayers(room)
  core.pushRoom(room)
  core.encounters.push(room)
}
