// Game systems as files that their authors also write by hand: whether they load is not asked here.
import { mkdirSync, readFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { PACK_ENDING, packFilesIn } from '../../engine/index.ts'
import { parseWithLocations } from '../../engine/json-loc.ts'
import { replaceFile } from '../files/replace-file.ts'
import { isRecord, type Untrusted } from '../input/read.ts'
import { reasonOf } from '../input/reason.ts'

export interface ReadablePack {
  file: string
  id: string
  pack: Untrusted
}

/** A file that holds an id can be shown in a form, whatever else is wrong with it. */
export type PackFile = ReadablePack | { file: string; id: null; fault: string }

export const packPath = (folder: string, id: string) => join(folder, id + PACK_ENDING)
export const bestiaryPath = (folder: string, id: string) => join(folder, `${id}.bestiary.json`)

/** What the file is called, without its ending. */
export const stemOf = ({ file }: PackFile) => basename(file, PACK_ENDING)

export function readPacks(folder: string): PackFile[] {
  return packFilesIn(folder).map(readPack)
}

/** By its id, whatever its file is called. A copy isn't edited in the place of a file that has a slip. */
export function findPack(folder: string, id: string): ReadablePack | null {
  const files = packFilesIn(folder)
  const called = packPath(folder, id)
  if (files.includes(called) && readPack(called).id === null) return null
  for (const file of files) {
    const found = readPack(file)
    if (found.id === id) return found
  }
  return null
}

/** Every id that a file in these folders holds, whatever the file is called. */
export function idsIn(...folders: string[]): Set<string> {
  return new Set(folders.flatMap(readPacks).flatMap(({ id }) => id ?? []))
}

/** Why the file of this name can't be read; null when it can, or isn't there. */
export function faultOf(folder: string, stem: string): string | null {
  for (const found of readPacks(folder)) {
    if (found.id === null && stemOf(found) === stem) return found.fault
  }
  return null
}

function readPack(file: string): PackFile {
  try {
    const pack = readJson(file)
    if (isRecord(pack) && typeof pack.id === 'string' && pack.id !== '') {
      return { file, id: pack.id, pack }
    }
    return { file, id: null, fault: 'it has no "id"' }
  } catch (fault) {
    return { file, id: null, fault: reasonOf(fault) }
  }
}

/** Of a slip it says the line, in the words that the game's loader has for it. */
function readJson(file: string): unknown {
  const text = readFileSync(file, 'utf8')
  try {
    return JSON.parse(text)
  } catch {
    return parseWithLocations(text, basename(file)).value
  }
}

/** Why nobody's own game may have the id of one that comes with the program, at the place where it mostly stands. */
export function clashWithBuiltIn(id: string) {
  return {
    message: `"${id}" is already the id of a game system that comes with Quorvell. Change "id" at the top of the file to a name of your own.`,
    line: 2,
    column: 3,
  }
}

/** A pack as it stands in its file. */
export function packText(pack: object): string {
  return `${JSON.stringify(pack, null, 2)}\n`
}

/** Puts the whole file in place at once: the server may be reading the folder. */
export function writePackFile(file: string, content: string | Uint8Array): void {
  mkdirSync(dirname(file), { recursive: true })
  replaceFile(file, content, { suffix: '.part' })
}
