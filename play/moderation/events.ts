// With these the GM keeps order, and the host owns the table. People are named by their public seat id; only
// what is lifted again is named by token, because by then the seat is gone.
import { number, text, type Untrusted } from '../../ground/input/read.ts'
import { mayAddGM } from '../../ground/tiers.ts'
import {
  type Answer,
  MODERATION_MINUTES,
  type ModerationLists,
  refuse,
} from '../../protocol/index.ts'
import { type Connection, SLOW_LITTLE } from '../connection/connection.ts'
import type { Core } from '../core.ts'
import { mayReport } from '../seating/pace.ts'
import { listAside, setAside } from '../seating/set-aside.ts'
import type { Here, Room, Seat } from '../tables/room.ts'
import { sendAway } from '../tables/stop.ts'
import { ban, list, mute, unban, unmute, whenPhrase } from './lists.ts'

const TIMEOUT_MINUTES = 15

const NOBODY = 'Nobody here by that seat.'
const YOURSELF = 'That one is you.'

type ModerationCore = Pick<
  Core,
  | 'io'
  | 'rooms'
  | 'broadcast'
  | 'deleteTable'
  | 'presence'
  | 'packFor'
  | 'pushPlayers'
  | 'pushRoom'
  | 'removeSeat'
  | 'saveTable'
  | 'tickets'
  | 'hostTier'
  | 'encounters'
  | 'party'
>

export function registerModerationEvents(connection: Connection, core: ModerationCore): void {
  connection.on('gm:kick', { who: 'gm', limit: 'general' }, (payload, { room, seat }) => {
    const target = connection.seatById(payload.seatId)
    if (!target || target === seat || (target.isGM && !connection.isHost())) return
    ban(room, { token: target.token, name: target.name, by: seat.name })
    putOut(core, room, target, 'was removed from the table by the GM.', {
      reason: 'The GM removed you from this table.',
    })
    core.saveTable(room)
  })

  connection.on(
    'gm:moderate',
    { who: 'gm', refusal: 'Only the GM can do that.', limit: 'general', slow: SLOW_LITTLE },
    (payload, here) => {
      const action = text(payload.action)
      const done =
        action === 'unban' || action === 'unmute'
          ? lift(core, here.room, action, text(payload.token))
          : moderate(connection, core, here, action, payload)
      if (done) return done
      core.saveTable(here.room)
      return { ok: true, ...listsOf(here.room) }
    },
  )

  connection.on(
    'gm:moderation:list',
    { who: 'gm', refusal: 'Only the GM can see that.' },
    (_payload, { room }) => ({ ok: true, ...listsOf(room), durations: [...MODERATION_MINUTES] }),
  )

  connection.on(
    'report',
    { who: 'seated', refusal: 'Sit down first.', limit: 'general', slow: SLOW_LITTLE },
    async (payload, { room, seat }) => {
      const target = connection.seatById(payload.seatId)
      if (!target) return refuse(NOBODY)
      if (target === seat) return refuse(YOURSELF)
      if (!mayReport(connection.socket)) {
        return refuse('Many reports came from your network. Wait an hour, then try again.')
      }
      // A host’s seat stays with their account, whoever sits on it.
      const page = core.io.sockets.sockets.get(target.socketId ?? '')
      const { id } = await core.tickets.openReport({
        reason: payload.reason,
        detail: payload.detail,
        accountId: connection.socket.data.account?.id ?? null,
        username: seat.name,
        about: {
          name: target.name,
          seatId: target.id,
          accountId: page ? (page.data.account?.id ?? null) : target.accountId,
          isGM: target.isGM,
        },
        gameId: room.id,
        gameName: room.name,
      })
      console.log(`  Report: ${id} about ${target.name} at ${room.id}`)
      return { ok: true, id }
    },
  )

  connection.on('gm:cogm', { who: 'seated', refusal: HOST_APPOINTS }, (payload, here) => {
    if (!connection.isHost()) return refuse(HOST_APPOINTS)
    if (connection.throttle()) return refuse(SLOW_LITTLE)
    return appoint(connection, core, here, payload)
  })

  connection.on(
    'gm:table:delete',
    { who: 'seated', refusal: HOST_DELETES },
    (payload, { room }) => {
      if (!connection.isHost()) return refuse(HOST_DELETES)
      const name = (room.name || room.id).trim()
      if (text(payload.confirm).trim() !== name) {
        return refuse(`Type the game’s name, ${name}, to delete it.`)
      }
      return deleteTable(connection, core, room)
    },
  )
}

const HOST_APPOINTS = 'Only the table’s host appoints co-GMs.'
const HOST_DELETES = 'Only the table’s host can delete it.'

type Refused = Answer<ModerationLists> | null

const listsOf = (room: Room): ModerationLists => ({ ...list(room), setAside: listAside(room) })

