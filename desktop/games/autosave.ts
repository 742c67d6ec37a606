// One rolling backup of every saved table, so that somebody who never thought of backups still has one: plain copies
// in a folder that a person can open and read. The last one stays whole until the next is complete, and how a game was on
// past days lies beside it.
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  utimesSync,
} from 'node:fs'
import { join } from 'node:path'
import { inAMoment } from '../../ground/files/held.ts'
import { faultOfTable } from '../../ground/files/table-file.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import type { Milliseconds } from '../../protocol/index.ts'
import { dayAt, EARLIER, keepEarlier } from './earlier.ts'

export const EVERY_MS: Milliseconds = 20 * 60 * 1000
export const FOLDER = 'autosave'
export const KEEP = 12
/** Backups of older versions, named by `stamp`. Nothing else in there is ours to remove. */
const MINE = /^\d{4}-\d{2}-\d{2}-\d{4}$/

type Copied = { ok: true; copied: number; folder: string | null } | { ok: false; error: string }

export function copyOnce(tables: string, backups: string): Copied {
  const current = join(backups, FOLDER)
  const [unfinished, old] = [`${current}.part`, `${current}.old`]
  let names: string[]
  try {
    names = readdirSync(tables).filter((name) => name.endsWith('.json'))
  } catch {
    return { ok: false, error: 'no tables folder yet' }
  }
  if (names.length === 0) return { ok: true, copied: 0, folder: null }
  mkdirSync(backups, { recursive: true })
  try {
    // The app ended while it put a new backup in the old one's place.
    if (existsSync(old)) {
      if (existsSync(current)) retire(old, current, backups)
      else renameSync(old, current)
    }
    remove(unfinished)
    mkdirSync(unfinished)
    const copied = names.filter((name) => copyTable(name, tables, current, unfinished)).length
    if (copied > 0) {
      replaceFolder(current, unfinished, old)
      retire(old, current, backups)
    } else remove(unfinished)
    return { ok: true, copied, folder: copied > 0 ? current : null }
  } catch (fault) {
    // On a full disk it would be in the way of the tables themselves.
    remove(unfinished)
    return { ok: false, error: reasonOf(fault) }
  }
}

/**
 * A table that can't be read keeps the copy that it had, and is copied where it had none. Throws when there is no room
 * even for that.
 */
function copyTable(name: string, tables: string, current: string, target: string): boolean {
  const [table, before, copy] = [join(tables, name), join(current, name), join(target, name)]
  try {
    if (existsSync(before) && !isUnchanged(table, before)) requireTable(table)
    copyWhole(table, copy)
    return true
  } catch {
    remove(copy)
    if (existsSync(before)) copyWhole(before, copy)
    return false
  }
}

/** With the time of its last change, by which it is known again. */
function copyWhole(file: string, copy: string): void {
  const { atime, mtime } = statSync(file)
  copyFileSync(file, copy)
  utimesSync(copy, atime, mtime)
}

/** Reading every table anew each time would take long. Not every disk keeps a time to the millisecond. */
function isUnchanged(table: string, copy: string): boolean {
  const [now, then] = [statSync(table), statSync(copy)]
  return now.size === then.size && Math.abs(now.mtimeMs - then.mtimeMs) < 5
}

/** Throws for what the game server couldn't open either. */
function requireTable(file: string): void {
  const fault = faultOfTable(JSON.parse(readFileSync(file, 'utf8')))
  if (fault) throw new Error(fault)
}

function retire(old: string, current: string, backups: string): void {
  if (!existsSync(old)) return
  try {
    keepEarlier(old, current, join(backups, EARLIER))
  } catch (fault) {
    // The old backup goes all the same, or it would be in the way of the next one.
    console.error(`  How games were before couldn’t be kept: ${reasonOf(fault)}`)
  }
  remove(old)
}

/** Not every system can rename a folder onto one that is there. */
function replaceFolder(current: string, next: string, old: string): void {
  const hadOne = existsSync(current)
  if (hadOne) inAMoment(() => renameSync(current, old))
  try {
    inAMoment(() => renameSync(next, current))
  } catch (fault) {
    if (hadOne) inAMoment(() => renameSync(old, current))
    throw fault
  }
}

/** Removes all but the newest of the dated folders, and answers how many went. */
export function prune(backups: string, keep = KEEP): number {
  let dated: string[]
  try {
    dated = readdirSync(backups).filter((name) => MINE.test(name))
  } catch {
    return 0
  }
  const spare = dated.sort().slice(0, Math.max(0, dated.length - keep))
  return spare.filter((name) => {
    try {
      remove(join(backups, name))
      return true
    } catch {
      return false
    }
  }).length
}

interface Rhythm {
  everyMs?: Milliseconds
  keep?: number
  log?: (line: string) => void
}

/** Backs up at once and then again and again, until the answer is called. */
export function startAutosave(
  tables: string | null,
  backups: string | null,
  { everyMs = EVERY_MS, keep = 0, log = () => {} }: Rhythm = {},
): () => void {
  if (!tables || !backups) return () => {}
  const run = () => {
    try {
      const done = copyOnce(tables, backups)
      prune(backups, keep)
      if (!done.ok || done.copied === 0) return
      log(`Backed up ${done.copied} ${done.copied === 1 ? 'table' : 'tables'} to ${done.folder}`)
    } catch (fault) {
      log(`Backup didn't run: ${reasonOf(fault)}`)
    }
  }
  run()
  const timer = setInterval(run, everyMs).unref()
  return () => clearInterval(timer)
}

/** "2026-01-02-0304", in local time. */
export function stamp(time: Date): string {
  return `${dayAt(time)}-${time.toTimeString().slice(0, 5).replace(':', '')}`
}

function remove(path: string): void {
  inAMoment(() => rmSync(path, { recursive: true, force: true }))
}
