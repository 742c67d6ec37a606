// What a character held and its game system doesn't take any more: an option that was renamed, an ability that was
// removed. Rules are worked on and updated while people play by them, so it waits on the seat, and takes its place
// again once they take it, unless somebody chose anew meanwhile.
import { sanitizeCharacter } from '../../engine/index.ts'
import { isRecord, own } from '../../engine/records.ts'
import { NEW_CHARACTER_NAME } from '../../engine/terms.ts'
import type { Character, Pack, StoredRow } from '../../engine/types.ts'
import { record } from '../../ground/input/read.ts'
import type { Core } from '../core.ts'
import type { Leftover, Room, Seat } from '../tables/room.ts'

/** Of one character, in characters as a file has them; the oldest go first. A rich sheet has some ten thousand. */
const MAX_KEPT = 200_000

/** "Mira, Odo and Fay" */
const NAMES = new Intl.ListFormat('en-GB')

const PARTS = ['fields', 'attributes', 'skills', 'resources'] as const

interface Fitted {
  character: Character
  leftovers: Leftover[]
  /** Whether these rules dropped something just now. */
  lost: boolean
  /** Whether something that waited has its place again. */
  regained: boolean
}

/** By which rules a character was made to fit: they have nothing to take from it. */
const fittedTo = new WeakMap<Character, Pack>()

/** A seat's changed character as its rules take it, with all that waited for them, and what they don't take. */
export function fitted(pack: Pack, { characters, leftovers }: Seat, changed: Character): Fitted {
  const character = sanitizeCharacter(pack, changed)
  fittedTo.set(character, pack)
  const stored = characters[pack.id]
  const known = leftovers[pack.id] ?? []
  if (!stored || (known.length === 0 && fittedTo.get(stored) === pack)) {
    return { character, leftovers: [], lost: false, regained: false }
  }
  const before = sanitizeCharacter(pack, stored)
  const fresh = lossesOf(pack, stored, before)
  const waiting = new Map<string, Leftover>()
  for (const each of [...known, ...fresh]) {
    const now = followed(each, before, character)
    if (!now) continue
    const { part, key, at, cell } = now
    // A list takes any number of whole rows; everywhere else the first that came waits.
    const isRow = part === 'lists' && at === undefined
    const place = isRow ? `row ${waiting.size}` : JSON.stringify([part, key, at, cell])
    if (!waiting.has(place)) waiting.set(place, now)
  }
  if (waiting.size === 0) return { character, leftovers: [], lost: false, regained: false }

  const all = [...waiting.values()]
  const wished = sanitizeCharacter(pack, withLeftovers(character, all))
  const taken = all.filter((each) => isIn(wished, each))
  return {
    character:
      taken.length === 0 ? character : sanitizeCharacter(pack, withLeftovers(character, taken)),
    leftovers: bounded(all.filter((each) => !taken.includes(each))),
    lost: fresh.length > 0,
    regained: taken.length > 0,
  }
}

/** Whether a seat's character has something that its game system doesn't take at the moment. */
export function holdsMore(pack: Pack, { characters, leftovers }: Seat): boolean {
  const stored = characters[pack.id]
  if ((leftovers[pack.id] ?? []).length > 0) return true
  return stored !== undefined && lossesOf(pack, stored).length > 0
}

export function bounded(leftovers: readonly Leftover[]): Leftover[] {
  let room = MAX_KEPT
  const newest = leftovers.toReversed().filter((each) => {
    room -= JSON.stringify(each).length
    return room >= 0
  })
  return newest.reverse()
}

const toldOf = new WeakMap<Room, Pack>()

/** Says once whose characters hold what these rules don't take any more. It stays in the log for a GM who is away. */
export function tellOutdated(core: Pick<Core, 'broadcast'>, room: Room, pack: Pack): void {
  if (toldOf.get(room) === pack) return
  toldOf.set(room, pack)
  const names = [...room.seats.values()].flatMap(({ characters }) => {
    const stored = characters[pack.id]
    const isMade = stored !== undefined && stored.name !== NEW_CHARACTER_NAME
    return isMade && lossesOf(pack, stored).length > 0 ? stored.name : []
  })
  if (names.length === 0) return
  core.broadcast(room, {
    type: 'system',
    text: `Some of what ${NAMES.format(names)} had is no longer in the rules of ${pack.name}. It is kept, and comes back once the rules have it again.`,
  })
}

