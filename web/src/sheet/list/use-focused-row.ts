import { useEffect } from 'react'
import type { SheetRow } from '../../../../engine/types.ts'
import { type FocusTarget, useFocus } from '../types.ts'

/** Where a tab shows one list twice, the first of them follows. */
const followed = new WeakSet<FocusTarget>()

/** Opens the row that a link in the chat leads to. */
export function useFocusedRow(
  list: string,
  rows: readonly SheetRow[],
  open: (row: SheetRow) => void,
): void {
  const { focus, clearFocus } = useFocus()
  useEffect(() => {
    if (focus?.kind !== 'row' || focus.list !== list || followed.has(focus)) return
    followed.add(focus)
    const row = rows.find(({ index }) => index === focus.index)
    if (row) open(row)
    clearFocus()
  }, [focus, clearFocus, list, rows, open])
}
