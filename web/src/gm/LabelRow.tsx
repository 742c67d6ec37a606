import { memo, useState } from 'react'
import { MAX_LABEL } from '../../../protocol/index.ts'
import { Button } from '../ui/Button.tsx'

/** What the table calls one thing, beside the game system's word for it. */
export const LabelRow = memo(function LabelRow({
  labelKey,
  word,
  name,
  onRename,
}: {
  labelKey: string
  word: string
  /** Empty where the table has no name of its own. */
  name: string
  onRename: (key: string, name: string) => Promise<unknown>
}) {
  const [typed, setTyped] = useState<string | null>(null)
  async function commit() {
    if (typed !== null && typed.trim() !== name) await onRename(labelKey, typed.trim())
    // Unless somebody types again by now.
    setTyped((now) => (now === typed ? null : now))
  }
  return (
    <li>
      <span title={`The game system calls this “${word}”`}>{word}</span>
      <input
        className="input"
        aria-label={`What this table calls ${word}`}
        placeholder={word}
        maxLength={MAX_LABEL}
        autoComplete="off"
        value={typed ?? name}
        onChange={({ target }) => setTyped(target.value)}
        onBlur={commit}
        onKeyDown={({ key, currentTarget }) => {
          if (key === 'Enter') currentTarget.blur()
          if (key === 'Escape') setTyped(null)
        }}
      />
      {name && (
        <Button
          asks
          look="quiet"
          size="icon"
          aria-label={`Put “${word}” back`}
          title={`Put “${word}” back`}
          onClick={() => onRename(labelKey, '')}
        >
          ↺
        </Button>
      )}
    </li>
  )
})
