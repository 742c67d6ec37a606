// What a table is made of. Every rule changes these records; what a seat is told of them is built apart.
import { randomBytes, randomUUID } from 'node:crypto'
import { keyed } from '../../engine/records.ts'
import type { Character } from '../../engine/types.ts'
import type {
  Grid,
  ImageRecord,
  Light,
  LogEntry,
  Milliseconds,
  MusicNow,
  Outcome,
  PotItem,
  Purse,
  SeatId,
  SeatToken,
  SharedContent,
  Shop,
  ShortRest,
  Stair,
  TableId,
  Tier,
  Token,
  Wall,
} from '../../protocol/index.ts'
import type { Creature } from './creature.ts'

/** Where map edits land: the table itself, or a stored map that a GM is preparing. */
export interface Surface {
  map: ImageRecord | null
  grid: Grid | null
  walls: Wall[]
  lights: Light[]
  tokens: Token[]
  /** Dark but for its lights; false is lit everywhere. */
  lighting: boolean
}

export interface Scene extends Surface {
  id: string
  label: string
  stairs: Stair[]
}

export interface CombatEffect {
  id: string
  kind: 'condition' | 'effect'
  /** Key of the catalog entry it came from; only such an effect ever changes a roll. */
  ref?: string
  name: string
  note?: string
  /** Rounds left; without it the effect lasts until somebody removes it. */
  rounds?: number
  sourceSeatId: SeatId
  sourceName: string
}

interface AnyCombatant {
  id: string
  name: string
  initiative: number | null
  initiativeBonus?: number
  effects?: CombatEffect[]
  reactionUsed?: boolean
}

export interface MonsterCombatant extends AnyCombatant {
  kind: 'monster'
  creatureKey: string
  hp: number
  maxHp: number
  /** A copy of its own, so that three goblins are three creatures. */
  creature: Creature & { source: 'bestiary' | 'custom' }
}

/** A seat in the fight. Its numbers are read from the sheet every time, never copied. */
export interface CharacterCombatant extends AnyCombatant {
  kind: 'pc'
  seatId: SeatId
}

export type Combatant = MonsterCombatant | CharacterCombatant

export interface Encounter {
  round: number
  /** A place in `combatants`; -1 for nobody's turn. */
  turn: number
  combatants: Combatant[]
}

/** What the party found and hasn't shared out, and the GM's shop. */
export interface PartyStore {
  purse: Purse
  loot: PotItem[]
  shop: Shop
}

export interface Track {
  file: string
  label: string
  bytes: number
  type: string
}

export interface TableMusic {
  tracks: Track[]
  now: MusicNow | null
}

/** Without an end it is a ban, with one a time-out. */
export interface BanEntry {
  name: string
  until: Milliseconds | null
  at: Milliseconds | null
  by: string
  reason: string
}

export type MuteEntry = Omit<BanEntry, 'reason'>

export interface Seat {
  id: SeatId
  token: SeatToken
  name: string
  color: string
  /** True for the host and for every co-GM. */
  isGM: boolean
  coGM: boolean
  joinedAt: Milliseconds
  /** One character a game system. Replaced when it changes, never altered in place. */
  characters: Record<string, Character>
  /** The same characters with all that their rules don't take at the moment; only where that is something. */
  asMade: Record<string, Character>
  accountId: string | null
  portrait: ImageRecord | null

  // From here on: in memory only.
  /** The connection sitting here now. */
  socketId: string | null
  tier: Tier
  /** The stored map a GM is working on. */
  editingSceneId?: string | null
  /** `at` counts from the start of the server. */
  lastAttack?: { targetId: string; outcome: Outcome; source: string; at: Milliseconds } | null
  /** The last slot spent: the only level a spell's damage may roll at. */
  lastCast?: { list: string; spell: string; level: number } | null
  /** The mark of the last event that came from here. */
  heard?: string
}

/** What a table's file keeps of a seat, as `KeptRoom`. */
export type KeptSeat = Required<
  Omit<Seat, 'socketId' | 'tier' | 'editingSceneId' | 'lastAttack' | 'lastCast' | 'heard'>
>

