import { useMemo, useState } from 'react'
import type { StoredTag } from '../../../../engine/types.ts'
import { Button } from '../../ui/Button.tsx'
import type { PackEntry } from '../pack-file.ts'
import { tagChoiceText } from './tag-text.ts'

export function TagPicker({
  entries,
  onPick,
  onCancel,
}: {
  entries: readonly PackEntry[]
  onPick: (tag: StoredTag) => void
  onCancel: () => void
}) {
  const [ref, setRef] = useState('')
  const groups = useMemo(
    () =>
      [...new Set(entries.map(groupOf))].map((name) => ({
        name,
        entries: entries.filter((entry) => groupOf(entry) === name),
      })),
    [entries],
  )
  return (
    <div className="tag-picker">
      <select
        // biome-ignore lint/a11y/noAutofocus: it was opened to choose from
        autoFocus
        className="input"
        aria-label="Tag to add"
        value={ref}
        onChange={({ target }) => setRef(target.value)}
      >
        <option value="">Choose a tag…</option>
        {groups.map((group) => (
          <optgroup key={group.name} label={group.name}>
            {group.entries.map((entry) => (
              <option key={entry.key} value={entry.key}>
                {tagChoiceText(entry)}
              </option>
            ))}
          </optgroup>
        ))}
      </select>
      <Button size="small" disabled={ref === ''} onClick={() => onPick({ ref })}>
        Add
      </Button>
      <Button size="small" onClick={() => onPick({ name: 'New Tag', dice: '', description: '' })}>
        Custom
      </Button>
      <Button look="quiet" size="small" onClick={onCancel}>
        Cancel
      </Button>
    </div>
  )
}

const groupOf = ({ group }: PackEntry) => group || 'Other'
