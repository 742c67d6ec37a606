import { renameSync, rmSync } from 'node:fs'
import { copyFile, link, mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import { fileFor, folderFor } from '../../ground/files/file-names.ts'
import { TABLES_DIR } from '../../ground/files/folders.ts'
import { whenFree } from '../../ground/files/held.ts'
import { askThread } from '../../ground/threads.ts'
import { hasImage } from '../map/images.ts'
import type { NotRestored, Restored, RestoreOrder } from './restore-thread.ts'

type Table = Omit<Restored, 'unfinished'>

/**
 * Saves the table of a backup as a new one; it is live from its first look-up. `refusalOf` is asked once it is
 * known what came, and nothing waits between its answer and the table. The bytes are gone afterwards.
 */
export async function restoreTable(
  body: Uint8Array,
  about: Pick<RestoreOrder, 'name' | 'accountId' | 'host'>,
  refusalOf: (table: Table) => string | null,
): Promise<Table | NotRestored> {
  const order: RestoreOrder = { ...about, body, tablesDir: TABLES_DIR }
  const restored = await askThread<Restored | NotRestored>(
    import.meta.url,
    './restore-thread',
    order,
    [body],
  )
  if (!restored.ok) return restored
  const { unfinished, ...table } = restored
  try {
    const error = await whenFree(() => {
      const refusal = refusalOf(table)
      if (!refusal) renameSync(unfinished, fileFor(TABLES_DIR, table.id))
      return refusal
    })
    if (error) return { ok: false, error }
  } finally {
    rmSync(unfinished, { force: true })
  }
  await bringPictures(table)
  return table
}

/** Those of the table that the backup was taken from, where it still lies here. */
async function bringPictures({ id, from, images }: Table): Promise<void> {
  const there = images.filter((file) => hasImage(TABLES_DIR, from, file))
  const [old, folder] = [folderFor(TABLES_DIR, from), folderFor(TABLES_DIR, id)]
  if (there.length > 0) await mkdir(folder, { recursive: true })
  for (const file of there) {
    const names = [join(old, file), join(folder, file)] as const
    // No picture is ever written anew, so both tables can have the same one, which takes no room. Not every disk knows
    // of that, and whoever brings the game back is told of what is missing.
    await link(...names)
      .catch(() => copyFile(...names))
      .catch(() => {})
  }
}
