/*
 * Tracks whether a catalog item hovers over a list and, on a drop, looks up the matching entry and
 * hands it to the caller.
 */
import { type DragEvent, useState } from 'react'
import { carriesItem, droppedItem } from '../catalog/item-drag.ts'
import type { PackEntry, PackListFile } from '../pack-file.ts'

/** Takes what is dragged out of the list's catalog. Entries of another one are caught, and do nothing. */
export function useDropTarget(
  { catalog }: PackListFile,
  items: readonly PackEntry[],
  onDrop: (entry: PackEntry) => void,
) {
  const [isOver, setIsOver] = useState(false)
  return {
    'data-drop': isOver || undefined,
    onDragOver(event: DragEvent) {
      if (!carriesItem(event)) return
      // Without this the browser refuses the drop, and onDrop never runs.
      event.preventDefault()
      event.dataTransfer.dropEffect = 'copy'
      setIsOver(true)
    },
    onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
      // Moving onto a child element fires a leave too; the highlight must outlast that.
      const inside = relatedTarget instanceof Node && currentTarget.contains(relatedTarget)
      if (!inside) setIsOver(false)
    },
    onDrop(event: DragEvent) {
      setIsOver(false)
      const item = droppedItem(event)
      if (!item) return
      // Comes before the catalog check, so an item of another catalog is swallowed here.
      event.preventDefault()
      const entry = items.find(({ key }) => key === item.key)
      if (entry && item.catalog === catalog) onDrop(entry)
    },
  }
}
