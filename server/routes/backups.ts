// A GM takes a copy of the whole table away, and brings it back as a new table beside whatever there is.
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type { Express, Request } from 'express'
import { folderFor } from '../../ground/files/file-names.ts'
import { TABLES_DIR } from '../../ground/files/folders.ts'
import { rawBody } from '../../ground/http/bodies.ts'
import { sameSiteOnly } from '../../ground/http/security.ts'
import { isRecord, text } from '../../ground/input/read.ts'
import { refuse as refuseWord } from '../../ground/language/language.ts'
import { hourly } from '../../ground/limits/by-address.ts'
import type { Core } from '../../play/core.ts'
import { refuseHost } from '../../play/seating/join.ts'
import { exportTable, importTable } from '../../play/store/backup.ts'
import { seatOf } from '../../play/tables/seat-keys.ts'

export const RESTORE_PATH = '/api/tables/restore'
const MAX_BACKUP = '8mb'

export function mountBackups(app: Express, core: Core, version: string): void {
  app.get('/api/tables/:id/backup', (request, response) => {
    const room = core.findRoom(request.params.id)
    if (!room) {
      response.status(404).json({ error: 'No such table.' })
      return
    }
    if (!seatOf(room, text(request.headers['x-seat-token']))?.isGM) {
      response.status(403).json({ error: 'Only the GM can take a copy of the table.' })
      return
    }
    const day = new Date().toISOString().slice(0, 10)
    response
      .set({
        'Content-Type': 'application/json',
        'Content-Disposition': `attachment; filename="${slug(room.name || room.id)}-${day}.quorvell.json"`,
        'Cache-Control': 'no-store',
      })
      .send(JSON.stringify(exportTable(room, { appVersion: version }), null, 2))
  })

  app.post(
    RESTORE_PATH,
    // Without this, any page a host reads could fill the server with tables.
    sameSiteOnly,
    hourly(20, 'Many games were brought back from your network. Wait an hour, then try again.'),
    rawBody(MAX_BACKUP),
    (request, response) => {
      const restored = restore(core, request)
      response.status('error' in restored ? 400 : 200).json(restored)
    },
  )
}

function slug(name: string): string {
  const plain = name.toLowerCase().replace(/[^a-z0-9]+/g, '-')
  return plain.replace(/^-+|-+$/g, '').slice(0, 40) || 'table'
}

function restore(core: Core, request: Request): object {
  const backup = parse(request.body)
  if (!backup) {
    return {
      error: 'That file isn’t readable — it should be the .quorvell.json you downloaded.',
    }
  }
  const account = core.accounts.accountFromRequest(request)
  const refused = refuseHost(core, { account })
  if (refused) return { error: refused.error.message }
  const name = decoded(text(request.headers['x-table-name']))
  const imported = importTable(backup, { name: name || null })
  if (!imported.ok) return { error: imported.error }
  const { room, images } = imported
  const refusedName = refuseWord(room.name, 'That game name')
  if (refusedName) return { error: refusedName }
  if (!core.packFor(room.systemId)) {
    return {
      error: `That game used the system "${room.systemId}", which isn't installed here. Install it first, or the sheets won't open.`,
    }
  }
  // Counted among the games of whoever brought it back, until its GM sits down there.
  const host = core.hostOf(room)
  if (host && account) host.accountId = account.id
  core.rooms.set(room.id, room)
  core.saveTable(room)
  const folder = folderFor(TABLES_DIR, room.id)
  const missingImages = images.filter((file) => !existsSync(join(folder, file)))
  return {
    ok: true,
    id: room.id,
    name: room.name,
    seats: room.seats.size,
    missingImages,
    note:
      missingImages.length > 0
        ? 'The game is back. Its pictures were not in the file — add the maps and portraits again.'
        : 'The game is back.',
  }
}

function parse(body: unknown): Record<string, unknown> | null {
  if (!Buffer.isBuffer(body)) return null
  try {
    const read: unknown = JSON.parse(body.toString('utf8'))
    return isRecord(read) ? read : null
  } catch {
    return null
  }
}

function decoded(name: string): string {
  try {
    return decodeURIComponent(name)
  } catch {
    return name
  }
}
