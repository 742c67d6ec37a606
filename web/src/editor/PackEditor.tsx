// One game system of one's own: a form beside the sheet that it makes.
import { useEffect, useId, useState } from 'react'
import { Button } from '../ui/Button.tsx'
import { LoneCard } from '../ui/LoneCard.tsx'
import { Tabs } from '../ui/Tabs.tsx'
import { useMedia } from '../ui/use-media.ts'
import { asText } from '../ui/use-typed.ts'
import { EditorBar } from './EditorBar.tsx'
import { PackForm } from './form/PackForm.tsx'
import { PreviewGuard } from './PreviewGuard.tsx'
import { SheetPreview } from './SheetPreview.tsx'
import { useCheck } from './use-check.ts'
import { useDraft } from './use-draft.ts'
import './PackEditor.css'

/** Where the form and the sheet don't fit beside each other. */
const NARROW = '(max-width: 900px)'
const TABS = [
  { key: 'form', name: 'The rules' },
  { key: 'sheet', name: 'The sheet' },
] as const

export function PackEditor({
  id,
  functions,
  onBack,
}: {
  id: string
  functions: readonly string[]
  onBack: () => void
}) {
  const { form, loadError, changed, change, save, saving, note } = useDraft(id)
  const { checked, preview, character, play, refuse } = useCheck(form?.draft ?? null)
  const [shown, setShown] = useState<'form' | 'sheet'>('form')
  const isNarrow = useMedia(NARROW)
  const body = useId()

  useEffect(() => {
    if (!changed) return
    const ask = (event: BeforeUnloadEvent) => event.preventDefault()
    window.addEventListener('beforeunload', ask)
    return () => window.removeEventListener('beforeunload', ask)
  }, [changed])

  if (loadError) {
    return (
      <LoneCard>
        <p role="alert">{loadError}</p>
        <Button onClick={onBack}>Back to your games</Button>
      </LoneCard>
    )
  }
  if (!form) return <p className="editor-waiting hint">Opening…</p>

  const isWorking = checked !== null && !checked.failed && checked.errors.length === 0
  const hides = (part: 'form' | 'sheet') => isNarrow && shown !== part
  return (
    <div className="editor">
      <EditorBar
        title={asText(form.draft.name) || id}
        checked={checked}
        changed={changed}
        saving={saving}
        onBack={() => {
          if (!changed || confirm('Leave without saving your changes?')) onBack()
        }}
        onSave={async () => {
          const problems = await save()
          if (problems) refuse(problems)
        }}
      />
      {isNarrow && (
        <Tabs label="What you see" tabs={TABS} selected={shown} panel={body} onSelect={setShown} />
      )}
      <div id={body} className="editor-body">
        {note && (
          <p className="editor-note" role="status" data-saved={note.isSaved || undefined}>
            {note.words}
          </p>
        )}
        <main hidden={hides('form')}>
          <PackForm
            form={form}
            change={change}
            errors={checked?.errors ?? []}
            functions={functions}
          />
        </main>
        <section
          className="editor-preview"
          aria-labelledby={`${body}-preview`}
          hidden={hides('sheet')}
        >
          <h2 id={`${body}-preview`} className="name">
            What a character sheet looks like
          </h2>
          <p className="hint">
            {checked && !isWorking && preview
              ? 'Showing the last version that worked — fix the marked boxes to see your change.'
              : 'Try it: change the numbers on the sheet and watch everything work itself out.'}
          </p>
          <PreviewGuard resetKey={preview?.pack}>
            {preview && character ? (
              <SheetPreview {...preview} character={character} onChange={play} />
            ) : (
              <p className="hint">Drawing it…</p>
            )}
          </PreviewGuard>
        </section>
      </div>
    </div>
  )
}
