// The GM's record of who may not sit at a table and whose chat goes nowhere. No timer runs: an entry whose end
// has come is dropped when it is next read, so that a time-out ends on time whatever restarts in between.
import { list as listOf, record, text, type Untrusted } from '../../ground/input/read.ts'
import { fitting, isNumber } from '../../ground/input/shape.ts'
import {
  type BanRow,
  MAX_SEAT_NAME,
  type Milliseconds,
  type ModerationLists,
  type SeatToken,
} from '../../protocol/index.ts'
import type { BanEntry, MuteEntry, Room } from '../tables/room.ts'
import { keyOf } from '../tables/seat-keys.ts'

/** Longer than this is a ban. */
const MAX_MINUTES = 36 * 60
const MAX_REASON = 200

const MINUTE = 60_000

/** Both lists of a room, or of a save. */
export type Lists = Pick<Room, 'banned' | 'muted'>

/** Tables made by older versions hold bare tokens as their bans, or no list at all. */
interface OlderLists {
  banned?: Lists['banned'] | Set<SeatToken>
  muted?: Lists['muted']
}

/** A table that can say who is meant without a seat's token. */
type Keyed = OlderLists & Pick<Room, 'keySalt'>

interface Wanted {
  token: SeatToken
  name?: string
  /** Nothing, and anything that isn't above 0, has no end. */
  minutes?: number | null
  by?: string
}

const nameless = (): BanEntry => ({ name: '', until: null, at: null, by: '', reason: '' })

/** Brings a room's lists to today's form. Everything here asks for them this way. */
export function ensure(room: OlderLists): Lists {
  const banned =
    room.banned instanceof Set
      ? new Map(Array.from(room.banned, (token) => [token, nameless()]))
      : (room.banned ?? new Map())
  return Object.assign(room, { banned, muted: room.muted ?? new Map() })
}

const ended = (entry: MuteEntry) => entry.until !== null && Date.now() >= entry.until

function endAfter(minutes: number | null | undefined): Milliseconds | null {
  if (typeof minutes !== 'number' || !Number.isFinite(minutes) || minutes <= 0) return null
  return Date.now() + Math.min(minutes, MAX_MINUTES) * MINUTE
}

function entryOf({ name = '', minutes, by = '' }: Wanted): MuteEntry {
  return {
    name: name.slice(0, MAX_SEAT_NAME),
    until: endAfter(minutes),
    at: Date.now(),
    by: by.slice(0, MAX_SEAT_NAME),
  }
}

/** A time-out when it has a length, else a ban. Replaces what was set for this token before. */
export function ban(
  room: OlderLists,
  { reason = '', ...wanted }: Wanted & { reason?: string },
): BanEntry | null {
  if (!wanted.token) return null
  const { banned } = ensure(room)
  const name = wanted.name || banned.get(wanted.token)?.name || ''
  const entry = { ...entryOf({ ...wanted, name }), reason: text(reason, MAX_REASON) }
  banned.set(wanted.token, entry)
  return entry
}

export function mute(room: OlderLists, wanted: Wanted): MuteEntry | null {
  if (!wanted.token) return null
  const entry = entryOf(wanted)
  ensure(room).muted.set(wanted.token, entry)
  return entry
}

/** Lifts by token or by its key. Returns the entry, so that the person can be named. */
export function unban(room: Keyed, token: SeatToken): BanEntry | null {
  return take(room, ensure(room).banned, token)
}

export function unmute(room: Keyed, token: SeatToken): MuteEntry | null {
  return take(room, ensure(room).muted, token)
}

function take<Entry>(room: Keyed, entries: Map<SeatToken, Entry>, token: SeatToken): Entry | null {
  const key = keyOf(room, token)
  for (const [listed, entry] of entries) {
    if (keyOf(room, listed) !== key) continue
    entries.delete(listed)
    return entry
  }
  return null
}

function current<Entry extends MuteEntry>(
  entries: Map<SeatToken, Entry>,
  token: SeatToken,
): Entry | null {
  const entry = entries.get(token)
  if (!entry) return null
  if (!ended(entry)) return entry
  entries.delete(token)
  return null
}

export function muteState(room: OlderLists, token: SeatToken): MuteEntry | null {
  return current(ensure(room).muted, token)
}

/** Why this token may not sit down, or null when it may. */
export function blockedReason(room: OlderLists, token: SeatToken): string | null {
  const entry = current(ensure(room).banned, token)
  if (!entry) return null
  if (entry.until === null) return 'The GM removed you from this table.'
  return `The GM has timed you out. You can rejoin ${whenPhrase(entry.until)}.`
}

export function whenPhrase(until: Milliseconds): string {
  const minutes = Math.max(1, Math.round((until - Date.now()) / MINUTE))
  if (minutes < 60) return minutes === 1 ? 'in 1 minute' : `in ${minutes} minutes`
  const hours = Math.round(minutes / 60)
  if (hours < 24) return hours === 1 ? 'in about an hour' : `in about ${hours} hours`
  const days = Math.round(hours / 24)
  return days === 1 ? 'tomorrow' : `in ${days} days`
}

/** For GMs only. */
export function list(room: Keyed): Omit<ModerationLists, 'setAside'> {
  const { banned, muted } = ensure(room)
  return { banned: rows(room, banned), muted: rows(room, muted) }
}

function rows(room: Keyed, entries: Map<SeatToken, BanEntry | MuteEntry>): BanRow[] {
  for (const [token, entry] of entries) if (ended(entry)) entries.delete(token)
  return Array.from(entries, ([token, entry]) => ({
    token: keyOf(room, token),
    name: entry.name,
    until: entry.until,
    at: entry.at,
    by: entry.by,
    reason: 'reason' in entry ? entry.reason : '',
    ends: entry.until === null ? 'until you lift it' : whenPhrase(entry.until),
  })).sort((a, b) => (b.at ?? 0) - (a.at ?? 0))
}

/** As a save keeps them. Entries whose end has come go when they are next read. */
export function serialise(room: OlderLists) {
  const { banned, muted } = ensure(room)
  return {
    banned: Array.from(banned, ([token, entry]) => ({ token, ...entry })),
    muted: Array.from(muted, ([token, entry]) => ({ token, ...entry })),
  }
}

export function deserialise(saved: Untrusted): Lists {
  return {
    banned: entriesFrom(saved.banned, (entry) => ({
      ...muteFrom(entry),
      reason: text(entry.reason),
    })),
    muted: entriesFrom(saved.muted, muteFrom),
  }
}

function entriesFrom<Entry>(
  saved: unknown,
  read: (entry: Untrusted) => Entry,
): Map<SeatToken, Entry> {
  const entries = new Map<SeatToken, Entry>()
  for (const element of listOf(saved)) {
    const entry = typeof element === 'string' ? { token: element } : record(element)
    if (typeof entry.token === 'string') entries.set(entry.token, read(entry))
  }
  return entries
}

function muteFrom(entry: Untrusted): MuteEntry {
  return {
    name: text(entry.name),
    until: fitting(entry.until, isNumber),
    at: fitting(entry.at, isNumber),
    by: text(entry.by),
  }
}
