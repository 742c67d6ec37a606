// A table as its file holds it. Pictures and tracks are files of their own, so that a long log or a new token
// never costs the writing of a map. Connections, timers and what plays now are nobody's business tomorrow.
import { serialise as moderationOf } from '../moderation/lists.ts'
import { MAX_LOG } from '../tables/announce.ts'
import {
  DEFAULT_GRID,
  type KeptRoom,
  type KeptSeat,
  ownSystemOf,
  type Room,
  type Seat,
  type TableMusic,
} from '../tables/room.ts'

const FORMAT = 1

export function serialise(room: Room) {
  const { banned, muted } = moderationOf(room)
  // The list of saved tables reads the members up to `password`, and `seats`, without the rest.
  return {
    format: FORMAT,
    id: room.id,
    name: room.name || room.id,
    listed: room.listed,
    tutorial: room.tutorial,
    systemId: ownSystemOf(room),
    createdAt: room.createdAt || Date.now(),
    savedAt: Date.now(),
    password: room.password && {
      salt: room.password.salt.toString('hex'),
      hash: room.password.hash.toString('hex'),
    },
    banned,
    muted,
    keySalt: room.keySalt,
    log: room.log.slice(-MAX_LOG),
    encounter: room.encounter,
    map: room.map,
    tokens: room.tokens,
    walls: room.walls,
    lights: room.lights,
    lighting: room.lighting,
    fog: room.fog,
    grid: room.grid ?? DEFAULT_GRID,
    scenes: room.scenes,
    sceneId: room.sceneId,
    music: musicOf(room.music),
    maxPlayers: room.maxPlayers,
    shareContent: room.shareContent,
    shared: room.shared,
    labels: room.labels && Object.keys(room.labels).length > 0 ? room.labels : null,
    customMonsters: room.customMonsters,
    party: room.party,
    setAside: Array.from(room.setAside.values(), seatOf),
    seats: Array.from(room.seats.values(), seatOf),
  } satisfies Record<keyof KeptRoom | 'format', unknown>
}

function musicOf(music: TableMusic | null) {
  if (!music || music.tracks.length === 0) return null
  return { tracks: music.tracks } satisfies Omit<TableMusic, 'now'>
}

function seatOf(seat: Seat) {
  return {
    id: seat.id,
    token: seat.token,
    name: seat.name,
    color: seat.color,
    isGM: seat.isGM,
    coGM: seat.coGM,
    accountId: seat.accountId,
    joinedAt: seat.joinedAt,
    portrait: seat.portrait?.file ?? null,
    characters: seat.characters,
    asMade: waitingOf(seat),
  } satisfies Record<keyof KeptSeat, unknown>
}

/** Written only where something waits for other rules: no other program that reads these files knows this member. */
export function waitingOf({ asMade }: Seat): Seat['asMade'] | undefined {
  return Object.keys(asMade).length > 0 ? asMade : undefined
}
