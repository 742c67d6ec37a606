// Pictures and tracks that people bring to a table. Who may is settled from the headers before the body is
// read, so that a stranger can't make the host take one in, and again after it: the table may be gone by then.
import type { Express, Request } from 'express'
import { TABLES_DIR } from '../../ground/files/folders.ts'
import { shopAddress } from '../../ground/hosts/hosts.ts'
import { rawBody } from '../../ground/http/bodies.ts'
import { refuseWith } from '../../ground/http/json-routes.ts'
import { text } from '../../ground/input/read.ts'
import { looksLikeASlur } from '../../ground/language/language.ts'
import { hourly } from '../../ground/limits/by-address.ts'
import type { Core } from '../../play/core.ts'
import {
  dropImage,
  hasImage,
  MAX_BYTES,
  MAX_PORTRAIT_BYTES,
  removeMapFile,
  saveMap,
  savePortrait,
} from '../../play/map/images.ts'
import { addPicture, editedScene } from '../../play/map/scenes.ts'
import { mapView } from '../../play/map/seat-view.ts'
import { MAX_TRACK_BYTES, mayImport, saveTrack } from '../../play/music/tracks.ts'
import type { Room, Seat } from '../../play/tables/room.ts'
import { seatOf } from '../../play/tables/seat-keys.ts'
import type { Answer, ServiceRefusal, UploadKind } from '../../protocol/index.ts'

interface Holder {
  room: Room
  seat: Seat
  /** The stored map that a GM works on. */
  preparing: string | null
}

type UploadCore = Pick<
  Core,
  'broadcast' | 'findRoom' | 'hostTier' | 'pushPlayers' | 'pushRoom' | 'saveTable'
>

export function mountUploads(app: Express, core: UploadCore): void {
  const seated = (request: Request, refusal: string, gmOnly: boolean): Holder | ServiceRefusal => {
    const room = core.findRoom(text(request.params.id))
    if (!room) return { status: 404, error: 'No such table.' }
    const seat = seatOf(room, text(request.headers['x-seat-token']))
    if (!seat || (gmOnly && !seat.isGM)) return { status: 403, error: refusal }
    return { room, seat, preparing: editedScene(room, seat)?.id ?? null }
  }

  const upload = (
    kind: UploadKind,
    limit: number,
    door: (request: Request) => Holder | ServiceRefusal,
    take: (holder: Holder, bytes: Buffer, name: string) => Answer<object>,
  ) => {
    app.post(
      `/api/tables/:id/${kind}`,
      (request, response, next) => {
        const holder = door(request)
        if ('error' in holder) return refuseWith(response, holder)
        // A GM who goes back to the table while a picture comes in still means it for the map it was sent from.
        response.locals.preparing = holder.preparing
        next()
      },
      // A table has room for so many only, but anybody may open another.
      hourly(100, 'Many files came from your network. Wait an hour, then try again.'),
      rawBody(limit),
      (request, response) => {
        const holder = door(request)
        if ('error' in holder) return refuseWith(response, holder)
        const bytes = Buffer.isBuffer(request.body) ? request.body : Buffer.alloc(0)
        const { preparing } = response.locals
        const taken = take({ ...holder, preparing }, bytes, fileName(request))
        if (taken.ok) response.json(taken)
        else refuseWith(response, taken)
      },
    )
  }

  upload(
    'portrait',
    MAX_PORTRAIT_BYTES,
    (request) => seated(request, 'Take a seat at this table first.', false),
    ({ room, seat }, bytes, name) => {
      const saved = savePortrait(TABLES_DIR, room.id, bytes, { name })
      if (!saved.ok) return saved
      const before = seat.portrait
      seat.portrait = saved.portrait
      core.saveTable(room)
      dropImage(core, TABLES_DIR, room, before?.file)
      // The first shows the portrait on the token, the second in the list of people and on the sheet.
      core.pushRoom(room)
      core.pushPlayers(room)
      return { ok: true, portrait: saved.portrait.file }
    },
  )

  upload(
    'map',
    MAX_BYTES,
    (request) => seated(request, 'Only the GM can change the map.', true),
    ({ room, seat, preparing }, bytes, name) => {
      // A camera or a shop named the file, not the GM.
      const shown = looksLikeASlur(name) ? 'New map' : name
      const saved = saveMap(TABLES_DIR, room.id, bytes, { name: shown })
      if (!saved.ok) return saved
      const isGone = (file: string) => !hasImage(TABLES_DIR, room.id, file)
      const added = addPicture(room, seat, saved.map, preparing, isGone)
      if (!added.ok) {
        removeMapFile(TABLES_DIR, room.id, saved.map.file)
        return added
      }
      core.saveTable(room)
      core.pushRoom(room)
      if (added.surface === room) {
        core.broadcast(room, { type: 'system', text: 'The GM put a new map on the table.' })
      }
      return { ok: true, ...mapView(room.id, added.surface) }
    },
  )

  upload(
    'music',
    MAX_TRACK_BYTES,
    (request) => {
      const holder = seated(request, 'Only the GM puts music on the table.', true)
      if ('error' in holder || mayImport(core.hostTier(holder.room))) return holder
      return {
        status: 403,
        error: `Importing your own music is for Pro members and up. The moods are free for every table — see ${shopAddress()} for memberships.`,
        upgrade: true,
      }
    },
    ({ room }, bytes, name) => {
      const saved = saveTrack(TABLES_DIR, room.id, room, bytes, { name })
      if (!saved.ok) return saved
      core.saveTable(room)
      core.pushRoom(room)
      const { file, label, bytes: size } = saved.track
      return { ok: true, track: { file, label, bytes: size } }
    },
  )
}

/** Pages send it URI-encoded; what doesn't decode stands as it came. */
export function fileName(request: Request): string {
  const sent = text(request.headers['x-file-name'])
  try {
    return decodeURIComponent(sent)
  } catch {
    return sent
  }
}
