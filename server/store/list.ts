// The saved tables in short. Somebody may have two thousand of them, and a table that was played for a year
// is megabytes long, so only what the list shows is parsed, and only when a file has changed.
import { readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import type { Milliseconds, TableId } from '../../protocol/index.ts'
import type { OlderTable } from './deserialise.ts'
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
  for (const file of filesIn(folder)) {
    const known = look(join(folder, file), before?.get(file))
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

function look(path: string, before: Known | undefined): Known | null {
  try {
    const { mtimeMs: time, size } = statSync(path)
    if (before?.time === time && before.size === size) return before
    return { time, size, summary: summaryOf(readFileSync(path, 'utf8')) }
  } catch {
    return null
  }
}

function summaryOf(text: string): SavedSummary | null {
  const saved = parse(outline(text)) ?? parse(text)
  if (!saved) return null
  const seats = saved.seats ?? []
  const gms = seats.filter((seat) => seat.isGM === true)
  const host = gms.find((seat) => seat.coGM !== true) ?? gms[0]
  return {
    id: saved.id,
    name: saved.name || saved.id,
    listed: saved.listed !== false,
    systemId: saved.systemId ?? null,
    locked: Boolean(saved.password),
    gm: host?.name ?? null,
    ownerAccountId: host?.accountId ?? null,
    players: seats.length,
    savedAt: saved.savedAt ?? saved.createdAt ?? 0,
  }
}

function parse(text: string | null): OlderTable | null {
  try {
    const saved: OlderTable | null = text === null ? null : JSON.parse(text)
    return typeof saved?.id === 'string' ? saved : null
  } catch {
    return null
  }
}

const CHARACTERS = '\n   "characters": {\n'
const CHARACTERS_END = '\n   }'

/**
 * The same JSON without its middle and without the characters, or null when the file isn't laid out as the
 * store writes it. Text in JSON never holds a line break, so a line's indentation tells how deep it lies.
 */
function outline(text: string): string | null {
  const middle = text.indexOf('\n "banned": ')
  const end = text.lastIndexOf('\n "seats": ')
  if (middle === -1 || end < middle) return null
  const parts = [text.slice(0, middle)]
  let from = end
  for (;;) {
    const start = text.indexOf(CHARACTERS, from)
    if (start === -1) break
    const close = text.indexOf(CHARACTERS_END, start)
    if (close === -1) return null
    parts.push(text.slice(from, start), '\n   "characters": {}')
    from = close + CHARACTERS_END.length
  }
  return parts.concat(text.slice(from)).join('')
}
