// Runs in a thread of its own: reads a backup and writes its table down. A long campaign would hold up every other
// table meanwhile.
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { parentPort, workerData } from 'node:worker_threads'
import { fileFor } from '../../ground/files/file-names.ts'
import { isRecord, record, text } from '../../ground/input/read.ts'
import type { SeatToken, TableId } from '../../protocol/index.ts'
import { hostOf } from '../tables/seats.ts'
import { importTable } from './backup.ts'
import { serialise } from './serialise.ts'

export interface RestoreOrder {
  body: Uint8Array
  /** Another than the backup's. */
  name: string | null
  /** Whose games it counts among, until its GM sits down there. */
  accountId: string | null
  /** Of whoever brings it back, for the host's seat; null for a page that sent none. */
  host: SeatToken | null
  tablesDir: string
}

export interface Restored {
  ok: true
  id: TableId
  name: string
  systemId: string | null
  seats: number
  /** The table that the backup was taken from. */
  from: TableId
  images: string[]
  cut: string[]
  /** The table's file, which isn't in its place yet. */
  unfinished: string
}

export type NotRestored = Extract<ReturnType<typeof importTable>, { ok: false }>

const order: RestoreOrder = workerData
parentPort?.postMessage(restore(order))

function restore({
  body,
  name,
  accountId,
  host: token,
  tablesDir,
}: RestoreOrder): Restored | NotRestored {
  const backup = parsed(body)
  if (!isRecord(backup)) {
    const error = 'That file isn’t readable — it should be the .quorvell.json you downloaded.'
    return { ok: false, error }
  }
  const imported = importTable(backup, { name, host: token })
  if (!imported.ok) return imported
  const { room, images, cut } = imported
  const host = hostOf(room)
  if (host) host.accountId = accountId
  const unfinished = `${fileFor(tablesDir, room.id)}.${process.pid}.tmp`
  mkdirSync(tablesDir, { recursive: true })
  try {
    writeFileSync(unfinished, JSON.stringify(serialise(room), null, 1), { flush: true })
  } catch (fault) {
    rmSync(unfinished, { force: true })
    throw fault
  }
  const { id, systemId, seats } = room
  const from = text(record(backup.table).id)
  const table = { id, name: room.name, systemId, seats: seats.size, from, images, cut }
  return { ok: true, ...table, unfinished }
}

function parsed(body: Uint8Array): unknown {
  try {
    return JSON.parse(new TextDecoder().decode(body))
  } catch {
    return null
  }
}
