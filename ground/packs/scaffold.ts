// Makes a game system of somebody's own. It is proved before it is written, and never written over another.
import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { cutText } from '../../engine/character/text.ts'
import { formatProblems, loadPackFile, PackError } from '../../engine/index.ts'
import type { Pack } from '../../engine/types.ts'
import { MAX_SYSTEM_NAME } from '../../protocol/index.ts'
import { idsIn, packPath, packText, writePackFile } from './pack-files.ts'
import { template } from './template.ts'

const MAX_ID = 48

/** A refusal in a sentence for whoever named the game. */
export class ScaffoldError extends Error {
  override readonly name = 'ScaffoldError'
  /** Another game has the name already. */
  readonly taken: boolean

  constructor(message: string, { taken = false } = {}) {
    super(message)
    this.taken = taken
  }
}

/** Windows opens no file of such a name. */
const DEVICE = /^(con|prn|aux|nul|(com|lpt)\d)$/

/** A game's id and the name of its file; empty when nothing of the name can stand in either. */
export function slugFor(name: string): string {
  const slug = name
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .slice(0, MAX_ID)
    .replace(/^-|-$/g, '')
  return DEVICE.test(slug) ? `${slug}-game` : slug
}

interface Folders {
  /** Where the game is written. */
  dir: string
  /** The games that come with the program. The server lets nobody take their ids. */
  builtInDir: string
}

/** Answers the new file and its game. Throws a `ScaffoldError` when there can be none by this name. */
export function scaffold(
  name: string,
  { pool = false, dir, builtInDir }: Folders & { pool?: boolean },
): { file: string; pack: Pack } {
  if (!dir) throw new Error('scaffold() needs a folder to write into.')
  const id = slugFor(name)
  if (!id) throw new ScaffoldError('Give the game a name.')
  const file = packPath(dir, id)
  if (existsSync(file)) {
    const message = `${basename(file)} already exists. Pick another name, or edit that one.`
    throw new ScaffoldError(message, { taken: true })
  }
  if (idsIn(dir, builtInDir).has(id)) {
    const message = `A game system with the id "${id}" already exists. Pick another name.`
    throw new ScaffoldError(message, { taken: true })
  }
  const text = packText(template({ id, name: cutText(name.trim(), MAX_SYSTEM_NAME), pool }))
  const pack = proved(text, id)
  writePackFile(file, text)
  return { file, pack: { ...pack, sourcePath: file } }
}

/** Loads the text as the server will: from a file. */
function proved(text: string, id: string): Pack {
  const scratch = mkdtempSync(join(tmpdir(), 'quor-newpack-'))
  try {
    const file = packPath(scratch, id)
    writeFileSync(file, text)
    return loadPackFile(file)
  } catch (fault) {
    if (!(fault instanceof PackError)) throw fault
    throw new ScaffoldError(
      `The starting template no longer loads — the pack format has moved on. Nothing was written.\n${formatProblems(fault.problems)}`,
    )
  } finally {
    rmSync(scratch, { recursive: true, force: true })
  }
}
