// What proves that somebody may change the game systems of this computer. Its address proves nothing: through a tunnel
// that only passes bytes on, a stranger comes from here too. The key lasts, so that a bookmark goes on working.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { inAMoment } from '../files/held.ts'
import { replaceFile } from '../files/replace-file.ts'
import { reasonOf } from '../input/reason.ts'
import { newToken } from '../secrets/tokens.ts'

export const EDITOR_KEY_FILE = 'editor-key.txt'
const KEY = /^[\w-]{32,}$/

/** Null when no server has made one yet. */
export function readEditorKey(dataFolder: string): string | null {
  try {
    const key = inAMoment(() => readFileSync(join(dataFolder, EDITOR_KEY_FILE), 'utf8')).trim()
    return KEY.test(key) ? key : null
  } catch {
    return null
  }
}

export function editorKey(dataFolder: string): string {
  const kept = readEditorKey(dataFolder)
  if (kept) return kept
  const key = newToken(24)
  const file = join(dataFolder, EDITOR_KEY_FILE)
  try {
    replaceFile(file, `${key}\n`, { mode: 0o600 })
  } catch (fault) {
    // Unwritten, the key is good until the server stops.
    console.error(`  Could not write ${file}: ${reasonOf(fault)}`)
  }
  return key
}
