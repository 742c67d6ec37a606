import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'

/**
 * The folder that holds package.json, `systems` and `data`. Looked for upwards, because the compiled server lies
 * one folder deeper than its source.
 */
export const PROGRAM_FOLDER = findProgramFolder(dirname(fileURLToPath(import.meta.url)))

function findProgramFolder(folder: string): string {
  if (existsSync(join(folder, 'package.json'))) return folder
  const parent = dirname(folder)
  if (parent === folder)
    throw new Error('No package.json above the server: the program is incomplete.')
  return findProgramFolder(parent)
}
