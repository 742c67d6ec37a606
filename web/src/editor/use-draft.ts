// A game system of one's own while somebody edits it: read from its file, changed here, and written back by a save.
import { useCallback, useEffect, useState } from 'react'
import { same } from '../../../engine/same.ts'
import { type DraftProblem, markOf, type PackDraft } from '../../../protocol/index.ts'
import { askEditor } from '../stored/editor-key.ts'
import type { Edit, Form } from './form/entries.ts'
import { postDraft } from './post-draft.ts'

const NOT_OPENED = 'That game couldn’t be opened.'
/** What became of a save. */
interface Note {
  words: string
  isSaved: boolean
}

const NO_KEYS: ReadonlySet<string> = new Set()

export function useDraft(id: string) {
  const [form, setForm] = useState<Form | null>(null)
  const [saved, setSaved] = useState<PackDraft | null>(null)
  const [loadError, setLoadError] = useState('')
  const [saving, setSaving] = useState(false)
  const [note, setNote] = useState<Note | null>(null)

  useEffect(() => {
    let wanted = true
    load(id).then(
      (draft) => {
        if (!wanted) return
        setForm({ draft, fresh: NO_KEYS })
        setSaved(draft)
      },
      ({ message }: Error) => wanted && setLoadError(message),
    )
    return () => {
      wanted = false
    }
  }, [id])

  const change = useCallback((edit: Edit) => {
    setNote(null)
    setForm((now) => now && edit(now))
  }, [])

  /** Answers what the server finds wrong with a game that it doesn't take. */
  async function save(): Promise<DraftProblem[] | null> {
    if (!form) return null
    const { draft, fresh } = form
    setSaving(true)
    // What is on its way to the file has the key that it keeps there. Keys that are added meanwhile stay fresh.
    setForm((now) => now && { ...now, fresh: NO_KEYS })
    const asked = { pack: draft, originalId: id }
    let answer = await postDraft('/api/editor/save', { ...asked, was: markOf(saved) })
    if (answer?.status === 409 && confirm(`${answer.error} Save yours in its place?`)) {
      answer = await postDraft('/api/editor/save', asked)
    }
    setSaving(false)
    if (answer?.ok) {
      setSaved(draft)
      setNote({ words: 'Saved — any game you’re hosting has the new rules now.', isSaved: true })
      return null
    }
    setForm((now) => now && { ...now, fresh: new Set([...fresh, ...now.fresh]) })
    setNote({ words: answer?.error ?? 'That didn’t save.', isSaved: false })
    return answer?.problems ?? null
  }

  return {
    form,
    loadError,
    // What was changed back by hand is as it was.
    changed: form !== null && !same(form.draft, saved),
    change,
    save,
    saving,
    note,
  }
}

async function load(id: string): Promise<PackDraft> {
  const answer = await askEditor(`/api/editor/pack/${encodeURIComponent(id)}`).catch(() => null)
  const { pack, error }: { pack?: PackDraft; error?: string } =
    (await answer?.json().catch(() => null)) ?? {}
  if (!answer?.ok || !pack) throw new Error(error ?? NOT_OPENED)
  return pack
}
