// The system editor's half on the server: it moves games between the disk, the rules engine and a form. Whether a
// game works is the engine's judgement, and nothing here knows any particular one.
import { setImmediate as nextTurn } from 'node:timers/promises'
import type { Express } from 'express'
import { FUNCTION_NAMES } from '../../engine/terms.ts'
import { whenFree } from '../../ground/files/held.ts'
import { jsonRoutes } from '../../ground/http/json-routes.ts'
import { text } from '../../ground/input/read.ts'
import { refuseName } from '../../ground/language/language.ts'
import { findPack, type PackFile, readPacks, stemOf } from '../../ground/packs/pack-files.ts'
import { ScaffoldError, scaffold } from '../../ground/packs/scaffold.ts'
import type { Reloaded } from '../../play/packs/registry.ts'
import type { PackListItem } from '../../protocol/index.ts'
import { copyPack, type EditorFolders } from './copy.ts'
import { guard, type MayEdit } from './guard.ts'
import { makeJudge } from './judge.ts'
import { refuseBroken, savePack } from './save.ts'

/** In bytes. A copy of the largest installed game is about one megabyte. */
const MAX_PACK_BYTES = 5 * 1024 * 1024
/** The guard has asked whoever comes this far. */
const READ = { who: 'anyone' } as const
const SEND = { who: 'anyone', maxBody: MAX_PACK_BYTES } as const

interface Options extends EditorFolders {
  mayEdit: MayEdit
  reload(): Reloaded
  /** Tells those who play the game. */
  onSaved(reloaded: Reloaded): void
}

export function mountSystemEditor(app: Express, options: Options): void {
  const { userDir, builtInDir, mayEdit, reload, onSaved } = options
  const { get, post } = jsonRoutes(app, () => null)
  const judge = makeJudge()

  // Every page asks this one, before it offers the editor.
  get('/api/editor/allowed', READ, ({ request }) => {
    return { allowed: mayEdit(request), functions: FUNCTION_NAMES }
  })
  app.use('/api/editor', guard(mayEdit))

  get('/api/editor/packs', READ, () => ({
    yours: readPacks(userDir).map((pack) => listed(pack, 'yours')),
    builtIn: readPacks(builtInDir)
      .map((pack) => listed(pack, 'built-in'))
      .filter(({ readable }) => readable),
  }))

  get('/api/editor/pack/:id', READ, ({ request }) => {
    const id = text(request.params.id)
    const found = findPack(userDir, id)
    if (found) return { pack: found.pack }
    const error = 'That game isn’t one of yours. Make a copy of it to change it.'
    return refuseBroken(userDir, id) ?? { status: 404, error }
  })

  post('/api/editor/check', SEND, ({ pack, character }) => judge(pack, character))

  post('/api/editor/save', SEND, async ({ pack, originalId, was }) => {
    const saved = await whenFree(() => savePack(options, judge, pack, text(originalId), text(was)))
    if (!saved.ok) return saved
    // Both take their time with a large game, and live tables have their turn in between.
    await nextTurn()
    onSaved(reload())
    return { ...saved, savedAt: Date.now() }
  })

  post('/api/editor/new', SEND, ({ name, pool }) => {
    const typed = text(name)
    const error = refuseName(typed, 'That game name')
    if (error) return { error }
    try {
      const { pack } = scaffold(typed, { pool: pool === true, dir: userDir, builtInDir })
      reload()
      return { ok: true, id: pack.id }
    } catch (fault) {
      if (!(fault instanceof ScaffoldError)) throw fault
      return {
        error: fault.taken
          ? 'You already have a game with that name. Pick another name.'
          : fault.message,
      }
    }
  })

  post('/api/editor/copy', SEND, ({ id }) => {
    const copied = copyPack(options, text(id))
    if (copied === null) return { status: 404, error: 'No game with that id.' }
    reload()
    return { ok: true, id: copied }
  })
}

function listed(found: PackFile, source: PackListItem['source']): PackListItem {
  const { file, id } = found
  const name = (id !== null && text(found.pack.name)) || stemOf(found)
  return { file, source, id, name, readable: id !== null }
}
