/*
 * Builds the one set of callbacks that the rows of a list share. The callbacks reach the sheet's
 * context through a ref, so a new context on each render doesn't make new callbacks; only a new
 * list key or section function does.
 */
import { useLayoutEffect, useMemo, useRef } from 'react'
import type { SheetRow, StoredRow, StoredTag } from '../../../../engine/types.ts'
import type { PackListFile } from '../pack-file.ts'
import type { SheetContext } from '../types.ts'

/** What a row can ask of its section. Never changes, so that a row is drawn again only for what it shows. */
export interface RowActions {
  change(place: number, column: string, value: unknown): void
  tag(place: number, tags: readonly StoredTag[]): void
  remove(place: number): void
  /** Opens the row's editor, or closes it. */
  edit(place: number): void
  read(row: SheetRow): void
  roll(row: SheetRow, roll: string): void
  act: SheetContext['act']
}

interface Section {
  edit(change: (open: number | null) => number | null): void
  read(row: SheetRow): void
  onRemoved(place: number): void
}

export function useRowActions(
  context: Pick<SheetContext, 'update' | 'roll' | 'act'>,
  { key }: PackListFile,
  { edit, read, onRemoved }: Section,
): RowActions {
  const latest = useRef(context)
  // Has no dependency list, so it runs after every render and the ref holds the newest context
  // before anybody can press.
  useLayoutEffect(() => {
    latest.current = context
  })
  return useMemo(() => {
    const changeRow = (place: number, change: (row: StoredRow) => void) =>
      latest.current.update(({ lists }) => {
        const row = lists[key]?.[place]
        // The place may no longer exist by the time the update runs; then nothing is changed.
        if (row) change(row)
      })
    return {
      change: (place, column, value) =>
        changeRow(place, (row) => {
          row[column] = value
        }),
      tag: (place, tags) =>
        changeRow(place, (row) => {
          row.tags = [...tags]
        }),
      remove(place) {
        onRemoved(place)
        // Removing a row shifts the places after it, so an open place could point at another row.
        // Any editor is closed, not just this row's.
        edit(() => null)
        latest.current.update(({ lists }) => lists[key]?.splice(place, 1))
      },
      edit: (place) => edit((open) => (open === place ? null : place)),
      read,
      roll: (row, roll) => latest.current.roll({ kind: 'list', list: key, row: row.index, roll }),
      act: (action, payload) => latest.current.act(action, payload),
    }
  }, [key, edit, read, onRemoved])
}
