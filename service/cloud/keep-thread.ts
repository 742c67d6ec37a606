// Runs in a thread of its own: reads what a page sent, and writes the game in it down, sealed. A large one would
// hold up every table for most of a second.
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { parentPort, workerData } from 'node:worker_threads'
import { isRecord, record, text } from '../../ground/input/read.ts'
import { Secrets } from '../../ground/secrets/secrets.ts'
import type { CloudFile, ServiceRefusal } from '../../protocol/index.ts'

export interface KeepOrder {
  /** JSON with the backup's text in it, as it was sent. */
  body: Uint8Array
  maxBytes: number
  format: string
  /** Where it is written; without a place the text is answered. */
  to: { path: string; key: Uint8Array } | null
}

export type Kept = Pick<CloudFile, 'tableId' | 'name' | 'bytes'> & { text: Uint8Array | null }

const MAX_NAME = 80

const order: KeepOrder = workerData
parentPort?.postMessage(keep(order))

function keep({ body, maxBytes, format, to }: KeepOrder): Kept | ServiceRefusal {
  const sent = parsed(Buffer.from(body.buffer, body.byteOffset, body.length).toString())
  if (sent === undefined) return { error: 'That request could not be read.' }
  const { backup } = record(sent)
  const whole = typeof backup === 'string' ? backup : ''
  const bytes = Buffer.byteLength(whole)
  if (bytes > maxBytes) return { error: 'That game is too big to keep in the cloud.' }
  const held = parsed(whole)
  if (!isRecord(held) || held.format !== format || !held.table) {
    return { error: 'That isn’t a Quorvell backup.' }
  }
  const table = record(held.table)
  const tableId = text(table.id, MAX_NAME)
  const name = (text(table.name) || tableId || 'A game')
    .replace(/[\u0000-\u001f<>]/g, '')
    .slice(0, MAX_NAME)
  if (to) write(to.path, new Secrets(Buffer.from(to.key)).encrypt(whole))
  return { tableId, name, bytes, text: to ? null : Buffer.from(whole) }
}

function write(path: string, sealed: string): void {
  mkdirSync(dirname(path), { recursive: true })
  try {
    writeFileSync(path, sealed, { mode: 0o600, flush: true })
  } catch (fault) {
    rmSync(path, { force: true })
    throw fault
  }
}

function parsed(json: string): unknown {
  try {
    return JSON.parse(json)
  } catch {
    return undefined
  }
}
