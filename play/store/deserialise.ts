// A table out of a file. It may come from an older version, and anybody can write one by hand, while the rules
// trust their own records: so only what has the right shape is taken, piece by piece.

import { faultOfTable } from '../../ground/files/table-file.ts'
import { list, record, text, type Untrusted } from '../../ground/input/read.ts'
import {
  allFitting,
  fitting,
  isNumber,
  isText,
  matching,
  membersFitting,
  shape,
} from '../../ground/input/shape.ts'
import type { SeatToken, SharedContent } from '../../protocol/index.ts'
import { cleanCreature } from '../encounter/bestiary.ts'
import { deserialise as moderationFrom } from '../moderation/lists.ts'
import {
  DEFAULT_GRID,
  emptyRoom,
  type KeptRoom,
  type Room,
  type Seat,
  type Track,
} from '../tables/room.ts'
import { encounterFrom } from './shapes/encounter.ts'
import { logFrom } from './shapes/log.ts'
import { scenesFrom, surfaceFrom } from './shapes/map.ts'
import { partyFrom } from './shapes/party.ts'
import { seatFrom } from './shapes/seat.ts'

const isShared = shape<SharedContent>({
  id: isText,
  name: isText,
  kind: isText,
  kindName: isText,
})

const isTrack = shape<Track>({ file: isText, label: isText, bytes: isNumber, type: isText })

const isKeySalt = matching(/^[\w-]{16,64}$/)

/** What a file holds of a table. Who it is, is all that it must say. */
export type SavedTable = Untrusted & { id: string }

/** A table with nobody connected. Throws where a person should look, since the table would be somebody else's. */
export function deserialise(saved: SavedTable): Room {
  const fault = faultOfTable(saved)
  if (fault) throw new Error(fault)
  const surface = surfaceFrom(saved)
  const createdAt = fitting(saved.createdAt, isNumber) ?? 0
  const { tracks } = record(saved.music)
  const labels = membersFitting(saved.labels, isText)
  const room = emptyRoom(saved.id)
  const kept = {
    ...surface,
    id: saved.id,
    grid: surface.grid ?? { ...DEFAULT_GRID },
    name: text(saved.name) || saved.id,
    listed: saved.listed !== false,
    tutorial: saved.tutorial === true,
    systemId: fitting(saved.systemId, isText),
    createdAt,
    savedAt: fitting(saved.savedAt, isNumber) ?? createdAt,
    log: logFrom(saved.log),
    encounter: encounterFrom(saved.encounter),
    fog: saved.fog !== false,
    scenes: scenesFrom(saved.scenes),
    sceneId: fitting(saved.sceneId, isText),
    music: Array.isArray(tracks) ? { tracks: allFitting(tracks, isTrack), now: null } : null,
    maxPlayers: fitting(saved.maxPlayers, isNumber),
    shareContent: saved.shareContent === true,
    shared: allFitting(saved.shared, isShared),
    labels: Object.keys(labels).length > 0 ? labels : null,
    customMonsters: list(saved.customMonsters).flatMap((made) => cleanCreature(made) ?? []),
    party: partyFrom(saved.party),
    password: passwordFrom(saved.password),
    ...moderationFrom(saved),
    keySalt: fitting(saved.keySalt, isKeySalt) ?? room.keySalt,
    setAside: seatsFrom(saved.setAside),
    seats: seatsFrom(saved.seats),
  } satisfies KeptRoom
  return { ...room, ...kept }
}

function seatsFrom(saved: unknown): Map<SeatToken, Seat> {
  const seats = list(saved).flatMap((each) => seatFrom(each) ?? [])
  return new Map(seats.map((seat) => [seat.token, seat]))
}

function passwordFrom(saved: unknown): Room['password'] {
  if (!saved) return null
  const { salt, hash } = record(saved)
  return { salt: Buffer.from(text(salt), 'hex'), hash: Buffer.from(text(hash), 'hex') }
}
