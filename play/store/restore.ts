import { renameSync, rmSync } from 'node:fs'
import { fileFor } from '../../ground/files/file-names.ts'
import { TABLES_DIR } from '../../ground/files/folders.ts'
import { whenFree } from '../../ground/files/held.ts'
import { askThread } from '../../ground/threads.ts'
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
    return error ? { ok: false, error } : table
  } finally {
    rmSync(unfinished, { force: true })
  }
}
