// What a table's files are called. A table id is whatever somebody typed, so a readable part of it is joined
// with a hash: "Dragon Keep" and "dragon-keep" are two tables.
import { createHash } from 'node:crypto'
import { join } from 'node:path'
import type { TableId } from '../../protocol/index.ts'

const MAX_SLUG = 40

function stem(id: TableId): string {
  const slug = id
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '')
    .slice(0, MAX_SLUG)
  const hash = createHash('sha256').update(id).digest('hex').slice(0, 8)
  return `${slug || 'table'}-${hash}`
}

export function fileFor(tablesDir: string, id: TableId): string {
  return join(tablesDir, `${stem(id)}.json`)
}

/** Beside the save: the table's pictures and tracks. */
export function folderFor(tablesDir: string, id: TableId): string {
  return join(tablesDir, `${stem(id)}.files`)
}
