// Keeps every table on disk. Writes are debounced: changes come in bursts, so a table is written a moment after the
// first of them, and each write replaces the whole file at once: a killed server leaves the old table or the new one.
import { mkdirSync, readFileSync, renameSync, rmSync } from 'node:fs'
import { basename } from 'node:path'
import { steadyNow } from '../../ground/clock.ts'
import { fileFor, folderFor } from '../../ground/files/file-names.ts'
import { TABLES_DIR } from '../../ground/files/folders.ts'
import { HELD_MS, isHeld } from '../../ground/files/held.ts'
import { replaceFile } from '../../ground/files/replace-file.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import type { Milliseconds, TableId } from '../../protocol/index.ts'
import type { Room } from '../tables/room.ts'
import { deserialise, type SavedTable } from './deserialise.ts'
import { serialise } from './serialise.ts'
import { writeInTurns } from './write-turns.ts'

const SAVE_DELAY_MS = 750
/** After a write that failed. */
const RETRY_MS = 5000
/** While another program holds the file, which is mostly a matter of seconds. */
const HELD_AGAIN_MS = 1000

interface Pending {
  room: Room
  timer: NodeJS.Timeout
  /** The code of what kept the last write from working; null when there was none. */
  trouble: string | null
  /** Since when another program has held the file; null when none does. */
  heldSince: Milliseconds | null
  /** Whether somebody has been told of it. */
  isTold: boolean
  afterwards: (() => void)[]
}

/** Hears that a table can't be written, and answers whether it could tell anybody. */
type Teller = (room: Room, code: string) => boolean

export function makeStore(tablesDir: string) {
  const pending = new Map<TableId, Pending>()
  /** Tables whose file was seen to be theirs. Two ids can share a file name. */
  const owners = new Set<TableId>()
  let tell: Teller = () => false
  const writeInTurn = writeInTurns(({ id }) => flush(id))

  /**
   * Saves soon. Later changes join the same write without putting it off. `afterwards` waits until the table is
   * on the disk as it is now.
   */
  function saveTable(room: Room, afterwards?: () => void): void {
    room.savedAt = Date.now()
    let waiting = pending.get(room.id)
    if (!waiting) {
      const timer = setTimeout(() => writeInTurn(room), SAVE_DELAY_MS)
      waiting = { room, timer, trouble: null, heldSince: null, isTold: false, afterwards: [] }
      pending.set(room.id, waiting)
    }
    waiting.room = room
    if (afterwards) waiting.afterwards.push(afterwards)
  }

  function flush(id: TableId): void {
    const waiting = pending.get(id)
    if (!waiting) return
    clearTimeout(waiting.timer)
    try {
      write(waiting.room)
      pending.delete(id)
    } catch (fault) {
      waiting.heldSince = isHeld(fault) ? (waiting.heldSince ?? steadyNow()) : null
      if (waiting.heldSince !== null && steadyNow() - waiting.heldSince < HELD_MS) {
        waiting.timer = setTimeout(() => writeInTurn(waiting.room), HELD_AGAIN_MS)
        return
      }
      waiting.timer = setTimeout(() => writeInTurn(waiting.room), RETRY_MS)
      const code = codeOf(fault)
      if (code !== waiting.trouble) {
        console.error(`  Could not save table "${id}": ${reasonOf(fault)}`)
      }
      waiting.trouble = code
      waiting.isTold ||= tell(waiting.room, code)
      return
    }
    for (const act of waiting.afterwards) act()
  }

  /** Writes everything that waits, now. Answers the tables that couldn't be written. */
  function flushAll(): TableId[] {
    for (const id of [...pending.keys()]) flush(id)
    return [...pending.keys()]
  }

  /** Whether a table waits for another program to let go of its file. */
  const isAnyHeld = () => [...pending.values()].some(({ heldSince }) => heldSince !== null)

  function write(room: Room): void {
    const file = fileFor(tablesDir, room.id)
    claim(room.id)
    mkdirSync(tablesDir, { recursive: true })
    const table = JSON.stringify(serialise(room), null, 1)
    replaceFile(file, table, { suffix: `.${process.pid}.tmp` })
  }

  /** Throws where a write would cost somebody else's table, or one that can't be read now. */
  function claim(id: TableId): void {
    if (owners.has(id)) return
    const saved = read(id)
    if (saved && saved.id !== id) throw new Error(`its file holds the table "${saved.id}"`)
    owners.add(id)
  }

  /** The saved table with every seat away; null when there is none, or none that anybody could read. */
  function loadTable(id: TableId): Room | null {
    // What couldn't be written yet is newer than the file.
    const waiting = pending.get(id)
    const saved: SavedTable | null = waiting
      ? JSON.parse(JSON.stringify(serialise(waiting.room)))
      : read(id)
    if (saved?.id !== id) return null
    try {
      const room = deserialise(saved)
      owners.add(id)
      return room
    } catch (fault) {
      setAside(id, fileFor(tablesDir, id), fault)
      return null
    }
  }

  /** What a table's file holds. Only an absent file is no table; one that holds none is kept for a person. */
  function read(id: TableId): SavedTable | null {
    const file = fileFor(tablesDir, id)
    try {
      const saved: SavedTable | null = JSON.parse(readFileSync(file, 'utf8'))
      if (typeof saved?.id !== 'string') throw new Error('it holds no table')
      return saved
    } catch (fault) {
      if (codeOf(fault) !== 'ENOENT') setAside(id, file, fault)
      return null
    }
  }

  /** Throws when something is there and can't be removed; the table is then still whole or partly there. */
  function deleteTable(id: TableId): void {
    const saved = owners.has(id) ? null : read(id)
    if (!saved || saved.id === id) {
      rmSync(fileFor(tablesDir, id), { force: true })
      rmSync(folderFor(tablesDir, id), { recursive: true, force: true })
    }
    clearTimeout(pending.get(id)?.timer)
    pending.delete(id)
    owners.delete(id)
  }

  function onTrouble(teller: Teller): void {
    tell = teller
  }

  return { saveTable, loadTable, flushAll, isAnyHeld, deleteTable, onTrouble }
}

/** Too many files are open. It passes, and the table is whole, as when another program holds its file. */
const PASSING = ['EMFILE', 'ENFILE', 'EAGAIN']

/** Throws where the file has to stay: a new table in its place would be written over it later. */
function setAside(id: TableId, file: string, fault: unknown): void {
  const why = reasonOf(fault)
  if (isHeld(fault) || PASSING.includes(codeOf(fault)))
    throw new Error(`The table "${id}" can't be read now: ${why}`)
  const kept = `${file}.unreadable-${Date.now()}`
  renameSync(file, kept)
  console.error(`  Could not read saved table "${id}" (${why}). Kept it as ${basename(kept)}.`)
}

function codeOf(fault: unknown): string {
  return fault instanceof Error && 'code' in fault ? String(fault.code) : ''
}

export const { saveTable, loadTable, flushAll, isAnyHeld, deleteTable, onTrouble } =
  makeStore(TABLES_DIR)
