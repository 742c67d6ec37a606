import type { Express } from 'express'
import { TABLES_DIR } from '../../ground/files/folders.ts'
import type { Core } from '../../play/core.ts'
import { imageRecord, mayBeShown, readImage } from '../../play/map/images.ts'
import { trackPath, trackRecord } from '../../play/music/tracks.ts'
import { sandboxed } from './sandboxed.ts'

/** The stored name changes with every upload. */
const FOR_A_YEAR = 'public, max-age=31536000, immutable'

/** A table's pictures and tracks. The name in the address is only compared, never made into a path. */
export function mountTableFiles(app: Express, core: Pick<Core, 'findRoom'>): void {
  app.get('/api/tables/:id/image/:file', (request, response) => {
    const room = core.findRoom(request.params.id)
    const record = room && imageRecord(room, request.params.file)
    const shown = record && mayBeShown(TABLES_DIR, room.id, record)
    const bytes = shown && readImage(TABLES_DIR, room.id, record)
    if (bytes) sandboxed(response, record.type, FOR_A_YEAR).send(bytes)
    else response.status(404).type('text').send('No such image.')
  })

  app.get('/api/tables/:id/music/:file', (request, response) => {
    const room = core.findRoom(request.params.id)
    const record = room && trackRecord(room, request.params.file)
    const missing = () => response.status(404).type('text').send('No such track.')
    if (!record) {
      missing()
      return
    }
    sandboxed(response, record.type, FOR_A_YEAR).sendFile(
      trackPath(TABLES_DIR, room.id, record),
      // The data folder may lie within a hidden one.
      { cacheControl: false, dotfiles: 'allow' },
      (fault) => {
        if (fault && !response.headersSent) {
          response.removeHeader('Cache-Control')
          missing()
        }
      },
    )
  })
}