/** What of a stored character isn't in what its rules make of it. */
function lossesOf(
  pack: Pack,
  stored: Character,
  clean = sanitizeCharacter(pack, stored),
): Leftover[] {
  if (JSON.stringify(stored) === JSON.stringify(clean)) return []
  const values = PARTS.flatMap((part) =>
    Object.entries<unknown>(stored[part]).map(([key, value]): Leftover => ({ part, key, value })),
  )
  const rows = Object.entries(stored.lists).flatMap(([key, all]) => {
    const kept = rowsOf(clean, key).length
    const old = retiredColumns(pack, key)
    return all.flatMap((row, at): Leftover[] =>
      at < kept
        ? Object.entries(row)
            .filter(([cell]) => !old.has(cell))
            .map(([cell, value]) => ({ part: 'lists', key, at, cell, value }))
        : [{ part: 'lists', key, value: row }],
    )
  })
  return [...values, ...rows].filter((each) => holds(each.value) && !isIn(clean, each))
}

/** Their values live on in another column, or as a tag. */
function retiredColumns(pack: Pack, key: string): ReadonlySet<string> {
  const list = pack.lists.find((each) => each.key === key)
  const replaced = list?.columns.flatMap(({ replaces }) => replaces?.column ?? []) ?? []
  return new Set([...replaced, ...(list?.tags?.replaces ?? []).map(({ column }) => column)])
}

/** Where a leftover belongs after a change; null once somebody chose anew there, or took its row away. */
function followed(leftover: Leftover, before: Character, now: Character): Leftover | null {
  const { key, at } = leftover
  const moved = { ...leftover }
  if (at !== undefined) {
    const row = rowNow(rowsOf(before, key), rowsOf(now, key), at)
    if (row === null) return null
    moved.at = row
  }
  return alike(valueAt(before, leftover), valueAt(now, moved)) ? moved : null
}

/** A list is changed in one place at a time: what stands before and behind it is as it was. */
function rowNow(before: StoredRow[], now: StoredRow[], at: number): number | null {
  const [old, fresh] = [textsOf(before), textsOf(now)]
  const most = Math.min(old.length, fresh.length)
  let first = 0
  while (first < most && old[first] === fresh[first]) first++
  let last = 0
  while (last < most - first && old.at(-1 - last) === fresh.at(-1 - last)) last++
  if (at < first) return at
  if (at >= old.length - last) return at + fresh.length - old.length
  const moved = fresh.slice(first, fresh.length - last).indexOf(old[at] ?? '')
  if (moved !== -1) return first + moved
  return old.length === fresh.length ? at : null
}

function withLeftovers(character: Character, leftovers: readonly Leftover[]): Character {
  const filled = structuredClone(character)
  for (const { part, key, at, cell, value } of leftovers) {
    const rows = rowsOf(filled, key)
    if (part !== 'lists') Object.assign(filled[part], { [key]: value })
    else if (at === undefined || cell === undefined)
      filled.lists[key] = [...rows, { ...record(value) }]
    else Object.assign(rows[at] ?? {}, { [cell]: value })
  }
  return filled
}

function isIn(character: Character, leftover: Leftover): boolean {
  const { part, key, at, value } = leftover
  if (part === 'lists' && at === undefined) {
    return textsOf(rowsOf(character, key)).includes(textOf(value))
  }
  const now = valueAt(character, leftover)
  // The tags of a row: others may have joined them.
  if (Array.isArray(value) && Array.isArray(now)) {
    return value.every((tag) => now.some((other) => alike(tag, other)))
  }
  return alike(value, now)
}

function valueAt(character: Character, { part, key, at, cell }: Leftover): unknown {
  if (part !== 'lists') return own<unknown>(character[part], key)
  const row = at === undefined ? undefined : rowsOf(character, key)[at]
  return row && cell !== undefined ? own(row, cell) : undefined
}

const rowsOf = (character: Character, key: string): StoredRow[] => own(character.lists, key) ?? []

/** Whether somebody entered anything: a nought and an empty box are soon made again. */
function holds(value: unknown): boolean {
  return typeof value === 'object' && value !== null
    ? Object.values(value).some(holds)
    : Boolean(value)
}

const alike = (one: unknown, other: unknown) => one === other || textOf(one) === textOf(other)

/** Maps that came from a page or a file have their members in another order. */
function textOf(value: unknown): string {
  const inOrder = (_key: string, part: unknown) =>
    isRecord(part) ? Object.fromEntries(Object.entries(part).sort()) : part
  return JSON.stringify(value, inOrder) ?? ''
}

const texts = new WeakMap<StoredRow[], string[]>()

/** Of all rows of a list, worked out once. */
function textsOf(rows: StoredRow[]): string[] {
  const known = texts.get(rows) ?? rows.map(textOf)
  texts.set(rows, known)
  return known
}
