// The first event of every connection: it takes back the seat that its token holds, or makes a new one, and
// makes the table where there is none. Refusals come in a fixed order, each with a code the page can act on.
import { randomBytes } from 'node:crypto'
import { socketAddressKey } from '../../ground/http/addresses.ts'
import { nameOf, number, text, trimmed, type Untrusted } from '../../ground/input/read.ts'
import { fitting, isColor } from '../../ground/input/shape.ts'
import { refuseName } from '../../ground/language/language.ts'
import { allowanceFor, mayAdmitAnother, mayHostAnother } from '../../ground/tiers.ts'
import {
  type AccountSummary,
  type JoinRefusalCode,
  type JoinReply,
  MAX_GAME_NAME,
  MAX_SEAT_NAME,
  MAX_SEATS,
  type SeatToken,
  type TableId,
  TOKEN_PATTERN,
} from '../../protocol/index.ts'
import type { Connection } from '../connection/connection.ts'
import type { Core, TableSocket } from '../core.ts'
import { blockedReason } from '../moderation/lists.ts'
import { hashPassword, isLocked, noteWrongGuess, passwordMatches } from '../tables/password.ts'
import { emptySeat, MAX_OPEN_SEATS, type Room, SEAT_COLOR, type Seat } from '../tables/room.ts'
import { keptUnder, seatOf } from '../tables/seat-keys.ts'
import { cameByCode, isByCode, MAX_BY_CODE } from './handshake.ts'
import { giveHostSeat } from './host-seat.ts'
import { mayOpenTable, withinPace } from './pace.ts'
import { giveWay, takeBack } from './set-aside.ts'

const MAX_TABLE_ID = 40
/** How much of the log a newcomer reads. */
const HISTORY = 50

interface Wanted {
  id: TableId
  name: string
  color: string
  token: SeatToken
  /** Empty for whoever sent none. */
  password: string
  /** The password, hashed for the table as it stood then. */
  hashed: Room['password']
  payload: Untrusted
  account: AccountSummary | null
}

type Refused = { error: { code: JoinRefusalCode; message: string } }

/** Nothing more can be said before the password is hashed with this. */
type Unhashed = { salt: Buffer }

const deny = (code: JoinRefusalCode, message: string): Refused => ({ error: { code, message } })

export function registerJoinEvent(connection: Connection, core: Core): void {
  connection.onAnyone('join', async (payload, reply, wantsAnswer) => {
    if (connection.throttle()) return
    const { socket } = connection
    // Asked again each time: a membership or a confirmed address counts at once.
    socket.data.account = core.accounts.accountFor(socket.handshake.headers.cookie)
    const wanted = readWanted(payload, socket.data.account)
    const known = core.findRoom(wanted.id)
    if (known) knowHost(core, known, wanted)
    const comesBack = known !== null && seatOf(known, wanted.token) !== null
    if (!comesBack && !withinPace(socket.request)) {
      return deny(
        'busy',
        'Many people are joining from your network. Wait a minute, then try again.',
      )
    }
    const namesRefusal = refuseName(wanted.name, 'That name')
    if (namesRefusal) return deny('name', namesRefusal)

    let room = enter(core, socket, wanted)
    while ('salt' in room) {
      wanted.hashed = await hashPassword(wanted.password, room.salt, socketAddressKey(socket))
      if (!socket.connected) return
      // Everything may have changed meanwhile, so everything is asked again.
      room = enter(core, socket, wanted)
    }
    if ('error' in room) return room

    stepAway(connection, core)
    const { seat, isNew } = takeSeat(connection, core, room, wanted)
    connection.room = room
    connection.seat = seat
    socket.join(room.id)
    core.saveTable(room)
    if (wantsAnswer) {
      const answer = welcome(core, room, seat)
      reply(answer)
      if (!answer.encounter) core.encounters.push(room)
      core.startGuide(room, seat)
    }
    core.pushPlayers(room)
    if (isNew) core.broadcast(room, { type: 'system', text: `${seat.name} joined the table.` })
    const restarting = core.restart.noticeFor()
    if (restarting) connection.notice(restarting)
    socket.emit('restart', core.restart.pending())
  })
}

