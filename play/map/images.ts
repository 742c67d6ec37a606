// Maps and portraits, as files beside the table's save. Anybody's bytes end up on the host's disk and in other
// people's browsers, so the type is read from them, the name is made here, and only what the table refers to
// is ever served.
import { randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { folderFor } from '../../ground/files/file-names.ts'
import { EXTENSIONS, identify, typeOfFile, whyRefused } from '../../ground/files/image-types.ts'
import { tallOf } from '../../ground/files/picture-size.ts'
import { refusalToShow } from '../../ground/files/unfolding.ts'
import { plainText } from '../../ground/input/read.ts'
import {
  type Answer,
  type ImageRecord,
  MAX_UPLOAD,
  refuse,
  type TableId,
  tooLarge,
} from '../../protocol/index.ts'
import type { Core } from '../core.ts'
import type { Room } from '../tables/room.ts'

export const MAX_BYTES = MAX_UPLOAD.map
export const MAX_PORTRAIT_BYTES = MAX_UPLOAD.portrait
const MAX_LABEL = 80

/** Names that were made here. Asked of stored names too: a save can be edited, and a name becomes a path. */
const SAVED_NAME = new RegExp(`^(?:map|token)-[a-z0-9-]+\\.(?:${EXTENSIONS.join('|')})$`)

interface Upload {
  /** What the sender calls the file; for showing only. */
  name: string
}

/** A disk that can't be written throws: that is no fault of the sender's. */
export function saveImage(
  tablesDir: string,
  id: TableId,
  bytes: Buffer,
  { name, prefix, maxBytes }: Upload & { prefix: 'map' | 'token'; maxBytes: number },
): Answer<{ image: ImageRecord }> {
  if (bytes.length === 0) return refuse('That upload arrived empty.')
  const large = tooLarge('map', bytes.length, maxBytes)
  if (large) return large
  const kind = identify(bytes)
  if (!kind) return refuse(whyRefused(bytes))
  // Any player may bring a portrait. A map may be as large as its GM likes.
  const unfolds = prefix === 'token' ? refusalToShow(bytes) : null
  if (unfolds) return unfolds

  const uploadedAt = Date.now()
  const file = `${prefix}-${uploadedAt.toString(36)}-${randomBytes(4).toString('hex')}.${kind.ext}`
  const folder = folderFor(tablesDir, id)
  mkdirSync(folder, { recursive: true })
  try {
    writeFileSync(join(folder, file), bytes)
  } catch (fault) {
    removeMapFile(tablesDir, id, file)
    throw fault
  }
  const label = plainText(name, MAX_LABEL) || `${prefix}.${kind.ext}`
  return { ok: true, image: { file, type: kind.type, bytes: bytes.length, label, uploadedAt } }
}

export function saveMap(
  tablesDir: string,
  id: TableId,
  bytes: Buffer,
  { name }: Upload,
): Answer<{ map: ImageRecord }> {
  const saved = saveImage(tablesDir, id, bytes, { name, prefix: 'map', maxBytes: MAX_BYTES })
  return saved.ok ? { ok: true, map: { ...saved.image, tall: tallOf(bytes) } } : saved
}

export function savePortrait(
  tablesDir: string,
  id: TableId,
  bytes: Buffer,
  { name }: Upload,
): Answer<{ portrait: ImageRecord }> {
  const limits = { prefix: 'token', maxBytes: MAX_PORTRAIT_BYTES } as const
  const saved = saveImage(tablesDir, id, bytes, { name, ...limits })
  return saved.ok ? { ok: true, portrait: saved.image } : saved
}

/** The record of an image that the table refers to. The name asked for is only compared. */
export function imageRecord(
  room: Pick<Room, 'scenes' | 'map' | 'seats' | 'tokens'>,
  file: string,
): Pick<ImageRecord, 'file' | 'type'> | null {
  if (!SAVED_NAME.test(file)) return null
  const referred = [
    ...(room.scenes ?? []).map(({ map }) => map),
    room.map,
    ...[...room.seats.values()].map(({ portrait }) => portrait),
  ]
  const record = referred.find((record) => record?.file === file)
  if (record) return record
  // A token may still wear a portrait that its seat has no longer.
  const worn = [room, ...(room.scenes ?? [])].some(({ tokens }) =>
    tokens.some(({ art }) => art === file),
  )
  const type = typeOfFile(file)
  return worn && type ? { file, type } : null
}

/**
 * Deletes a picture that the table does without, once its save says so too: after a crash the old table asks for
 * it again. A token may go on wearing the portrait of a seat.
 */
export function dropImage(
  core: Pick<Core, 'saveTable'>,
  tablesDir: string,
  room: Room,
  file: string | null = null,
): void {
  if (file === null) return
  core.saveTable(room, () => {
    const waits = [...room.setAside.values()].some(({ portrait }) => portrait?.file === file)
    if (!waits && !imageRecord(room, file)) removeMapFile(tablesDir, room.id, file)
  })
}

export function imageUrl(id: TableId, file: string): string {
  return `/api/tables/${encodeURIComponent(id)}/image/${encodeURIComponent(file)}`
}

export function hasImage(tablesDir: string, id: TableId, file: string): boolean {
  return SAVED_NAME.test(file) && existsSync(join(folderFor(tablesDir, id), file))
}

/** Null when it can't be read. */
export function readImage(
  tablesDir: string,
  id: TableId,
  record: Pick<ImageRecord, 'file'>,
): Buffer | null {
  if (!SAVED_NAME.test(record.file)) return null
  try {
    return readFileSync(join(folderFor(tablesDir, id), record.file))
  } catch {
    return null
  }
}

/** What became of the portraits that were asked for, by table and name: each is judged once. */
const judged = new Map<string, boolean>()
const MOST_JUDGED = 10_000

/** Whether others may be sent a picture. Portraits of older tables were never asked how large they unfold. */
export function mayBeShown(
  tablesDir: string,
  id: TableId,
  record: Pick<ImageRecord, 'file'>,
): boolean {
  if (!record.file.startsWith('token-')) return true
  const key = join(folderFor(tablesDir, id), record.file)
  const known = judged.get(key)
  if (known !== undefined) return known
  const bytes = readImage(tablesDir, id, record)
  if (!bytes) return false
  if (judged.size >= MOST_JUDGED) judged.clear()
  const verdict = refusalToShow(bytes) === null
  judged.set(key, verdict)
  return verdict
}

/** Whether the file was there and is gone. */
export function removeMapFile(tablesDir: string, id: TableId, file: string): boolean {
  if (!SAVED_NAME.test(file)) return false
  try {
    rmSync(join(folderFor(tablesDir, id), file))
    return true
  } catch {
    return false
  }
}

/** Deletes the pictures of all the table's maps. Its portraits stay. */
export function clearMap(tablesDir: string, id: TableId): void {
  for (const file of filesIn(folderFor(tablesDir, id))) {
    if (file.startsWith('map-')) removeMapFile(tablesDir, id, file)
  }
}

function filesIn(folder: string): string[] {
  try {
    return readdirSync(folder)
  } catch {
    return []
  }
}
