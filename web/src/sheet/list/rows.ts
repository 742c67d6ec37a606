// What a player changes about the rows of a list. Each function is handed a copy of the character to change.
import { USUAL_MAX_ROWS } from '../../../../engine/terms.ts'
import type { Character, StoredRow } from '../../../../engine/types.ts'
import type { PackEntry, PackListFile } from '../pack-file.ts'

export function isFull({ maxRows }: PackListFile, rows: readonly StoredRow[] | undefined): boolean {
  return (rows?.length ?? 0) >= (maxRows || USUAL_MAX_ROWS)
}

export function addRow(character: Character, list: PackListFile, row: StoredRow): void {
  const rows = character.lists[list.key] ?? []
  if (!isFull(list, rows)) character.lists[list.key] = [...rows, row]
}

/** A second copy of a thing that is counted goes on top of the first. Answers whether there was room for it. */
export function addEntry(character: Character, list: PackListFile, entry: PackEntry): boolean {
  const rows = character.lists[list.key]
  if (isFull(list, rows)) return false
  const counted = list.columns.find(({ key, type }) => key === 'quantity' && type === 'number')
  const owned = counted && rows?.find(({ ref }) => ref === entry.key)
  if (!owned) {
    addRow(character, list, { ref: entry.key })
    return true
  }
  // A row that says nothing has as many as its entry: a bundle of twenty arrows and one more are twenty-one.
  const had = [owned.quantity ?? entry.quantity, counted.default].find(isSome) ?? 1
  owned.quantity = had + 1
  return true
}

const isSome = (count: unknown): count is number => typeof count === 'number' && count > 0
