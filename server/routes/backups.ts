// A GM takes a copy of the whole table away, and brings it back as a new table beside whatever there is.
import type { Express, Request, Response } from 'express'
import { TABLES_DIR } from '../../ground/files/folders.ts'
import { rawBody } from '../../ground/http/bodies.ts'
import { sameSiteOnly } from '../../ground/http/same-site.ts'
import { text } from '../../ground/input/read.ts'
import { fitting, matching } from '../../ground/input/shape.ts'
import { refuseName } from '../../ground/language/language.ts'
import { hourly } from '../../ground/limits/by-address.ts'
import type { Core } from '../../play/core.ts'
import { hasImage } from '../../play/map/images.ts'
import { refuseHost } from '../../play/seating/join.ts'
import { exportTable } from '../../play/store/backup.ts'
import { restoreTable } from '../../play/store/restore.ts'
import type { Seat } from '../../play/tables/room.ts'
import { seatOf } from '../../play/tables/seat-keys.ts'
import { TOKEN_PATTERN } from '../../protocol/index.ts'
import { MAX_FILE } from '../../service/cloud/cloud.ts'

export const RESTORE_PATH = '/api/tables/restore'
const NOTHING = Buffer.alloc(0)

export function mountBackups(app: Express, core: Core, version: string): void {
  /** Whoever is being sent a copy. It may be large, and stays in memory until all of it is there. */
  const taking = new WeakMap<Seat, Response>()

  app.get('/api/tables/:id/backup', (request, response) => {
    const room = core.findRoom(request.params.id)
    if (!room) {
      response.status(404).json({ error: 'No such table.' })
      return
    }
    const seat = seatOf(room, text(request.headers['x-seat-token']))
    if (!seat?.isGM) {
      response.status(403).json({ error: 'Only the GM can take a copy of the table.' })
      return
    }
    // Whoever asks again waits for that one no more: it may be stuck.
    taking.get(seat)?.destroy()
    taking.set(seat, response)
    response.once('close', () => {
      if (taking.get(seat) === response) taking.delete(seat)
    })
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
    // Before a large backup is taken in, and again after it.
    (request, response, next) => {
      const error = refusalOf(core, request)
      if (error) response.status(400).json({ error })
      else next()
    },
    rawBody(MAX_FILE),
    async (request, response) => {
      const restored = await restore(core, request)
      response.status('error' in restored ? 400 : 200).json(restored)
    },
  )
}

function slug(name: string): string {
  const plain = name.toLowerCase().replace(/[^a-z0-9]+/g, '-')
  return plain.replace(/^-+|-+$/g, '').slice(0, 40) || 'table'
}

function refusalOf(core: Core, request: Request): string | null {
  const account = core.accounts.accountFromRequest(request)
  return refuseHost(core, { account })?.error.message ?? null
}

async function restore(core: Core, request: Request): Promise<object> {
  const { body }: { body: unknown } = request
  const account = core.accounts.accountFromRequest(request)
  const name = decoded(text(request.headers['x-table-name'])) || null
  const host = fitting(request.headers['x-seat-token'], matching(TOKEN_PATTERN))
  const about = { name, host, accountId: account?.id ?? null }
  const restored = await restoreTable(Buffer.isBuffer(body) ? body : NOTHING, about, (table) => {
    const refusal = refusalOf(core, request) ?? refuseName(table.name, 'That game name')
    if (refusal) return refusal
    const pack = core.packFor(table.systemId)
    if (pack && core.startablePacks(account).includes(pack)) return null
    if (pack) return 'You don’t have that game system yet. It’s in the shop.'
    return `That game used the system "${table.systemId}", which isn't installed here. Install it first, or the sheets won't open.`
  })
  if (!restored.ok) return { error: restored.error }
  const { id, seats, images, cut } = restored
  const missingImages = images.filter((file) => !hasImage(TABLES_DIR, id, file))
  return {
    ok: true,
    id,
    name: restored.name,
    seats,
    missingImages,
    note: noteOn(missingImages, cut),
  }
}

function noteOn(missingImages: string[], cut: string[]): string {
  const said = ['The game is back.']
  if (missingImages.length > 0) {
    said.push('Its pictures were not in the file — add the maps and portraits again.')
  }
  if (cut.length > 0) {
    const things = new Intl.ListFormat('en-GB').format(cut)
    said.push(`The file holds more than a table can: some of its ${things} stayed behind.`)
  }
  return said.join(' ')
}

function decoded(name: string): string {
  try {
    return decodeURIComponent(name)
  } catch {
    return name
  }
}