function lift(
  core: ModerationCore,
  room: Room,
  action: 'unban' | 'unmute',
  token: string,
): Refused {
  const lifted = action === 'unban' ? unban(room, token) : unmute(room, token)
  if (!lifted) return refuse('That one has already been lifted.')
  core.broadcast(room, {
    type: 'system',
    text:
      action === 'unban'
        ? `The GM lifted the ban on ${lifted.name || 'someone'}.`
        : `${lifted.name || 'Someone'} can speak again.`,
  })
  return null
}

function moderate(
  connection: Connection,
  core: ModerationCore,
  { room, seat }: Here,
  action: string,
  payload: Untrusted,
): Refused {
  const target = connection.seatById(payload.seatId)
  if (!target) return refuse(NOBODY)
  if (target === seat) return refuse(YOURSELF)
  if (target.isGM && !connection.isHost()) {
    return refuse('Only the table’s host can do that to a GM.')
  }
  const minutes = number(payload.minutes)
  const entry = {
    token: target.token,
    name: target.name || 'Someone',
    by: seat.name,
    reason: text(payload.reason),
  }
  switch (action) {
    case 'kick':
      putOut(core, room, target, 'was asked to step away by the GM.', {
        reason: 'The GM asked you to step away. You can rejoin.',
      })
      break
    case 'timeout': {
      const length = minutes !== null && minutes > 0 ? minutes : TIMEOUT_MINUTES
      const when = whenPhrase(ban(room, { ...entry, minutes: length })?.until ?? Date.now())
      putOut(core, room, target, `was timed out by the GM (back ${when}).`, {
        reason: `The GM has timed you out. You can rejoin ${when}.`,
      })
      break
    }
    case 'ban':
      ban(room, entry)
      putOut(core, room, target, 'was banned from the table by the GM.', {
        reason: 'The GM banned you from this table.',
      })
      break
    case 'mute':
      silence(core, room, target, mute(room, { ...entry, minutes })?.until ?? null)
      break
    default:
      return refuse('No such action.')
  }
  core.pushPlayers(room)
  return null
}

function silence(core: ModerationCore, room: Room, target: Seat, until: number | null): void {
  const when = until === null ? '' : ` (${whenPhrase(until)})`
  core.broadcast(room, {
    type: 'system',
    text: `${target.name || 'Someone'} was muted by the GM${when}.`,
  })
  if (!target.socketId) return
  core.io.to(target.socketId).emit('event', {
    type: 'system',
    text: 'The GM has muted you. You can still play; your messages will not be sent.',
    at: Date.now(),
  })
}

/** Sets the seat aside and closes its connection. */
function putOut(
  core: ModerationCore,
  room: Room,
  target: Seat,
  why: string,
  kicked: { reason: string },
): void {
  core.removeSeat(room, target, why)
  setAside(core, room, target)
  sendAway(core, room.id, target, kicked)
  // Nobody sees through that token any more, and nobody's sheet stands behind that fighter.
  core.pushRoom(room)
  core.encounters.push(room)
}

function appoint(
  connection: Connection,
  core: ModerationCore,
  { room, seat }: Here,
  payload: Untrusted,
): Answer {
  const target = connection.seatById(payload.seatId)
  if (!target) return refuse(NOBODY)
  if (target === seat) return refuse(YOURSELF)
  if (payload.on === true) {
    if (target.isGM) return refuse(`${target.name} is already a GM.`)
    const gms = [...room.seats.values()].filter((other) => other.isGM).length
    const allowed = mayAddGM(core.hostTier(room), gms)
    if (!allowed.ok) return refuse(allowed.error)
    target.isGM = true
    target.coGM = true
    core.broadcast(room, { type: 'system', text: `${target.name} is now a co-GM.` })
  } else {
    if (!target.coGM) return refuse(`${target.name} isn’t a co-GM.`)
    target.isGM = false
    target.coGM = false
    target.editingSceneId = null
    core.broadcast(room, { type: 'system', text: `${target.name} is a player again.` })
  }
  core.saveTable(room)
  core.pushPlayers(room)
  core.pushRoom(room)
  core.encounters.push(room)
  core.party.push(room)
  return { ok: true }
}

/** Deletes first and answers then: "done" must be true when the host reads it. */
function deleteTable(connection: Connection, core: ModerationCore, room: Room): Answer {
  try {
    core.deleteTable(room.id)
  } catch (fault) {
    console.error(`  Could not delete table ${room.id}:`, fault)
    return refuse(
      'That game could not be deleted. Close whatever has its files open, then try again.',
    )
  }
  core.rooms.delete(room.id)
  for (const seat of room.seats.values()) {
    core.presence.forget(seat)
    if (seat.socketId === connection.id) seat.socketId = null
    else sendAway(core, room.id, seat, { reason: 'The host deleted this game.' })
  }
  connection.socket.leave(room.id)
  console.log(`  Deleted table ${room.id} at its host's request.`)
  return { ok: true }
}
