import { entryOf } from '../labels.ts'
import type { PackFile, PackListFile } from '../pack-file.ts'

const ADDRESS = /^(?:https?:|data:|\/)/i

/** What an item card shows: a row of the character, or an entry of the book. */
export interface CardRow {
  /** The entry that a row comes from. */
  ref?: string | null
  values: Record<string, unknown>
}

/** A picture is named by a file of the game system, or by an address that is used as it is. */
export function pictureAddress(
  pack: PackFile,
  { catalog }: PackListFile,
  { ref, values }: CardRow,
): string | null {
  // A row has only what its list has columns for, and few lists have one for pictures.
  const { art, image } = { ...entryOf(pack, catalog, ref), ...values }
  const name = art || image
  if (typeof name !== 'string' || name === '') return null
  if (ADDRESS.test(name)) return name
  const [id, file] = [pack.id, name].map(encodeURIComponent)
  return id ? `/api/systems/${id}/assets/${file}` : null
}
