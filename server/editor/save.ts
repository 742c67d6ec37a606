import { existsSync } from 'node:fs'
import { isRecord, text } from '../../ground/input/read.ts'
import { refuseName } from '../../ground/language/language.ts'
import {
  faultOf,
  findPack,
  packPath,
  packText,
  writePackFile,
} from '../../ground/packs/pack-files.ts'
import { type DraftProblem, markOf, type ServiceRefusal } from '../../protocol/index.ts'
import type { EditorFolders } from './copy.ts'
import type { Judge } from './judge.ts'

type Saved = { ok: true; problems: DraftProblem[] }
type Refused = ServiceRefusal & { ok?: false; problems?: DraftProblem[] }

/**
 * Puts a draft in the place of its file, when it works. Only a working game is ever written, and over nobody's work of
 * which its page knows nothing: `was` is the mark of what it opened, empty for whoever doesn't say.
 */
export function savePack(
  { userDir, builtInDir }: EditorFolders,
  judge: Judge,
  draft: unknown,
  id: string,
  was: string,
): Saved | Refused {
  if (!isRecord(draft)) return { error: 'Nothing to save.' }
  // Tables remember their game by its id, and characters are stored under it.
  if (draft.id !== id) {
    return { error: 'A game’s id can’t change once it exists. Make a copy instead.' }
  }
  const old = findPack(userDir, id)
  if (!old) {
    const error = 'That game isn’t one of yours.'
    return refuseBroken(userDir, id) ?? { status: 404, error }
  }
  if (was && was !== markOf(old.pack)) {
    const error = 'This game was changed elsewhere since you opened it, so nothing was saved.'
    return { status: 409, error }
  }
  const error = refuseName(text(draft.name), 'That game name')
  if (error) {
    const problems: DraftProblem[] = [{ path: 'name', severity: 'error', message: error }]
    return { status: 422, ok: false, error, problems }
  }
  const { ok, problems } = judge(draft)
  if (!ok) {
    const error = 'Fix the marked boxes first — nothing was saved.'
    return { status: 422, ok: false, error, problems }
  }
  if (existsSync(packPath(builtInDir, id))) {
    const error = `“${id}” is the id of a game that comes with Quorvell, so no table would find yours. Make a copy instead.`
    return { error }
  }
  writePackFile(old.file, packText(draft))
  return { ok: true, problems }
}

/** Null unless somebody’s own game has a file that can't be read. */
export function refuseBroken(userDir: string, id: string): ServiceRefusal | null {
  const fault = faultOf(userDir, id)
  if (fault === null) return null
  return {
    status: 422,
    error: `This game’s file can’t be read as it is (${fault}). Fix it from the Game systems panel, or make a new one.`,
  }
}
