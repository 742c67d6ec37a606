// Everything that the rules of play, the events and the routes may call. Start-up builds it once, piece by
// piece in its fixed order, and hands each module the members it names: `Pick<Core, 'broadcast' | 'saveTable'>`.
import type { IncomingMessage } from 'node:http'
import type { Socket, Server as SocketServer } from 'socket.io'
import type { Character, Pack, PublicSheet, RollSave, Sheet } from '../engine/types.ts'
import type {
  AccountSummary,
  Answer,
  CreatureSummary,
  EncounterView,
  FxKind,
  GameRecord,
  Judgement,
  Line,
  LogEntry,
  PageEvents,
  PartyEntry,
  PlayerRecord,
  PotView,
  Presence,
  Purse,
  RestartNotice,
  RollResult,
  RoomView,
  SeatId,
  SeatSheet,
  SeatToken,
  SeenEntry,
  ServerEvents,
  TableId,
  Tier,
  Token,
} from '../protocol/index.ts'
import type { Advantage, CombatRules, Facts } from './combat/types.ts'
import type { Creature } from './tables/creature.ts'
import type { Encounter, PartyStore, Room, Seat } from './tables/room.ts'

export interface SocketData {
  account: AccountSummary | null
}

export type TableIo = SocketServer<PageEvents, ServerEvents, Record<string, never>, SocketData>

export type TableSocket = Socket<PageEvents, ServerEvents, Record<string, never>, SocketData>

/** A roll aimed at somebody, as the sheet or a monster hands it in. */
export interface TargetedRoll {
  targetId: string
  kind: { attack: boolean; damage: boolean; heal: boolean }
  notation: string
  save: RollSave | null
  damageType: string | null
  /** Extra damage types, carried by the last dice terms of the notation. */
  damageParts: { type: string; terms: number }[]
  /** What attacked, so that damage finds its hit again. */
  source: string
  hasAttack: boolean
}

export type TargetedPlan =
  | {
      before: { notation: string; crit: boolean }
      /** Judges the roll and changes hit points. Called exactly once. */
      after(result: RollResult): Judgement
    }
  | { refuse: string }

export interface Encounters {
  view(room: Room, forGM: boolean): EncounterView
  push(room: Room): void
  search(room: Room, query: unknown): CreatureSummary[]
  addCreature(room: Room, key: string, count: unknown, rollHp: boolean): Answer
  addParty(room: Room): Answer<{ added: number }>
  remove(room: Room, id: string): void
  clear(room: Room): void
  setHp(room: Room, id: string, hp: unknown): void
  rollInitiative(room: Room, bySeat: Seat): Answer
  nextTurn(room: Room, endedId?: string): void
  endTurn(room: Room, seat: Seat, combatantId?: string): Answer
  addEffect(room: Room, seat: Seat, effect: Record<string, unknown>): Answer
  addEffectToSelf(room: Room, seat: Seat, effect: Record<string, unknown>): Answer
  removeEffect(room: Room, seat: Seat, which: { targetId: string; effectId: string }): Answer
  useReaction(room: Room, seat: Seat, what: { note?: unknown }): Answer
  clearReaction(room: Room, seat: Seat, whose: { combatantId?: unknown }): Answer
  sizesFor(room: Room, seatId: SeatId): number[]
  targeted(room: Room, rollerSeat: Seat, roll: TargetedRoll): TargetedPlan
  monsterRoll(
    room: Room,
    gmSeat: Seat,
    roll: {
      combatantId: string
      action: number
      part: 'attack' | 'damage'
      targetId: string | null
      mode: string | null
    },
  ): Answer
  saveCustom(room: Room, creatures: unknown[]): Answer<{ added: number }>
  encounterOf(room: Room): Encounter
  advantageFor(
    room: Room,
    seat: Seat,
    asked: { roll: { kinds: string[]; ranged?: boolean }; targetId: string | null; facts: Facts },
  ): Advantage
}

export interface Party {
  view(room: Room, forGM: boolean): PotView
  push(room: Room): void
  addToPot(room: Room, seat: Seat, payload: Record<string, unknown>): Answer
  takeFromPot(room: Room, seat: Seat, which: { id: string; listKey: unknown }): Answer
  dropFromPot(room: Room, id: string): Answer
  divide(room: Room, seatIds: unknown): Answer<{ each: Purse; left: Purse }>
  give(room: Room, seat: Seat, payload: Record<string, unknown>): Answer
  setShop(room: Room, payload: Record<string, unknown>): Answer
  buy(room: Room, seat: Seat, which: { id: string }): Answer<{ name: string; broke: string | null }>
  encounterXp(room: Room): { total: number; from: { name: string; xp: number }[] }
  awardXp(
    room: Room,
    seatIds: unknown,
    each: unknown,
    why: unknown,
  ): Answer<{ each: number; to: string[] }>
  partyOf(room: Room): PartyStore
}

export interface PresenceKeeper {
  graceMs: number
  stateOf(seat: Seat): Presence
  /** Whether the table was still waiting for this seat to come back. */
  arrived(seat: Seat): boolean
  dropped(room: Room, seat: Seat, connectionId: string): void
  forget(seat: Seat): void
  stopAll(): void
}

export interface RestartScheduler {
  schedule(asked?: { minutes?: number; reason?: string }): {
    immediate: boolean
    people: number
    at: number
  }
  cancel(): boolean
  pending(): RestartNotice | null
  /** What somebody who has just joined is told. */
  noticeFor(): string | null
  maybeEarly(): boolean
  peopleHere(): number
  stop(): void
}

