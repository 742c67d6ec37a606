import type {
  CharacterPush,
  EncounterView,
  JoinPayload,
  JoinRefusalCode,
  LinkLine,
  Milliseconds,
  Notice,
  PartyEntry,
  PlayerRecord,
  PotView,
  RestartNotice,
  RoomView,
  SeenEntry,
  Stamp,
  TurnSignal,
} from '../../../protocol/index.ts'

export type Status =
  'idle' | 'connecting' | 'online' | 'reconnecting' | 'denied' | 'replaced' | 'kicked'

/** Said to this page alone, which gives it an id of its own. */
export type KeptNotice = Notice & { id: string; isNotice: true }

/** An entry of the log as this page keeps it. */
export type Entry = SeenEntry | KeptNotice

/** Something from a sheet or a catalog that was put into the chat. */
export type SharedCard = LinkLine & Stamp

/** What somebody typed, on its way into the log. */
export interface Word {
  id: string
  text: string
  /** The table never heard it. */
  isLost: boolean
}

/** A seat's character, as a GM's page has it. */
export interface KnownEntry extends PartyEntry {
  /** From before the last join. The player may have changed it since. */
  isOld?: true
}

/** Everything this page knows of its table. Only what changed is a new value. */
export interface TableState {
  status: Status
  /** The sentence the gate shows. */
  error: string
  errorCode: JoinRefusalCode | ''
  /** The own seat. Stays after the seat moved to another page, so test the status first. */
  me: PlayerRecord | null
  roomId: string
  room: RoomView | null
  /** Goes up at every join; what must be loaded again for each join watches it. */
  session: number
  players: PlayerRecord[]
  /** What came live since the last join, oldest first. */
  log: Entry[]
  /** What the join brought, kept apart until somebody asks for it. */
  history: Entry[]
  words: Word[]
  /** What became of this seat's last roll, as long as the log doesn't tell. */
  ownRoll: 'on its way' | 'lost' | null
  /** Every seat's character, for GMs. */
  party: KnownEntry[]
  /** The party's purse and loot, and the GM's shop. */
  pot: PotView
  encounter: EncounterView
  /** The combatant this seat aims at. */
  targetId: string | null
  turnSignal: (TurnSignal & { at: Milliseconds }) | null
  characterPush: (CharacterPush & { at: Milliseconds }) | null
  kickReason: string
  kickKind: 'ended' | ''
  restartInfo: (RestartNotice & { arrivedAt: Milliseconds }) | null
}

/** What a join is made of. The seat token is read at the moment of sending. */
export interface JoinProfile extends Partial<Omit<JoinPayload, 'roomId' | 'token'>> {
  name: string
  room: string
  color: string
}
