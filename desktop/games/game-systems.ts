// Every game system on this computer and whether it works, in plain words, for somebody who never types a command.
// Nothing here opens a window.
import { existsSync, mkdirSync, readFileSync } from 'node:fs'
import { basename, join, resolve } from 'node:path'
import { loadPack, PACK_ENDING, packFilesIn } from '../../engine/index.ts'
import type { Problem } from '../../engine/types.ts'
import { inside } from '../../ground/files/inside.ts'
import { PROGRAM_FOLDER } from '../../ground/files/program-folder.ts'
import { isRecord, text } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { clashWithBuiltIn, packPath } from '../../ground/packs/pack-files.ts'
import { ScaffoldError, scaffold, slugFor } from '../../ground/packs/scaffold.ts'
import { type Watch, watchPacks } from '../../ground/packs/watcher.ts'
import type { PackList, PackVerdict } from '../bridge-contract.ts'

/** Of the copy that runs. */
export const BUILT_IN_DIR = join(PROGRAM_FOLDER, 'systems')

/** Fixing the first ones usually clears some of the rest. */
const MAX_SHOWN = 3

/** Where the game server reads them too; out of the program's folder, which every update replaces. */
export const userDirFor = (dataFolder: string): string => join(dataFolder, 'systems')

export function list(dataFolder: string): PackList {
  const folder = userDirFor(dataFolder)
  const builtIn = packFilesIn(BUILT_IN_DIR).map((file) => inspect(file, 'built-in'))
  const taken = new Set(builtIn.flatMap(({ ok, id }) => (ok && id ? id : [])))
  const yours = packFilesIn(folder).map((file) => {
    const verdict = inspect(file, 'yours')
    const { ok, id } = verdict
    // It loads, but the server would refuse it.
    return ok && id && taken.has(id)
      ? { ...verdict, ok: false, problems: [clashWithBuiltIn(id)] }
      : verdict
  })
  return { folder, yours, builtIn }
}

/** Judges one file. Never throws: a panel that fails on a bad file is no help with it. */
export function inspect(file: string, source: PackVerdict['source']): PackVerdict {
  let held: string
  try {
    held = readFileSync(file, 'utf8')
  } catch (fault) {
    const why = (isRecord(fault) && text(fault.code)) || reasonOf(fault)
    const problem = { line: null, column: null, message: `Could not read it (${why}).` }
    return { file, source, ok: false, name: basename(file), problems: [problem] }
  }
  // Older editors on Windows write it, and it can’t be seen in them.
  if (held.startsWith('\uFEFF')) {
    const message = 'It begins with a byte-order mark. Save it as “UTF-8”, not as “UTF-8 with BOM”.'
    const problems = [{ line: 1, column: 1, message }]
    return { file, source, ok: false, ...aboutBroken(held, file), problems }
  }
  const { pack, problems } = loadPack(held, basename(file))
  if (!pack) return { file, source, ok: false, ...aboutBroken(held, file), ...explain(problems) }
  const { id, name, version } = pack
  const warnings = problems.filter(({ severity }) => severity === 'warning').length
  return { file, source, ok: true, readable: true, id, name, version, warnings, problems: [] }
}

/** What can still be said of it. With an id, the editor can open it and show its mistakes in their places. */
function aboutBroken(held: string, file: string): Pick<PackVerdict, 'readable' | 'id' | 'name'> {
  const unknown = { readable: false, id: null, name: basename(file, PACK_ENDING) }
  let pack: unknown
  try {
    pack = JSON.parse(held)
  } catch {
    return unknown
  }
  if (!isRecord(pack)) return unknown
  const id = typeof pack.id === 'string' ? pack.id : null
  return { readable: Boolean(id), id, name: text(pack.name) || unknown.name }
}

function explain(problems: readonly Problem[]): Pick<PackVerdict, 'problems' | 'more'> {
  const errors = problems.filter(({ severity }) => severity !== 'warning')
  const shown = errors.slice(0, MAX_SHOWN).map(({ line, column, message }) => ({
    line: line || null,
    column: column || null,
    message: message || 'Something is wrong here.',
  }))
  return { problems: shown, more: errors.length - shown.length }
}

/** Throws a sentence for whoever named the game. */
export function create(dataFolder: string, named: string, { pool = false } = {}) {
  const dir = userDirFor(dataFolder)
  try {
    const { file, pack } = scaffold(named.trim(), { pool, dir, builtInDir: BUILT_IN_DIR })
    return { ok: true, file, id: pack.id, name: pack.name } as const
  } catch (fault) {
    const isTaken = fault instanceof ScaffoldError && fault.taken
    if (!isTaken || !existsSync(packPath(dir, slugFor(named)))) throw fault
    throw new Error(
      'You already have a game system with that name. Pick another name, or press Edit on it above.',
      { cause: fault },
    )
  }
}

/** Whether a path that a page names is one of the user's own game systems. The app opens no other file. */
export function isTheirs(dataFolder: string, file: string): boolean {
  // The system would end the path at a NUL, and the ending that is looked for here may follow it.
  if (file.includes('\0')) return false
  const path = resolve(file)
  return inside(userDirFor(dataFolder), path) && path.endsWith(PACK_ENDING)
}

/** Calls back whenever somebody has saved one of their own. */
export function watch(dataFolder: string, onChange: () => void): Watch {
  const folder = userDirFor(dataFolder)
  try {
    mkdirSync(folder, { recursive: true })
  } catch {
    // The watcher says that there is nothing to watch.
  }
  return watchPacks(folder, onChange)
}
