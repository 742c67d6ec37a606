import type { Character, PublicSheet } from '../engine/types.ts'
import type { Milliseconds, SeatId } from './basics.ts'

export type Tier = 'guest' | 'free' | 'pro' | 'elite' | 'mythic' | 'ultimate'

/** What the table and pages know of whoever is signed in. */
export interface AccountSummary {
  id: string
  username: string
  tier: Tier
  admin: boolean
  emailVerified: boolean
}

/** "reconnecting": the connection dropped a moment ago, and the table hasn't been told of a departure. */
export type Presence = 'online' | 'reconnecting' | 'away'

/** What the table knows of one seat. */
export interface PlayerRecord {
  id: SeatId
  name: string
  /** "#rrggbb" */
  color: string
  isGM: boolean
  coGM: boolean
  online: boolean
  presence: Presence
  /** The name of its character for the table's game system. */
  character: string | null
  /** File name of its picture among the table's images. */
  portrait: string | null
  tier: Tier
}

export interface HealthBand {
  name: string
  /** "#rrggbb" */
  color: string
}

/** The word and colour for every hit-point value from `from` to `upTo`. */
export interface HealthStep extends HealthBand {
  from: number
  upTo: number
}

/** A sheet as seats are sent it: with the words for its hit points, when the game has such words. */
export interface SeatSheet extends PublicSheet {
  health?: HealthBand
  healthScale?: HealthStep[] | null
}

/** One seat as the GMs see it. */
export interface PartyEntry {
  seatId: SeatId
  player: string
  color: string
  isGM: boolean
  online: boolean
  character: Character | null
  sheet: SeatSheet | null
  /** Everybody gets a character by sitting down. Nothing was made of this one yet. */
  isBlank?: true
}

/** How long a GM can mute or put out somebody, in minutes. */
export const MODERATION_MINUTES = [5, 15, 60, 1440] as const

export interface BanRow {
  /** A key by which it is lifted. It opens no seat. */
  token: string
  name: string
  until: Milliseconds | null
  at: Milliseconds | null
  by: string
  reason: string
  /** In words: "in 5 minutes", "until you lift it". */
  ends: string
}

/** A seat that waits for a player whom the GM sent away. */
export type AsideSeat = Pick<PlayerRecord, 'id' | 'name' | 'character'>

export interface ModerationLists {
  banned: BanRow[]
  muted: BanRow[]
  setAside: AsideSeat[]
}
