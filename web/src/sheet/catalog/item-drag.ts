// A catalog entry on its way from a catalog to a list.
import type { DragEvent } from 'react'

const ITEM_DRAG_TYPE = 'application/x-quorvell-item'

export function dragItem({ dataTransfer }: DragEvent, catalog: string, key: string): void {
  dataTransfer.effectAllowed = 'copy'
  dataTransfer.setData(ITEM_DRAG_TYPE, JSON.stringify({ catalog, key }))
}

export const carriesItem = ({ dataTransfer }: DragEvent): boolean =>
  dataTransfer.types.includes(ITEM_DRAG_TYPE)

/** What was dropped, or null when it is nothing that a catalog let go. */
export function droppedItem({
  dataTransfer,
}: DragEvent): { catalog: unknown; key: unknown } | null {
  try {
    const item: unknown = JSON.parse(dataTransfer.getData(ITEM_DRAG_TYPE))
    return typeof item === 'object' && item !== null && 'catalog' in item && 'key' in item
      ? { catalog: item.catalog, key: item.key }
      : null
  } catch {
    return null
  }
}
