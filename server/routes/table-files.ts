import { join } from 'node:path'
import type { Express, Response } from 'express'
import { folderFor } from '../../ground/files/file-names.ts'
import { TABLES_DIR } from '../../ground/files/folders.ts'
import { sendFromDisk } from '../../ground/http/from-disk.ts'
import type { Core } from '../../play/core.ts'
import { imageRecord, mayBeShown } from '../../play/map/images.ts'
import { trackRecord } from '../../play/music/tracks.ts'
import type { Room } from '../../play/tables/room.ts'
import { sandboxed } from './sandboxed.ts'

/** The stored name changes with every upload. */
const FOR_A_YEAR = 'public, max-age=31536000, immutable'

/** A table's pictures and tracks. The name in the address is only compared, never made into a path. */
export function mountTableFiles(app: Express, core: Pick<Core, 'findRoom'>): void {
  app.get('/api/tables/:id/image/:file', (request, response) => {
    const room = core.findRoom(request.params.id)
    const record = room && imageRecord(room, request.params.file)
    const shown = record && mayBeShown(TABLES_DIR, room.id, record) ? record : null
    send(response, room, shown, 'No such image.')
  })

  app.get('/api/tables/:id/music/:file', (request, response) => {
    const room = core.findRoom(request.params.id)
    const record = room && trackRecord(room, request.params.file)
    send(response, room, record, 'No such track.')
  })
}

function send(
  response: Response,
  room: Room | null,
  record: { file: string; type: string } | null,
  refusal: string,
): void {
  const missing = () => response.status(404).type('text').send(refusal)
  if (!room || !record) {
    missing()
    return
  }
  const path = join(folderFor(TABLES_DIR, room.id), record.file)
  sendFromDisk(sandboxed(response, record.type, FOR_A_YEAR), path, missing)
}