function readWanted(payload: Untrusted, account: AccountSummary | null): Wanted {
  const token = text(payload.token)
  return {
    id: trimmed(payload.roomId, MAX_TABLE_ID) || 'table-1',
    name: nameOf(payload.name, MAX_SEAT_NAME) || 'Anonymous',
    color: fitting(payload.color, isColor) ?? SEAT_COLOR,
    token: TOKEN_PATTERN.test(token) ? token : randomBytes(18).toString('base64url'),
    password: typeof payload.password === 'string' ? payload.password : '',
    hashed: null,
    payload,
    account,
  }
}

/** Whoever hosts a game with an account leads it again from any browser, also where they had sat down as somebody else. */
function knowHost(core: Core, room: Room, { name, token, account }: Wanted): void {
  const isHost = account !== null && core.hostOf(room)?.accountId === account.id
  if (isHost) giveHostSeat(core, room, name, token)
}

/** The table, opened where there is none; or what stands in the way. */
function enter(core: Core, socket: TableSocket, wanted: Wanted): Room | Refused | Unhashed {
  const room = core.findRoom(wanted.id)
  if (!room) return refuseHost(core, wanted) ?? openTable(core, socket, wanted)
  return refuseNewcomer(core, room, wanted, cameByCode(socket)) ?? room
}

/** Why somebody may not sit down at a table that exists. Who holds a seat there is only asked for a free name. */
function refuseNewcomer(
  core: Core,
  room: Room,
  wanted: Wanted,
  invited: boolean,
): Refused | Unhashed | null {
  const token = keptUnder(room, wanted.token)
  const blocked = blockedReason(room, token)
  if (blocked) return deny('removed', blocked)
  const refused =
    !room.seats.has(token) && ((!invited && refusePassword(room, wanted)) || refuseFull(core, room))
  if (refused) return refused
  if (core.nameTaken(room, wanted.name, token)) {
    return deny(
      'name-taken',
      `Someone at this table is already called ${wanted.name}. Pick another name — or, if that's you on another device, use your seat code.`,
    )
  }
  return null
}

function refusePassword(room: Room, { password, hashed }: Wanted): Refused | Unhashed | null {
  if (!room.password) return null
  if (isLocked(room)) {
    return deny('locked', 'Too many wrong passwords. Wait a minute, then try again.')
  }
  if (!password) return deny('password', 'This table has a password. Ask the GM for it.')
  const { salt } = room.password
  if (!hashed?.salt.equals(salt)) return { salt }
  if (passwordMatches(room, hashed)) return null
  noteWrongGuess(room)
  return deny('password', 'That password is wrong for this table.')
}

function refuseFull(core: Core, room: Room): Refused | null {
  const host = core.hostOf(room)
  const players = [...room.seats.values()].filter((seat) => !seat.isGM).length
  const admitted = mayAdmitAnother(host ? core.tierOfSeat(host) : 'guest', players)
  if (!admitted.ok) return deny('full', admitted.error)
  const seats = room.maxPlayers || MAX_OPEN_SEATS
  if (room.seats.size >= seats) {
    return deny('full', `This table seats ${seats}. Ask the GM to make room.`)
  }
  return null
}

/** Why somebody may not host. Without accounts, anybody may. */
export function refuseHost(core: Core, { account }: Pick<Wanted, 'account'>): Refused | null {
  if (!core.accounts.enabled) return null
  if (!account) {
    return deny(
      'sign-in',
      'Sign in to host a new table. You can join a table someone else is hosting as a guest.',
    )
  }
  if (!account.emailVerified) {
    return deny(
      'confirm-email',
      'Confirm your email address to host a table — open the link we sent you. (Your profile can send it again.) You can still join someone else’s game.',
    )
  }
  const hosting = mayHostAnother(account.tier, core.tablesOf(account.id).size)
  return hosting.ok ? null : deny('tier', hosting.error)
}

