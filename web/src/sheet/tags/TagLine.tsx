import { useRef } from 'react'
import type { SheetTag, StoredTag } from '../../../../engine/types.ts'
import { CheckBox } from '../../ui/CheckBox.tsx'
import { LoneTick } from '../fields/Tick.tsx'
import type { PackListFile } from '../pack-file.ts'
import { switchDice, switchTag } from './stored-tags.ts'
import { TagEditor } from './TagEditor.tsx'
import { tagEffectText } from './tag-text.ts'

/** One tag of a row: what it does in words, and what it is. */
export function TagLine({
  tag,
  stored = {},
  list,
  targets,
  isEditing,
  isUnfolded,
  onEdit,
  onUnfold,
  onChange,
  onRemove,
}: {
  tag: SheetTag
  stored: StoredTag | undefined
  list: PackListFile
  targets: readonly string[] | undefined
  isEditing: boolean
  isUnfolded: boolean
  onEdit: () => void
  onUnfold: () => void
  onChange: (tag: StoredTag) => void
  onRemove: () => void
}) {
  const { name, note, dice, diceWhen, group, description } = tag
  const effect = tagEffectText(tag, list)
  const editButton = useRef<HTMLButtonElement>(null)
  return (
    <div className="row-tag" data-off={!tag.on || undefined}>
      <div className="row-tag-head">
        <LoneTick
          aria-label={`${name} is in effect`}
          title="In effect"
          checked={tag.on}
          onChange={(on) => onChange(switchTag(stored, on))}
        />
        <b>{name}</b>
        {note && <span>{note}</span>}
        {effect && <span className="row-tag-effect">{effect}</span>}
        {dice && diceWhen && (
          <div title="Add these dice to damage rolls right now">
            <CheckBox
              label={diceWhen}
              checked={tag.diceOn}
              onChange={(on) => onChange(switchDice(stored, on))}
            />
          </div>
        )}
        <small>{group}</small>
        <button
          ref={editButton}
          type="button"
          className="row-tag-edit"
          aria-label={`Edit ${name}`}
          aria-expanded={isEditing}
          onClick={onEdit}
        >
          ✎
        </button>
      </div>
      {description && (
        <button
          type="button"
          className="row-tag-text"
          aria-expanded={isUnfolded}
          title={isUnfolded ? undefined : 'Show all'}
          onClick={onUnfold}
        >
          <span>{description}</span>
        </button>
      )}
      {isEditing && (
        <TagEditor
          tag={tag}
          targets={targets}
          onChange={(changes) => onChange({ ...stored, ...changes })}
          onRemove={onRemove}
          onDone={() => {
            editButton.current?.focus()
            onEdit()
          }}
        />
      )}
    </div>
  )
}
