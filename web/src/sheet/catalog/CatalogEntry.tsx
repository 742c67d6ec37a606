import { memo } from 'react'
import { Button } from '../../ui/Button.tsx'
import type { PackEntry } from '../pack-file.ts'
import { WhatIsButton } from '../WhatIsButton.tsx'
import type { Found } from './catalog-index.ts'
import { dragItem } from './item-drag.ts'

/** Drawn by the hundred, so only again when something in it changes. */
export const CatalogEntry = memo(function CatalogEntry({
  found: { entry, name, facts },
  catalog,
  isOwned,
  isAdded,
  hint,
  onPick,
  onRead,
}: {
  found: Found
  catalog: string
  isOwned: boolean
  isAdded: boolean
  hint: string | undefined
  /** Without it there is nothing to drag the entry to either. */
  onPick: ((entry: PackEntry) => void) | undefined
  onRead: (entry: PackEntry) => void
}) {
  return (
    <li
      className="catalog-entry"
      draggable={onPick !== undefined}
      title={onPick && hint}
      data-added={isAdded || undefined}
      onDragStart={(event) => dragItem(event, catalog, entry.key)}
    >
      {onPick && (
        <span className="catalog-grip" aria-hidden="true">
          ⋮⋮
        </span>
      )}
      <span className="catalog-name">
        <b>{name}</b>
        {isOwned && ' · have'}
        {facts && <small>{facts}</small>}
      </span>
      <WhatIsButton label={name} onOpen={() => onRead(entry)} />
      {onPick && (
        <Button size="small" onClick={() => onPick(entry)}>
          {isAdded ? 'Added' : 'Add'}
        </Button>
      )}
    </li>
  )
})