export interface Room extends Surface {
  id: TableId
  name: string
  listed: boolean
  tutorial: boolean
  systemId: string | null
  createdAt: Milliseconds
  savedAt: Milliseconds
  /** By seat token, or by its key where a backup brought the seat; in the order the seats were made. */
  seats: Map<SeatToken, Seat>
  /** Of players whom the GM sent away, as `seats`, the longest gone first. They count nowhere. */
  setAside: Map<SeatToken, Seat>
  /** Oldest first. */
  log: LogEntry[]
  encounter: Encounter | null
  /** Players see only what their party sees. */
  fog: boolean
  /** Null until the first time a library is needed. */
  scenes: Scene[] | null
  sceneId: string | null
  music: TableMusic | null
  /** The GM's own cap on all seats. */
  maxPlayers: number | null
  shareContent: boolean
  shared: SharedContent[]
  labels: Record<string, string> | null
  customMonsters: Creature[]
  party: PartyStore | null
  password: { salt: Buffer; hash: Buffer } | null
  banned: Map<SeatToken, BanEntry>
  muted: Map<SeatToken, MuteEntry>
  /** Random; makes the keys that stand for seat tokens in what a GM is handed. */
  keySalt: string

  // From here on: in memory only.
  liveSince: Milliseconds
  /** The table's own game system, for as long as it doesn't load and `systemId` stands in for it. */
  awaitedSystem: string | null
  /** These two count from the start of the server. */
  wrongGuesses: Milliseconds[]
  lockedUntil: Milliseconds
  shortRest: ShortRest | null
}

/**
 * What a table's file keeps: every member that isn't named here. Saving, loading and the GM's backup don't compile
 * until each of them knows it.
 */
export type KeptRoom = Required<
  Omit<Room, 'liveSince' | 'awaitedSystem' | 'wrongGuesses' | 'lockedUntil' | 'shortRest'>
>

/** What the table's file and its backups name, whatever is played meanwhile. */
export function ownSystemOf({ awaitedSystem, systemId }: Room): string | null {
  return awaitedSystem ?? systemId
}

/** Every map that somebody may be looking at: the table's own, and those that a GM prepares. */
export function mapsOf(room: Room): Surface[] {
  return [room, ...(room.scenes ?? [])]
}

/** Somebody at their table. */
export interface Here {
  room: Room
  seat: Seat
}

/** At a table whose GM set no limit, and of all seats that a table keeps. */
export const MAX_OPEN_SEATS = 500

/** Of a seat whose player chose none. */
export const SEAT_COLOR = '#c9a227'

export const DEFAULT_GRID: Grid = { squares: 20, feet: 5, show: true }

/** An empty table. Whoever makes or loads one lays its own fields over this. */
export function emptyRoom(id: TableId): Room {
  const now = Date.now()
  return {
    id,
    name: id,
    listed: true,
    tutorial: false,
    systemId: null,
    createdAt: now,
    savedAt: 0,
    seats: new Map(),
    setAside: new Map(),
    log: [],
    encounter: null,
    map: null,
    grid: { ...DEFAULT_GRID },
    walls: [],
    lights: [],
    tokens: [],
    lighting: false,
    fog: true,
    scenes: null,
    sceneId: null,
    music: null,
    maxPlayers: null,
    shareContent: false,
    shared: [],
    labels: null,
    customMonsters: [],
    party: null,
    password: null,
    banned: new Map(),
    muted: new Map(),
    keySalt: randomBytes(18).toString('base64url'),
    liveSince: now,
    awaitedSystem: null,
    wrongGuesses: [],
    lockedUntil: 0,
    shortRest: null,
  }
}

/** A seat that nobody has sat in yet. Whoever makes or loads one lays its own fields over this. */
export function emptySeat(token: SeatToken): Seat {
  return {
    id: randomUUID(),
    token,
    name: '',
    color: SEAT_COLOR,
    isGM: false,
    coGM: false,
    joinedAt: Date.now(),
    characters: keyed<Character>(),
    asMade: keyed<Character>(),
    accountId: null,
    portrait: null,
    socketId: null,
    tier: 'guest',
  }
}

/** Who has been here longest comes first. */
export function bySeniority(room: Room): Seat[] {
  return [...room.seats.values()].sort((a, b) => a.joinedAt - b.joinedAt)
}

/** The connections of the GMs, or those of the players. */
export function connectionsOf(room: Room, { isGM }: { isGM: boolean }): string[] {
  return [...room.seats.values()].flatMap((seat) =>
    seat.socketId && seat.isGM === isGM ? [seat.socketId] : [],
  )
}

export function seatById(room: Room, id: unknown): Seat | null {
  for (const seat of room.seats.values()) if (seat.id === id) return seat
  return null
}
