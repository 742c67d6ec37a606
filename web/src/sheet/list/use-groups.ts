import { useMemo, useState } from 'react'
import type { SheetRow, StoredRow } from '../../../../engine/types.ts'
import type { PackListFile, SectionLayout } from '../pack-file.ts'
import { arrangeRows } from './order.ts'
import type { ListTraits } from './traits.ts'
import type { InStep } from './use-in-step.ts'

/**
 * The rows as a section shows them. The one that is being edited keeps its place until it is closed: a box that moves
 * while somebody types in it loses what is typed.
 */
export function useGroups(
  rows: InStep<SheetRow, StoredRow>['rows'],
  list: PackListFile,
  { only }: SectionLayout,
  { groupBy }: ListTraits,
  editing: number | null,
) {
  const [opened, setOpened] = useState<{ place: number; values: SheetRow['values'] } | null>(null)
  const edited = rows.find(({ place }) => place === editing)
  if (opened?.place !== edited?.place) {
    setOpened(edited ? { place: edited.place, values: edited.shown.values } : null)
  }
  return useMemo(() => {
    const placed = rows.map((row) => ({
      ...row,
      values: row.place === opened?.place ? opened.values : row.shown.values,
    }))
    return arrangeRows(placed, list, only, groupBy)
  }, [rows, opened, list, only, groupBy])
}
