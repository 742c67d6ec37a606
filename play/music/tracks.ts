// The GM's own music, as files beside the table's save. Anybody's bytes end up on the host's disk and in other
// people's browsers, so the type is read from them and the name is made here.
import { randomBytes } from 'node:crypto'
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { folderFor } from '../../ground/files/file-names.ts'
import { plainText } from '../../ground/input/read.ts'
import { tierRank } from '../../ground/tiers.ts'
import {
  type Answer,
  MAX_UPLOAD,
  type Refusal,
  refuse,
  type TableId,
  type Tier,
  tooLarge,
} from '../../protocol/index.ts'
import type { Room, Track } from '../tables/room.ts'
import { EXTENSIONS, identifyAudio } from './audio-types.ts'

export const MAX_TRACK_BYTES = MAX_UPLOAD.music
const MAX_TRACKS = 100
const MAX_LABEL = 80

/** Names that were made here. Asked of stored names too: a save can be edited, and a name becomes a path. */
const STORED_NAME = new RegExp(`^track-[a-z0-9-]+\\.(?:${EXTENSIONS.join('|')})$`)

type Musical = Pick<Room, 'music'>

export function mayImport(tier: Tier): boolean {
  return tierRank(tier) >= tierRank('pro')
}

export function saveTrack(
  tablesDir: string,
  id: TableId,
  room: Musical,
  bytes: Buffer,
  { name }: { name: string },
): Answer<{ track: Track }> {
  const refused = refuseTrack(room, bytes)
  if (refused) return refused
  const kind = identifyAudio(bytes)
  if (!kind) {
    return refuse(
      'That file isn’t music we can play. MP3, OGG, WAV, FLAC and M4A all work; if you have something else, export it as MP3.',
    )
  }
  const track: Track = {
    file: `track-${Date.now().toString(36)}-${randomBytes(4).toString('hex')}.${kind.extension}`,
    label: labelFrom(name),
    bytes: bytes.length,
    type: kind.type,
  }
  try {
    mkdirSync(folderFor(tablesDir, id), { recursive: true })
    writeFileSync(trackPath(tablesDir, id, track), bytes)
  } catch (fault) {
    console.error(`  Could not save a track for "${id}": ${String(fault)}`)
    removeFile(tablesDir, id, track.file)
    return refuse('The host’s computer couldn’t save that track. Its disk may be full.')
  }
  room.music = { now: room.music?.now ?? null, tracks: [...(room.music?.tracks ?? []), track] }
  return { ok: true, track }
}

function refuseTrack(room: Musical, bytes: Buffer): Refusal | null {
  if (bytes.length === 0) return refuse('That upload arrived empty.')
  const large = tooLarge('music', bytes.length)
  if (large) return large
  if ((room.music?.tracks.length ?? 0) >= MAX_TRACKS) {
    return refuse(`That is ${MAX_TRACKS} tracks already. Remove one you have finished with.`)
  }
  return null
}

function labelFrom(fileName: string): string {
  const ending = new RegExp(`\\.(?:${EXTENSIONS.join('|')})$`, 'i')
  return plainText(fileName.replace(ending, ''), MAX_LABEL).trim() || 'Track'
}

/** The table's track of that name. The name asked for is only compared. */
export function trackRecord(room: Musical, file: string): Track | null {
  if (!STORED_NAME.test(file)) return null
  return room.music?.tracks.find((track) => track.file === file) ?? null
}

/** Only for a record that `trackRecord` found. */
export function trackPath(tablesDir: string, id: TableId, track: Pick<Track, 'file'>): string {
  return join(folderFor(tablesDir, id), track.file)
}

export function removeFile(tablesDir: string, id: TableId, file: string): void {
  if (!STORED_NAME.test(file)) return
  try {
    rmSync(trackPath(tablesDir, id, { file }), { force: true })
  } catch (fault) {
    // Somebody may be listening to it. It goes with the table's folder at the latest.
    console.error(`  Could not delete the track ${file} of "${id}": ${String(fault)}`)
  }
}
