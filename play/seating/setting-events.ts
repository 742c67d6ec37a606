// The table's settings, which belong to its host alone, and the colour of one's own seat.

import { randomBytes } from 'node:crypto'
import { socketAddressKey } from '../../ground/http/addresses.ts'
import { list, nameOf, number, text, type Untrusted } from '../../ground/input/read.ts'
import { isColor } from '../../ground/input/shape.ts'
import { allowanceFor } from '../../ground/tiers.ts'
import {
  type Answer,
  MAX_GAME_NAME,
  MAX_SEATS,
  type Refusal,
  refuse,
} from '../../protocol/index.ts'
import { type Connection, SLOW_LITTLE } from '../connection/connection.ts'
import type { Core } from '../core.ts'
import { hashPassword } from '../tables/password.ts'
import { type Here, ownSystemOf, type Room } from '../tables/room.ts'
import { withinPace } from './pace.ts'

type SettingsCore = Pick<
  Core,
  | 'broadcast'
  | 'content'
  | 'encounters'
  | 'giveBack'
  | 'packFor'
  | 'party'
  | 'pushPlayers'
  | 'pushRoom'
  | 'roomInfo'
  | 'saveTable'
  | 'startablePacks'
>

/** What was done, for the table's log; a refusal; or null where there was nothing to change. */
type Change = string | Refusal | null

export function registerSettingEvents(connection: Connection, core: SettingsCore): void {
  const only = { who: 'gm', refusal: 'Only the GM can change the table.' } as const

  connection.on('room:update', only, async (payload, { room, seat }) => {
    if (!connection.isHost()) return refuse(HOST_ONLY)
    if (connection.throttle()) return refuse(SLOW_LITTLE)
    let password: Room['password'] = null
    if (payload.password && typeof payload.password === 'string') {
      if (!withinPace(connection.socket.request)) return refuse(SLOW_LITTLE)
      const from = socketAddressKey(connection.socket)
      password = await hashPassword(payload.password, randomBytes(16), from)
      if (!connection.isHost()) return refuse(HOST_ONLY)
    }
    const { systemId } = room
    let refusal: Refusal | null = null
    // In this order. What was applied before a refusal stays, as the log already says.
    for (const [key, change] of SETTINGS) {
      if (payload[key] === undefined) continue
      const done = change(core, connection, room, payload, password)
      if (done === null) continue
      if (typeof done !== 'string') {
        refusal = done
        break
      }
      core.broadcast(room, { type: 'system', text: done })
    }
    // By other rules every sheet is another, so that is shown whatever came after it.
    if (refusal && room.systemId === systemId) return refusal
    core.pushRoom(room)
    core.pushPlayers(room)
    if (room.systemId !== systemId) {
      // Other characters fight now, and other coins count.
      core.encounters.push(room)
      core.party.push(room)
      for (const each of room.seats.values()) core.giveBack(room, each)
    }
    core.saveTable(room)
    return refusal ?? { ok: true, room: core.roomInfo(room, seat) }
  })

  connection.on(
    'seat:color',
    { who: 'seated', refusal: 'Not seated at a table.' },
    (payload, here) => setColor(core, payload, here),
  )
}

function setColor(
  core: SettingsCore,
  payload: Untrusted,
  { room, seat }: Here,
): Answer<{ color: string }> {
  const { color } = payload
  if (!isColor(color)) return refuse('That is not a colour.')
  seat.color = color
  core.pushPlayers(room)
  return { ok: true, color }
}

type Setting = (
  core: SettingsCore,
  connection: Connection,
  room: Room,
  payload: Untrusted,
  password: Room['password'],
) => Change

const HOST_ONLY = 'Only the table’s host can change its settings.'

const NEEDS_MEMBERSHIP = 'Sharing your content with the table needs a membership that allows it.'

const mayShare = (connection: Connection) =>
  allowanceFor(connection.socket.data.account?.tier ?? 'guest').shareContent

const SETTINGS: [keyof Untrusted, Setting][] = [
  [
    'systemId',
    (core, connection, room, payload) => {
      const asked = text(payload.systemId)
      if (asked === ownSystemOf(room)) return null
      const pack = core.packFor(asked)
      if (!pack) return refuse('That game system isn’t installed on this server.')
      if (!core.startablePacks(connection.socket.data.account).includes(pack)) {
        return refuse('You don’t have that game system yet. It’s in the shop.')
      }
      room.systemId = pack.id
      room.awaitedSystem = null
      return `The GM switched the game system to ${pack.name}.`
    },
  ],
  [
    'password',
    (_core, _connection, room, _payload, password) => {
      room.password = password
      return password ? 'The GM set a new table password.' : 'The GM removed the table password.'
    },
  ],
  [
    'name',
    (_core, connection, room, payload) => {
      const name = nameOf(payload.name, MAX_GAME_NAME)
      const refused = connection.refuseName(name, 'That game name')
      if (refused) return refuse(refused)
      if (!name || name === room.name) return null
      room.name = name
      return `The GM renamed the game to ${name}.`
    },
  ],
  [
    'maxPlayers',
    (_core, _connection, room, payload) => {
      if (payload.maxPlayers === null || payload.maxPlayers === '') {
        room.maxPlayers = null
        return 'The GM opened the table to as many players as it can take.'
      }
      const seats = Math.round(number(payload.maxPlayers) ?? 0)
      if (seats < 1 || seats > MAX_SEATS) {
        return refuse('A table seats between one and sixty-four, or leave it open.')
      }
      room.maxPlayers = seats
      return `The GM set this table to seat ${seats}.`
    },
  ],
  [
    'shareContent',
    (_core, connection, room, payload) => {
      const share = payload.shareContent === true
      if (share && !mayShare(connection)) return refuse(NEEDS_MEMBERSHIP)
      room.shareContent = share
      if (!share) room.shared = []
      return share
        ? 'The GM is sharing their content with the table.'
        : 'The GM stopped sharing their content with the table.'
    },
  ],
  [
    'shared',
    (core, connection, room, payload) => {
      if (!room.shareContent) return refuse('Turn on sharing first.')
      if (!mayShare(connection)) return refuse(NEEDS_MEMBERSHIP)
      room.shared = core.content.shareable(connection.socket.data.account, list(payload.shared))
      const names = room.shared.map((content) => content.name).join(', ')
      return names
        ? `The GM put ${names} on the table.`
        : 'The GM took their content back off the table.'
    },
  ],
  [
    'listed',
    (_core, _connection, room, payload) => {
      room.listed = payload.listed !== false
      return room.listed
        ? 'This game is now shown in the server browser.'
        : 'This game is hidden from the server browser. Anyone with its exact name can still join.'
    },
  ],
]
