import { Button } from '../ui/Button.tsx'
import type { Checked } from './use-check.ts'

export function EditorBar({
  title,
  checked,
  changed,
  saving,
  onBack,
  onSave,
}: {
  title: string
  checked: Checked | null
  changed: boolean
  saving: boolean
  onBack: () => void
  onSave: () => void
}) {
  const [look, words] = statusOf(checked, changed)
  return (
    <header className="editor-bar">
      <Button look="quiet" onClick={onBack}>
        ← Your games
      </Button>
      <h1 className="name">{title}</h1>
      <p className="editor-status" role="status" data-look={look}>
        {words}
      </p>
      <Button
        look="main"
        off={saving}
        disabled={!changed || checked?.failed || (checked?.errors.length ?? 0) > 0}
        onClick={onSave}
      >
        {saving ? 'Saving…' : 'Save'}
      </Button>
    </header>
  )
}

type Status = [look: 'waits' | 'works' | 'broken', words: string]

function statusOf(checked: Checked | null, changed: boolean): Status {
  if (!checked) return ['waits', 'Checking…']
  if (checked.failed) return ['broken', 'Couldn’t check it just now — is the app still running?']
  const count = checked.errors.length
  if (count > 0) return ['broken', count === 1 ? '1 thing to fix' : `${count} things to fix`]
  return changed ? ['waits', 'Works — not saved yet'] : ['works', 'Saved and working']
}
