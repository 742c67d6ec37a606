import { extname } from 'node:path'
import type { Character } from '../../engine/types.ts'
import type { Grid, ImageRecord } from '../../protocol/index.ts'
import { deserialise as moderationFrom } from '../moderation/lists.ts'
import { DEFAULT_GRID, emptyRoom, type Room, type Seat } from '../tables/room.ts'
import type { SavedSeat, SavedTable } from './serialise.ts'

/** A saved table as it may lie on disk: one from an older version lacks what came later. */
export type OlderTable = Pick<SavedTable, 'id'> &
  Partial<Omit<SavedTable, 'grid' | 'seats'>> & { grid?: Grid | null; seats?: OlderSeat[] }

export type OlderSeat = Omit<Partial<SavedSeat>, 'portrait'> &
  Pick<SavedSeat, 'id' | 'token' | 'name'> & { portrait?: string | ImageRecord | null }

/** A table with nobody connected. */
export function deserialise(saved: OlderTable): Room {
  const { encounter, music, password } = saved
  return {
    ...emptyRoom(saved.id),
    name: saved.name || saved.id,
    listed: saved.listed !== false,
    tutorial: saved.tutorial === true,
    systemId: saved.systemId ?? null,
    createdAt: saved.createdAt ?? 0,
    savedAt: saved.savedAt ?? saved.createdAt ?? 0,
    log: listOf(saved.log),
    encounter: Array.isArray(encounter?.combatants) ? encounter : null,
    map: saved.map ?? null,
    tokens: listOf(saved.tokens),
    walls: listOf(saved.walls),
    lights: listOf(saved.lights),
    lighting: saved.lighting === true,
    fog: saved.fog !== false,
    grid: saved.grid ?? { ...DEFAULT_GRID },
    scenes: Array.isArray(saved.scenes) ? saved.scenes : null,
    sceneId: saved.sceneId ?? null,
    music: Array.isArray(music?.tracks) ? { tracks: music.tracks, now: null } : null,
    maxPlayers: saved.maxPlayers ?? null,
    shareContent: saved.shareContent === true,
    shared: listOf(saved.shared),
    labels: saved.labels ?? null,
    customMonsters: listOf(saved.customMonsters),
    party: saved.party ?? null,
    password: password
      ? { salt: Buffer.from(password.salt, 'hex'), hash: Buffer.from(password.hash, 'hex') }
      : null,
    ...moderationFrom(saved),
    seats: new Map(listOf(saved.seats).map((seat) => [seat.token, seatFrom(seat)])),
  }
}

function listOf<Item>(saved: Item[] | undefined): Item[] {
  return Array.isArray(saved) ? saved : []
}

function seatFrom(saved: OlderSeat): Seat {
  // No inherited members: a game system called "constructor" has no character.
  const characters: Record<string, Character> = Object.create(null)
  return {
    id: saved.id,
    token: saved.token,
    name: saved.name,
    color: saved.color ?? '#c9a227',
    isGM: saved.isGM === true,
    coGM: saved.coGM === true,
    joinedAt: saved.joinedAt ?? 0,
    accountId: saved.accountId ?? null,
    portrait: portraitFrom(saved.portrait),
    characters: Object.assign(characters, saved.characters),
    socketId: null,
    tier: 'guest',
  }
}

const PICTURES: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.avif': 'image/avif',
  '.bmp': 'image/bmp',
  '.ico': 'image/x-icon',
}

/** A save names only the file. Its ending was made from its bytes, so it tells the type they are served with. */
function portraitFrom(saved: string | ImageRecord | null | undefined): ImageRecord | null {
  if (typeof saved !== 'string') return saved ?? null
  const type = PICTURES[extname(saved)]
  return type ? { file: saved, type, bytes: 0, label: saved, uploadedAt: 0 } : null
}
