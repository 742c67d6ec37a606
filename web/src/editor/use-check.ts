// What the server makes of a draft: its mistakes, or the sheet of a character who plays by it.
import { startTransition, useCallback, useEffect, useRef, useState } from 'react'
import type { Character } from '../../../engine/types.ts'
import type { DraftProblem, PackDraft, SeatSheet } from '../../../protocol/index.ts'
import type { PackFile } from '../sheet/pack-file.ts'
import { postDraft } from './post-draft.ts'
import { errorsOf } from './problems.ts'

const QUIET_MS = 350
/** Until a server that didn't answer is asked again. It may only be starting anew. */
const RETRY_MS = 2000

/** The last draft that worked, and the sheet it makes. */
export interface Preview {
  pack: PackFile
  sheet: SeatSheet
}

export interface Checked {
  /** Nobody answered, or not as they should. */
  failed: boolean
  errors: readonly DraftProblem[]
}

export function useCheck(draft: PackDraft | null) {
  const [checked, setChecked] = useState<Checked | null>(null)
  const [preview, setPreview] = useState<Preview | null>(null)
  /** Who the sheet is of, and how often somebody changed them on it. */
  const [{ character, changes }, setPlayed] = useState<{
    character: Character | null
    changes: number
  }>({ character: null, changes: 0 })
  /** What a save found wrong with this draft. It looks at more than a check does. */
  const refused = useRef<{ draft: PackDraft | null; errors?: Checked['errors'] }>({ draft })

  useEffect(() => {
    refused.current = { draft }
  }, [draft])

  // biome-ignore lint/correctness/useExhaustiveDependencies: the character of an answer needs no other check
  useEffect(() => {
    if (!draft) return
    let wanted = true
    const ask = async () => {
      // Nobody's character is made anew by each check, so that it has what the newest rules start with.
      const own = changes > 0 ? character : null
      const answer = await postDraft('/api/editor/check', { pack: draft, character: own })
      // What was changed since is asked about by itself.
      if (!wanted) return
      const failed = answer?.status !== 200 || typeof answer.ok !== 'boolean'
      if (failed) timer = setTimeout(ask, RETRY_MS)
      // Drawing a whole sheet waits for whoever types.
      startTransition(() => {
        if (failed) {
          setChecked({ failed: true, errors: [] })
          return
        }
        const found = errorsOf(answer.problems ?? [])
        setChecked({ failed: false, errors: refused.current.errors ?? found })
        if (!answer.ok || !answer.sheet || !isPackFile(draft)) return
        const { sheet, character: used = null } = answer
        setPreview({ pack: draft, sheet })
        setPlayed((now) => ({ ...now, character: used }))
      })
    }
    let timer = setTimeout(ask, QUIET_MS)
    return () => {
      wanted = false
      clearTimeout(timer)
    }
  }, [draft, changes])

  const play = useCallback(
    (change: (now: Character) => Character) =>
      setPlayed((now) =>
        now.character ? { character: change(now.character), changes: now.changes + 1 } : now,
      ),
    [],
  )
  /** Of the draft that was sent. What was changed since is judged by itself. */
  function refuse(problems: readonly DraftProblem[]): void {
    if (refused.current.draft !== draft) return
    const errors = errorsOf(problems)
    refused.current = { draft, errors }
    setChecked({ failed: false, errors })
  }
  return { checked, preview, character, play, refuse }
}

/** The server has read it already, so that a look is enough. */
function isPackFile(value: unknown): value is PackFile {
  return typeof value === 'object' && value !== null && 'id' in value && 'name' in value
}
