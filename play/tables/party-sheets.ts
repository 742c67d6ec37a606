// Everybody's characters, for the GMs. A rich one takes a while to work out and is as long as a book's chapter, so
// they go out one by one, and only what a GM's page doesn't have yet.
import { isBlank } from '../../engine/index.ts'
import type { PartyEntry } from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import { fewATick } from './once-a-tick.ts'
import { bySeniority, type Room, type Seat } from './room.ts'
import { heldBy } from './seats.ts'

type PartyReader = Pick<Core, 'packFor' | 'resolveCharacter' | 'publicSheet'>

function partyEntry(core: PartyReader, room: Room, seat: Seat): PartyEntry {
  const held = heldBy(core, room, seat)
  return {
    seatId: seat.id,
    player: seat.name,
    color: seat.color,
    isGM: seat.isGM,
    online: seat.socketId !== null,
    character: held?.character ?? null,
    sheet: held && core.publicSheet(core.resolveCharacter(held.pack, held.character), held.pack),
    ...(held && isBlank(held.pack, held.character) && { isBlank: true }),
  }
}

/** What an entry is made of. A stored character and a pack are replaced, never changed. */
type Version = readonly unknown[]

function versionOf(core: Pick<Core, 'packFor'>, room: Room, seat: Seat): Version {
  return [
    core.packFor(room.systemId),
    heldBy(core, room, seat)?.character,
    seat.name,
    seat.color,
    seat.isGM,
    seat.socketId !== null,
  ]
}

/** What the page on a GM's seat has, as long as its line lasts. */
const pages = new WeakMap<Seat, { socketId: string | null; has: Map<Seat, Version> }>()

/** The GM's page is sent the whole party again. */
export const forgetPage = (gm: Seat) => void pages.delete(gm)

function pageOf(gm: Seat): Map<Seat, Version> {
  const known = pages.get(gm)
  if (known && known.socketId === gm.socketId) return known.has
  const has = new Map<Seat, Version>()
  pages.set(gm, { socketId: gm.socketId, has })
  return has
}

function isNews(core: Pick<Core, 'packFor'>, room: Room, gm: Seat, seat: Seat): boolean {
  const had = pageOf(gm).get(seat)
  return !had || versionOf(core, room, seat).some((part, i) => part !== had[i])
}

/** What is about to be sent to the pages on the seats of these GMs. */
function entryFor(core: PartyReader, room: Room, gms: Seat[], seat: Seat): PartyEntry {
  for (const gm of gms) pageOf(gm).set(seat, versionOf(core, room, seat))
  return partyEntry(core, room, seat)
}

/**
 * The whole party, as long as it has no more characters than `small`. Of a larger one, the next character that this
 * GM's page doesn't have as it is, and whose are `left`.
 */
export function partyFor(
  core: PartyReader,
  room: Room,
  gm: Seat,
  small: number,
): { party: PartyEntry[]; left: Seat[]; isWhole: boolean } {
  const seats = bySeniority(room)
  const has = pageOf(gm)
  // The page forgets seats that are gone, too.
  for (const seat of has.keys()) if (room.seats.get(seat.token) !== seat) has.delete(seat)
  const withSheet = new Set(seats.filter((seat) => heldBy(core, room, seat)))
  const isWhole = withSheet.size <= small
  const news = isWhole ? seats : seats.filter((seat) => isNews(core, room, gm, seat))
  const sheets = news.filter((seat) => withSheet.has(seat))
  // Friends who come and go are news each time, and would stand before all others.
  const next = sheets.find((seat) => !has.has(seat)) ?? sheets[0]
  const left = isWhole ? [] : sheets.filter((seat) => seat !== next)
  const now = news.filter((seat) => !left.includes(seat))
  return { party: now.map((seat) => entryFor(core, room, [gm], seat)), left, isWhole }
}

/** Sends a GM's page one of the characters that were `left`, unless it has it by now. */
export function sendEntry(core: NotifyCore, room: Room, gm: Seat, seat: Seat): void {
  if (!gm.socketId || !isNews(core, room, gm, seat)) return
  core.io.to(gm.socketId).emit('party:update', entryFor(core, room, [gm], seat))
}

type NotifyCore = Pick<Core, 'io'> & PartyReader

/** Tells the GMs that one seat's character changed; not the GM who changed it. */
export function notifyParty(
  core: NotifyCore,
  room: Room,
  changedSeat: Seat,
  bySeat: Seat | null,
): void {
  const gms = [...room.seats.values()].filter((seat) => seat.isGM && seat !== bySeat)
  const pages = gms.flatMap(({ socketId }) => socketId ?? [])
  if (pages.length === 0) return
  core.io.to(pages).emit('party:update', entryFor(core, room, gms, changedSeat))
}

/** The same, once for all that was changed meanwhile. A GM who made only some of it is told too. */
export function partyNotifier(
  gathered: Core['gathered'],
  notify: Core['notifyParty'],
): Core['notifyParty'] {
  const changedBy = new WeakMap<Seat, Seat | null>()
  const tell = fewATick((room, changedSeat) => {
    const by = changedBy.get(changedSeat) ?? null
    changedBy.delete(changedSeat)
    notify(room, changedSeat, by)
  }, gathered)
  return (room, changedSeat, bySeat) => {
    const isOthersToo = changedBy.has(changedSeat) && changedBy.get(changedSeat) !== bySeat
    changedBy.set(changedSeat, isOthersToo ? null : bySeat)
    tell(room, changedSeat)
  }
}
