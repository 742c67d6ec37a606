// The saved tables in short. Somebody may have two thousand of them, and a table that was played for a year
// is megabytes long, so only what the list shows is parsed, and only when a file has changed.
import { closeSync, openSync, readdirSync, readSync, statSync } from 'node:fs'
import { join } from 'node:path'
import type { Milliseconds, TableId } from '../../protocol/index.ts'
import { list, number, record, text, type Untrusted } from '../input/read.ts'
import { TABLES_DIR } from './folders.ts'

export interface SavedSummary {
  id: TableId
  name: string
  listed: boolean
  systemId: string | null
  locked: boolean
  /** The host's name at the table. */
  gm: string | null
  ownerAccountId: string | null
  /** Every seat, those of GMs included. */
  players: number
  savedAt: Milliseconds
}

interface Known {
  time: number
  size: number
  /** Null for a file that holds no table. */
  summary: SavedSummary | null
}

const knownIn = new Map<string, Map<string, Known>>()

/** Files that can't be read are left out, so that one bad save never empties the list. */
export function listTables(folder = TABLES_DIR): SavedSummary[] {
  const before = knownIn.get(folder)
  const now = new Map<string, Known>()
  const read = makeReader()
  for (const file of filesIn(folder)) {
    const known = look(join(folder, file), before?.get(file), read)
    if (known) now.set(file, known)
  }
  knownIn.set(folder, now)
  return [...now.values()].flatMap(({ summary }) => (summary ? [{ ...summary }] : []))
}

function filesIn(folder: string): string[] {
  try {
    return readdirSync(folder).filter((file) => file.endsWith('.json'))
  } catch {
    return []
  }
}

type Reader = (path: string, size: number) => Buffer

/** Reads one file after the other into the same memory: new memory for each takes longer than the reading. */
function makeReader(): Reader {
  let memory = Buffer.alloc(0)
  return (path, size) => {
    if (memory.length < size) memory = Buffer.allocUnsafe(size * 2)
    const file = openSync(path, 'r')
    try {
      return memory.subarray(0, readSync(file, memory, 0, size, 0))
    } finally {
      closeSync(file)
    }
  }
}

function look(path: string, before: Known | undefined, read: Reader): Known | null {
  try {
    const { mtimeMs: time, size } = statSync(path)
    if (before?.time === time && before.size === size) return before
    return { time, size, summary: summaryOf(read(path, size)) }
  } catch {
    return null
  }
}

function summaryOf(bytes: Buffer): SavedSummary | null {
  const saved = parse(outline(bytes)) ?? parse(bytes.toString('utf8'))
  if (!saved) return null
  const seats = list(saved.seats).map(record)
  const gms = seats.filter((seat) => seat.isGM === true)
  const host = gms.find((seat) => seat.coGM !== true) ?? gms[0]
  return {
    id: saved.id,
    name: text(saved.name) || saved.id,
    listed: saved.listed !== false,
    systemId: text(saved.systemId) || null,
    locked: Boolean(saved.password),
    gm: text(host?.name) || null,
    ownerAccountId: text(host?.accountId) || null,
    players: seats.length,
    savedAt: number(saved.savedAt) ?? number(saved.createdAt) ?? 0,
  }
}

function parse(text: string): (Untrusted & { id: string }) | null {
  try {
    const saved: (Untrusted & { id: string }) | null = JSON.parse(text)
    return typeof saved?.id === 'string' ? saved : null
  } catch {
    return null
  }
}

const MIDDLE = '\n "banned": '
const SEATS = '\n "seats": '
const CHARACTERS = '\n   "characters": {\n'
const CHARACTERS_END = '\n   }'

/**
 * The same JSON without its middle and without the characters; empty when the file isn't laid out as the store
 * writes it. Text in JSON never holds a line break, so a line's indentation tells how deep it lies.
 */
function outline(bytes: Buffer): string {
  const middle = bytes.indexOf(MIDDLE)
  let from = bytes.indexOf(SEATS, middle)
  if (middle === -1 || from === -1) return ''
  let text = bytes.toString('utf8', 0, middle)
  for (;;) {
    const start = bytes.indexOf(CHARACTERS, from)
    if (start === -1) return text + bytes.toString('utf8', from)
    const end = bytes.indexOf(CHARACTERS_END, start)
    if (end === -1) return ''
    text += `${bytes.toString('utf8', from, start)}\n   "characters": {}`
    from = end + CHARACTERS_END.length
  }
}