/** Who is signed in. On a host's own machine nobody ever is. */
export interface Accounts {
  enabled: boolean
  mode: 'off' | 'preview' | 'on'
  /** The tier of an account as it is now; null when there is no such account. */
  tierOf(id: string): Tier | null
  /** Who a browser is signed in as, by its Cookie header. */
  accountFor(cookie: string | undefined): AccountSummary | null
  accountFromRequest(request: IncomingMessage): (AccountSummary & { email: string }) | null
  /** Writes pending session changes at once. */
  flush?(): void
}

/** Tables that are hosted elsewhere and reached through this server by a code. */
export interface RelayDoor {
  /** Whether a connection carries a join code, and so never belongs to a table of this server. */
  adoptPlayer(socket: TableSocket): boolean
}

/** The support queue: help tickets and player reports. It answers once they are kept. */
export interface TicketDesk {
  openTicket(ticket: {
    subject: string
    body: string
    email: string
    username: string | null
    accountId: string | null
    url: string
  }): Promise<{ id: string }>
  openReport(report: {
    reason: unknown
    detail: unknown
    accountId: string | null
    username: string
    about: { name: string; seatId: SeatId; accountId: string | null; isGM: boolean }
    gameId: TableId
    gameName: string
  }): Promise<{ id: string }>
}

/** What the shop says about game systems and content. Without a shop everything is free. */
export interface ContentDoor {
  maySee(pack: Pack, account: AccountSummary | null): boolean
  /** Of the ids asked for, the content this account may lend to a table. */
  shareable(account: AccountSummary | null, ids: unknown[]): Room['shared']
  shownToTable(shared: Room['shared']): Room['shared']
}

export interface Core {
  io: TableIo

  // Game systems
  packs(): Pack[]
  packFor(id: string | null): Pack | null
  /** What keeps a game system from loading, as a sentence. */
  whyUnloaded(id: string): string
  /** The pack's file as it was when it loaded. */
  packText(pack: Pack): string
  rulesFor(pack: Pack | null): CombatRules | null
  bestiaryFor(pack: Pack | null): Creature[]
  /** The resolved sheet; worked out once for each stored character. */
  resolveCharacter(pack: Pack, character: Character): Sheet
  publicSheet(sheet: Sheet | PublicSheet, pack: Pack): SeatSheet
  startablePacks(account: AccountSummary | null): Pack[]

  // Tables
  rooms: Map<TableId, Room>
  createRoom(
    id: TableId,
    wanted: {
      systemId?: string | null
      /** Already hashed. */
      password?: Room['password']
      name?: string
      listed?: boolean
      maxPlayers?: number | null
      shareContent?: boolean
      tutorial?: boolean
    },
  ): Room
  findRoom(id: TableId): Room | null
  nameTaken(room: Room, name: string, token: SeatToken): boolean
  hostOf(room: Room): Seat | null
  tierOfSeat(seat: Seat): Tier
  hostTier(room: Room): Tier
  publicSeat(seat: Seat, room: Room): PlayerRecord
  playerList(room: Room): PlayerRecord[]
  removeSeat(room: Room, seat: Seat, why?: string): void
  stopTable(id: TableId, by: { by?: string; reason?: string }): Answer<{ disconnected: number }>
  /** Saves soon. `afterwards` is called once the table is on the disk as it is now. */
  saveTable(room: Room, afterwards?: () => void): void
  deleteTable(id: TableId): void
  /** Writes every table that waits for it. Answers those that couldn't be written. */
  flushAll(): TableId[]
  gamesList(): GameRecord[]
  /** The ids of every table, live or saved, that an account hosts. */
  tablesOf(accountId: string): Set<TableId>

  // What the table is told
  /** Logs a line, saves the table and sends it to everybody who may see it. */
  broadcast(room: Room, line: Line): LogEntry
  viewFor(entry: LogEntry, seat: Seat | null): SeenEntry
  /** Makes a push that is sent once for all that one tick changes, before the answers to it. */
  gathered<T>(push: (about: T) => void): (about: T) => void
  pushRoom(room: Room): void
  pushPlayers(room: Room): void
  /** Everybody's characters, or of a large party a part of what the GM's page doesn't have yet. */
  partyFor(
    room: Room,
    gm: Seat,
    small: number,
  ): { party: PartyEntry[]; left: Seat[]; isWhole: boolean }
  /** Sends a GM's page one of the characters that `partyFor` left for later. */
  sendEntry(room: Room, gm: Seat, seat: Seat): void
  /** Sends a seat its own character, which somebody else changed. */
  tellOwner(room: Room, seat: Seat): void
  /** Soon gives a seat what its character had to leave behind, as far as the table's rules take it by now. */
  giveBack(room: Room, seat: Seat): void
  /** Tells the GMs that a seat's character changed: of a crowd that changes at once, a few a tick. */
  notifyParty(room: Room, changedSeat: Seat, bySeat: Seat | null): void

  // What one seat sees
  roomInfo(room: Room, seat: Seat): RoomView
  hurtOf(room: Room, seatId: SeatId): number | null
  combatantFor(room: Room, token: Token): string | null
  playFx(room: Room, actor: Seat, kind: FxKind, targetId: string | null): void
  situationsFor(room: Room, seat: Seat, targetId: string | null, ranged: boolean): Facts

  // Who owns a part of the table
  encounters: Encounters
  party: Party
  presence: PresenceKeeper
  markOffline(room: Room, seat: Seat, connectionId: string): void
  restart: RestartScheduler
  startGuide(room: Room, seat: Seat): void
  guideSaw(room: Room, seat: Seat, action: 'chat' | 'roll' | 'character'): void

  // The public service; on a host's own machine these are small
  accounts: Accounts
  content: ContentDoor
  tickets: TicketDesk
}
