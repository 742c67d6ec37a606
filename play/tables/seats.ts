import { isBlank } from '../../engine/index.ts'
import type { Character, Pack } from '../../engine/types.ts'
import { likeTo } from '../../ground/language/same-name.ts'
import { tierKey } from '../../ground/tiers.ts'
import { type PlayerRecord, refuse, type SeatToken, type Tier } from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import { bySeniority, type Room, type Seat } from './room.ts'

/** The membership of whoever runs the desktop app, which started this server. */
export const HOST_TIER: Tier = tierKey(process.env.QUORVELL_HOST_TIER)

/** Whoever comes back under the name of their own seat keeps it, however like another's it is. */
export function nameTaken(room: Room, name: string, token: SeatToken): boolean {
  if (room.seats.get(token)?.name === name) return false
  const isTaken = likeTo(name)
  return [...room.seats.values()].some((seat) => seat.token !== token && isTaken(seat.name))
}

/** The GM whom nobody appointed; on tables older than co-GMs, the first GM. */
export function hostOf(room: Room): Seat | null {
  const gms = [...room.seats.values()].filter((seat) => seat.isGM)
  return gms.find((seat) => !seat.coGM) ?? gms[0] ?? null
}

/** Read from the account where there is one, so that an upgrade counts at once. */
export function tierOfSeat(core: Pick<Core, 'accounts'>, seat: Seat): Tier {
  const current = seat.accountId ? core.accounts.tierOf(seat.accountId) : null
  return current ? tierKey(current) : seat.tier
}

/** The membership that decides what the table may do. */
export function hostTier(core: Pick<Core, 'accounts'>, room: Room): Tier {
  const host = hostOf(room)
  if (!host) return 'guest'
  const own = tierOfSeat(core, host)
  return own === 'guest' ? HOST_TIER : own
}

/** What a seat plays at its table, and by which rules. */
export interface Held {
  pack: Pack
  character: Character
}

/** Null without a character for the table's game system. */
export function heldBy(
  core: Pick<Core, 'packFor'>,
  room: Room,
  seat: Pick<Seat, 'characters'>,
): Held | null {
  const pack = core.packFor(room.systemId)
  const character = pack && seat.characters[pack.id]
  return pack && character ? { pack, character } : null
}

export const NO_CHARACTER = refuse('Make a character first.')

/** Null while nobody has made anything of the character. */
export function characterName(pack: Pack, character: Character | undefined): string | null {
  return character && !isBlank(pack, character) ? character.name : null
}

/** What the whole table knows of a seat. Never its token. */
export function publicSeat(
  core: Pick<Core, 'packFor' | 'presence'>,
  seat: Seat,
  room: Room,
): PlayerRecord {
  const pack = core.packFor(room.systemId)
  return {
    id: seat.id,
    name: seat.name,
    color: seat.color,
    isGM: seat.isGM,
    coGM: seat.coGM,
    online: seat.socketId !== null,
    presence: core.presence.stateOf(seat),
    character: pack && characterName(pack, seat.characters[pack.id]),
    portrait: seat.portrait?.file ?? null,
    tier: seat.tier,
  }
}

export function playerList(core: Pick<Core, 'packFor' | 'presence'>, room: Room): PlayerRecord[] {
  return bySeniority(room).map((seat) => publicSeat(core, seat, room))
}

/** Takes a seat from the table; the GM's chair passes on when nobody is left who owns the table. */
export function removeSeat(
  core: Pick<Core, 'presence' | 'broadcast' | 'saveTable' | 'pushPlayers'>,
  room: Room,
  seat: Seat,
  why = 'left the table.',
): void {
  if (room.seats.get(seat.token) !== seat) return
  core.presence.forget(seat)
  room.seats.delete(seat.token)
  core.broadcast(room, { type: 'system', text: `${seat.name} ${why}` })
  if (seat.isGM && !seat.coGM) passOnTheChair(core, room)
  core.saveTable(room)
  core.pushPlayers(room)
}

function passOnTheChair(core: Pick<Core, 'broadcast'>, room: Room): void {
  const seats = bySeniority(room)
  if (seats.some((seat) => seat.isGM && !seat.coGM)) return
  const heir =
    seats.find((seat) => seat.coGM && seat.socketId) ??
    seats.find((seat) => seat.coGM) ??
    seats.find((seat) => seat.socketId) ??
    seats[0]
  if (!heir) return
  heir.isGM = true
  heir.coGM = false
  core.broadcast(room, { type: 'system', text: `${heir.name} is now the GM.` })
}
