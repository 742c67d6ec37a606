import type { Milliseconds, SeatId, SeatToken, TableId } from './basics.ts'
import type { EncounterView } from './encounter.ts'
import type { SeenEntry } from './log.ts'
import type { MapView, SceneSummary, StairView } from './map.ts'
import type { PlayerRecord } from './people.ts'
import type { PotView } from './pot.ts'

/** How loud a table's music starts, from 0 to 1. */
export const USUAL_VOLUME = 0.7

export interface MusicNow {
  label: string
  mood?: string
  file?: string
  /** By the server's clock, so that everybody hears the same bar. */
  startedAt: Milliseconds
  volume: number
  loop: boolean
}

export interface MusicView {
  now: MusicNow | null
  tracks: { file: string; label: string; bytes: number }[]
  moods: { key: string; name: string; blurb: string }[]
}

/** How long a short rest stays open. */
export const SHORT_REST: Milliseconds = 60 * 60_000

export interface ShortRest {
  seats: SeatId[]
  /** Who is still choosing. */
  pending: SeatId[]
  until: Milliseconds
}

export interface SharedContent {
  id: string
  name: string
  kind: string
  kindName: string
}

/** What one seat is told about its table. Built for that seat alone. */
export interface RoomView extends MapView {
  id: TableId
  name: string
  listed: boolean
  systemId: string | null
  hasPassword: boolean
  fogOn: boolean
  maxPlayers: number | null
  shareContent: boolean
  shared: SharedContent[]
  music: MusicView
  stairs: StairView[]
  /** The table's own words for the game system's words. */
  labels: Record<string, string> | null
  /** The sizes this seat's token may take; null for a GM. */
  mySizes: number[] | null
  /** GMs only. */
  library?: SceneSummary[]
  /** GMs only: the stored map this GM works on while the table looks at another. */
  editing?: string | null
  shortRest?: ShortRest
  /** The table's own game system, for as long as it doesn't load and another is played. Only GMs read why. */
  awaited?: { systemId: string; why?: string }
}

/** A game in the server browser. */
export interface GameRecord {
  id: TableId
  name: string
  locked: boolean
  gm: string | null
  players: number
  online: number
  savedAt: Milliseconds
  system: string | null
}

export interface JoinPayload {
  name: string
  roomId: TableId
  color: string
  token: SeatToken
  password: string
  /** These five only shape a table that this join creates. */
  systemId: string
  gameName: string
  listed: boolean
  maxPlayers: number | null
  shareContent: boolean
}

export type JoinRefusalCode =
  | 'busy'
  | 'name'
  | 'removed'
  | 'locked'
  | 'password'
  | 'full'
  | 'name-taken'
  | 'sign-in'
  | 'confirm-email'
  | 'tier'
  | 'system'
  | 'failed'

export interface JoinReply {
  you: PlayerRecord
  roomId: TableId
  room: RoomView
  players: PlayerRecord[]
  history: SeenEntry[]
  /** Missing where the answer would be too long for a relay: then it follows as an event of its own. */
  encounter?: EncounterView
  party: PotView
  /** The mark of what was last heard from this seat, or nothing yet. Missing where a host reads no marks. */
  heard?: string
}

export type JoinAnswer = JoinReply | { error: { code: JoinRefusalCode; message: string } }

export interface RestartNotice {
  at: Milliseconds
  /** Sent beside `at`, because a page's clock may differ from the server's. */
  inMs: Milliseconds
  reason: string
  minutes: number
}