function openTable(
  core: Core,
  socket: TableSocket,
  { id, name, password, hashed, payload, account }: Wanted,
): Room | Refused | Unhashed {
  const gameName = nameOf(payload.gameName, MAX_GAME_NAME) || `${account?.username ?? name}'s Game`
  const refused = refuseName(gameName, 'That game name')
  if (refused) return deny('name', refused)
  const startable = core.startablePacks(account)
  const asked = text(payload.systemId)
  if (asked && !startable.some((pack) => pack.id === asked)) {
    return deny(
      'system',
      'You don’t have that game system yet. It’s in the shop — or pick one of the free ones.',
    )
  }
  if (password && !hashed) return { salt: randomBytes(16) }
  if (!mayOpenTable(socket)) {
    return deny('busy', 'Many games were opened from your network. Wait an hour, then try again.')
  }
  const seats = number(payload.maxPlayers) ?? 0
  return core.createRoom(id, {
    systemId: asked || (startable[0]?.id ?? null),
    password: hashed,
    name: gameName,
    listed: payload.listed !== false,
    maxPlayers: seats > 0 ? Math.min(Math.max(1, Math.round(seats)), MAX_SEATS) : null,
    shareContent:
      payload.shareContent === true && allowanceFor(account?.tier ?? 'guest').shareContent,
  })
}

/** Leaves the table this connection sat at before. */
function stepAway(connection: Connection, core: Core): void {
  const { room, seat, socket } = connection
  if (!room || !seat) return
  socket.leave(room.id)
  core.markOffline(room, seat, socket.id)
}

function takeSeat(
  connection: Connection,
  core: Core,
  room: Room,
  wanted: Wanted,
): { seat: Seat; isNew: boolean } {
  const { name, color, account } = wanted
  const token = keptUnder(room, wanted.token)
  const own = room.seats.get(token)
  const seat = own ?? newSeat(core, room, token)
  const before = seat.socketId
  // Claimed first, so that the old connection's end finds a seat that isn't its own any more.
  seat.socketId = connection.id
  seat.name = name
  seat.color = color
  seat.tier = account?.tier ?? 'guest'
  // A game stays with the account that hosts it, unless another one sits down in its place that may host one more.
  const isKept = seat.isGM && !seat.coGM && seat.accountId !== null
  if (!isKept || account?.id === seat.accountId || !refuseHost(core, wanted)) {
    seat.accountId = account?.id ?? null
  }
  if (own) core.presence.arrived(seat)
  else {
    room.seats.set(token, seat)
    // The rules may have changed since it was set aside.
    core.giveBack(room, seat)
    giveWay(core, room)
  }
  if (before !== null && before !== connection.id) replace(core, before)
  return { seat, isNew: !own }
}

function replace(core: Core, socketId: string): void {
  const old = core.io.sockets.sockets.get(socketId)
  old?.emit('replaced')
  old?.disconnect(true)
}

/** Whoever was sent away finds what they made; a GM's rights they don't. */
function newSeat(core: Core, room: Room, token: SeatToken): Seat {
  const hasGM = [...room.seats.values()].some((seat) => seat.isGM)
  const seat = takeBack(core, room, token) ?? emptySeat(token)
  return { ...seat, isGM: !room.tutorial && !hasGM, coGM: false }
}

/** What a page is told of the table when it joins. */
export function welcome(core: Core, room: Room, seat: Seat): JoinReply {
  const reply: JoinReply = {
    you: core.publicSeat(seat, room),
    roomId: room.id,
    room: core.roomInfo(room, seat),
    players: core.playerList(room),
    history: room.log.slice(-HISTORY).map((entry) => core.viewFor(entry, seat)),
    encounter: core.encounters.view(room, seat.isGM),
    party: core.party.view(room, seat.isGM),
    heard: seat.heard ?? '',
  }
  if (!isByCode(core.io, seat.socketId)) return reply
  let spare = MAX_BY_CODE - lengthOf(reply)
  if (spare >= 0) return reply
  // A large fight follows by itself, and then the oldest history gives way.
  const { encounter, ...others } = reply
  spare += lengthOf(encounter)
  while (spare < 0 && others.history.length > 0) spare += lengthOf(others.history.shift()) + 1
  return others
}

const lengthOf = (value: unknown) => Buffer.byteLength(JSON.stringify(value))
