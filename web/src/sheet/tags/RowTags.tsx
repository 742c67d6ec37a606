import { useEffect, useMemo, useRef, useState } from 'react'
import { USUAL_MAX_TAGS } from '../../../../engine/terms.ts'
import type { SheetRow, StoredRow, StoredTag } from '../../../../engine/types.ts'
import { Button } from '../../ui/Button.tsx'
import { catalogOf } from '../labels.ts'
import { useInStep } from '../list/use-in-step.ts'
import type { PackFile, PackListFile } from '../pack-file.ts'
import { newestTag, storedTags } from './stored-tags.ts'
import { TagLine } from './TagLine.tsx'
import { TagPicker } from './TagPicker.tsx'
import './RowTags.css'

/** What a thing has beside its own numbers: a sword's +1, a spear that can be thrown. */
export function RowTags({
  pack,
  list,
  tags: { catalog, max, bonusTargets },
  row,
  stored,
  setTags,
}: {
  pack: PackFile
  list: PackListFile
  tags: NonNullable<PackListFile['tags']>
  row: SheetRow
  stored: StoredRow | undefined
  setTags: (tags: readonly StoredTag[]) => void
}) {
  const own = useMemo(
    () => storedTags(pack, catalog, stored, row.tags),
    [pack, catalog, stored, row.tags],
  )
  const { rows, held, onRemoved } = useInStep(row.tags, own)
  /** Ids of tags. */
  const [editing, setEditing] = useState<number | null>(null)
  const [unfolded, setUnfolded] = useState<number | null>(null)
  const [picking, setPicking] = useState(false)
  const addButton = useRef<HTMLButtonElement>(null)
  const wasPicking = useRef(false)
  useEffect(() => {
    if (wasPicking.current && !picking) addButton.current?.focus()
    wasPicking.current = picking
  }, [picking])
  const flip = (id: number) => (open: number | null) => (open === id ? null : id)
  return (
    <fieldset className="row-tags" disabled={held}>
      {rows.map(({ id, shown, place }) => (
        <TagLine
          key={id}
          tag={newestTag(shown, own[place])}
          stored={own[place]}
          list={list}
          targets={bonusTargets}
          isEditing={editing === id}
          isUnfolded={unfolded === id}
          onEdit={() => setEditing(flip(id))}
          onUnfold={() => setUnfolded(flip(id))}
          onChange={(tag) => setTags(own.with(place, tag))}
          onRemove={() => {
            addButton.current?.focus()
            onRemoved(place)
            setTags(own.toSpliced(place, 1))
          }}
        />
      ))}
      {picking ? (
        <TagPicker
          entries={catalogOf(pack, catalog)}
          onPick={(tag) => {
            setTags([...own, tag])
            setPicking(false)
          }}
          onCancel={() => setPicking(false)}
        />
      ) : (
        <Button
          ref={addButton}
          look="quiet"
          size="small"
          disabled={rows.length >= (max || USUAL_MAX_TAGS)}
          onClick={() => setPicking(true)}
        >
          + Tag
        </Button>
      )}
    </fieldset>
  )
}
