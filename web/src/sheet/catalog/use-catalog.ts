import { useCallback, useMemo } from 'react'
import { catalogOf } from '../labels.ts'
import { addEntry, isFull } from '../list/rows.ts'
import type { PackEntry, PackListFile } from '../pack-file.ts'
import type { SheetContext } from '../types.ts'

/** What a list's catalog has, and how an entry of it becomes the character's. */
export function useCatalog(
  { pack, character, update }: Pick<SheetContext, 'pack' | 'character' | 'update'>,
  list: PackListFile,
) {
  const rows = character.lists[list.key]
  return {
    items: catalogOf(pack, list.catalog),
    owned: useMemo(() => new Set(rows?.map(({ ref }) => ref)), [rows]),
    full: isFull(list, rows),
    pick: useCallback(
      (entry: PackEntry) => {
        let added = false
        update((next) => {
          added = addEntry(next, list, entry)
        })
        return added
      },
      [update, list],
    ),
  }
}
