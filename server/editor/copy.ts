import { existsSync, readFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { ID_PATTERN } from '../../engine/terms.ts'
import { text } from '../../ground/input/read.ts'
import {
  bestiaryPath,
  idsIn,
  packPath,
  packText,
  type ReadablePack,
  readPacks,
  writePackFile,
} from '../../ground/packs/pack-files.ts'

export interface EditorFolders {
  /** Where people keep games of their own. */
  userDir: string
  /** The games that come with the program. */
  builtInDir: string
}

/** Copies a game with its monsters, and answers the id of the copy; null when there is no such game. */
export function copyPack({ userDir, builtInDir }: EditorFolders, from: string): string | null {
  // The id becomes part of file names, and the file that holds it may come from a stranger.
  if (!ID_PATTERN.test(from)) return null
  // Also what stands beside a file with a slip: from there the game goes on.
  const source = [userDir, builtInDir]
    .flatMap(readPacks)
    .find((found): found is ReadablePack => found.id === from)
  if (!source) return null
  const id = freeId({ userDir, builtInDir }, `${from}-mine`)
  const name = `${text(source.pack.name) || from} (my version)`
  writePackFile(packPath(userDir, id), packText({ ...source.pack, id, name, version: '0.1.0' }))
  const bestiary = bestiaryPath(dirname(source.file), from)
  if (existsSync(bestiary)) writePackFile(bestiaryPath(userDir, id), readFileSync(bestiary))
  return id
}

/** A file may hold another id than its name says, or a slip that hides its id. It is somebody's work all the same. */
function freeId({ userDir, builtInDir }: EditorFolders, wanted: string): string {
  const ids = idsIn(userDir, builtInDir)
  const isTaken = (id: string) =>
    ids.has(id) || existsSync(packPath(userDir, id)) || existsSync(bestiaryPath(userDir, id))
  let id = wanted
  for (let count = 2; isTaken(id); count++) id = `${wanted}-${count}`
  return id
}
