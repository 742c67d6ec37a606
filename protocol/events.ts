// Every event of the table connection: what a page sends with it and what it is answered.
// Both ends take their types from here; the server still reads every payload as if a stranger wrote it.
import type { Character } from '../engine/types.ts'
import type { Answer, Fraction, Milliseconds, Refusal, SeatId } from './basics.ts'
import type { CreatureSummary, EncounterView } from './encounter.ts'
import type { Notice, RollResult, SeenEntry } from './log.ts'
import type { Fx, Grid, Light, StairDirection, Token, Wall } from './map.ts'
import type { ModerationLists, PartyEntry, PlayerRecord, SeatSheet } from './people.ts'
import type { PotView, Purse, StockLine } from './pot.ts'
import type { GameRecord, JoinAnswer, JoinPayload, RestartNotice, RoomView } from './room.ts'

/** An event with its payload and its answer; `never` as an answer means that none is given. */
interface Event<Payload, Reply> {
  payload: Payload
  answer: Reply
}

type Nothing = Record<string, never>

export type RollTarget =
  | { kind: 'skill'; key: string; template: string }
  | { kind: 'stat'; key: string; template: string; attribute?: string; label?: string }
  | { kind: 'list'; list: string; row: number; roll: string }

export interface SheetRoll {
  target: RollTarget
  /** Kept for older pages; the server works the mode out by itself. */
  mode?: string | null
  secret?: boolean
  riders?: string[]
  targetId?: string
}

export interface LevelUpRequest {
  method: 'roll' | 'average'
  choices: Record<string, { ref?: string; name?: string; increases?: Record<string, number> }>
}

export interface CastRequest {
  list: string
  row: number
  level?: number
  pact?: boolean
}

export interface EffectRequest {
  kind: 'condition' | 'effect'
  ref?: string
  name?: string
  note?: string
  rounds?: number | null
}

export type ShareRef =
  | { kind: 'row'; list: string; index: number }
  | { kind: 'catalog'; list: string; name: string }
  | { kind: 'feature'; set: string; key: string }

export interface LootRequest {
  /** The counts may come as they were typed. */
  purse?: Record<string, number | string>
  name?: string
  ref?: string
  quantity?: number
  note?: string
}

export interface ModerateRequest {
  action: 'kick' | 'timeout' | 'ban' | 'mute' | 'unban' | 'unmute'
  seatId?: SeatId
  /** Names the ban or the mute that is lifted, as its row does. */
  token?: string
  minutes?: number | null
  reason?: string
}

export interface RoomChanges {
  systemId?: string
  password?: string | null
  name?: string
  maxPlayers?: number | null
  shareContent?: boolean
  /** Ids of the content to lend to the table. */
  shared?: string[]
  listed?: boolean
}

export type NewToken = Partial<
  Pick<
    Token,
    | 'label'
    | 'color'
    | 'x'
    | 'y'
    | 'seatId'
    | 'creatureId'
    | 'combatantId'
    | 'size'
    | 'hp'
    | 'maxHp'
    | 'sight'
    | 'darkvision'
    | 'art'
    | 'symbol'
    | 'elevation'
  >
>

export type NewWall = Pick<Wall, 'x1' | 'y1' | 'x2' | 'y2'> & {
  door?: boolean
  locked?: boolean
  pickDC?: number
}

/** One end moves to a point, or the whole wall slides. */
export interface WallMove {
  end?: 1 | 2
  x?: Fraction
  y?: Fraction
  dx?: Fraction
  dy?: Fraction
}

export interface NewStair {
  x: Fraction
  y: Fraction
  toSceneId: string
  label?: string
  direction?: StairDirection
}

type CharacterAnswer = { character: Character; sheet: SeatSheet } | Refusal
type LevelUpAnswer = Answer<{ level: number; gain: number; die: number }>

export interface TableEvents {
  'games:list': Event<Nothing, { games: GameRecord[] } | Refusal>
  /** The rules of the table's game from that character on, or from the start where they changed meanwhile. */
  'games:rules': Event<{ from: number }, { text: string; from: number; of: number } | Refusal>
  join: Event<JoinPayload, JoinAnswer>
  leave: Event<undefined, never>
  'seat:color': Event<{ color: string }, Answer<{ color: string }>>
  'room:update': Event<RoomChanges, Answer<{ room: RoomView }>>
  /** Answered in its turn: all that the page said before it has been dealt with. */
  'room:heard': Event<Nothing, Answer>

  'map:token:add': Event<NewToken, Answer<{ token: Token }>>
  'map:token:move': Event<{ id: string; x: Fraction; y: Fraction }, Answer>
  'map:token:remove': Event<{ id: string }, Answer>
  'map:clear': Event<Nothing, Answer>
  'map:wall:move': Event<{ id: string } & WallMove, Answer>
  'map:token:size': Event<{ id: string; size: number }, Answer>
  'gm:labels:set': Event<{ key: string; name: string }, Answer>
  'map:scene:add': Event<{ label?: string }, Answer<{ id: string; editing: string | null }>>
  'map:scene:show': Event<{ id: string }, Answer>
  'map:scene:rename': Event<{ id: string; label: string }, Answer>
  'map:scene:remove': Event<{ id: string }, Answer>
  'map:scene:edit': Event<{ id?: string | null }, Answer<{ editing: string | null }>>
  'map:token:send': Event<{ tokenId: string; stairId: string }, Answer>
  'map:token:elevation': Event<{ id: string; feet: number }, Answer>
  'map:stair:add': Event<NewStair, Answer<{ id: string }>>
  'map:stair:remove': Event<{ id: string }, Answer>
  'map:stair:use': Event<{ id: string }, Answer>
  'map:wall:add': Event<NewWall, Answer<{ wall: Wall }>>
  'map:wall:remove': Event<{ id: string }, Answer>
  'map:door:set': Event<{ id: string; open: boolean }, Answer>
  'map:door:lock': Event<{ id: string; locked: boolean; pickDC?: number }, Answer>
  'map:door:pick': Event<{ id: string; roll?: string }, Answer<{ picked: boolean; total: number }>>
  'map:grid:set': Event<
    { squares?: number; feet?: number; show?: boolean; rows?: number | null },
    Answer<{ grid: Grid }>
  >
  'map:light:set': Event<
    { on?: boolean; lights?: Partial<Light>[] },
    Answer<{ lights: Light[]; lighting: boolean }>
  >
  'map:fog:set': Event<{ on: boolean }, Answer<{ fogOn: boolean }>>

  'gm:kick': Event<{ seatId: SeatId }, never>
  'gm:moderate': Event<ModerateRequest, Answer<ModerationLists>>
  report: Event<{ seatId: SeatId; reason: string; detail: string }, Answer<{ id: string }>>
  'gm:cogm': Event<{ seatId: SeatId; on: boolean }, Answer>
  'gm:table:delete': Event<{ confirm: string }, Answer>
  /** Gives a seat whose player is away, or was sent away, to somebody who sits at the table. */
  'gm:seat:give': Event<{ seatId: SeatId; to: SeatId }, Answer>
  'gm:moderation:list': Event<Nothing, Answer<ModerationLists & { durations: number[] }>>

  'character:save': Event<
    { character: Character | null; fresh?: boolean },
    { character: Character; created: boolean; sheet: SeatSheet } | Refusal
  >
  'character:levelUp': Event<LevelUpRequest, LevelUpAnswer>
  'character:spendHitDie': Event<Nothing, Answer<{ healed: number }>>
  'gm:character:spendHitDie': Event<{ seatId: SeatId }, Answer<{ healed: number }>>
  'gm:rest': Event<{ kind: 'short' | 'long'; seatIds: SeatId[] }, Answer<{ rested: number }>>
  'gm:rest:end': Event<Nothing, Answer>
  'character:finishRest': Event<Nothing, Answer>
  'character:cast': Event<CastRequest, Answer<{ level: number }>>
  'character:roll': Event<SheetRoll, never>
  'builder:roll': Event<Nothing, { results: Pick<RollResult, 'total' | 'dice'>[] } | Refusal>

  'gm:bestiary': Event<{ query: string }, { creatures: CreatureSummary[] } | Refusal>
  'gm:encounter:add': Event<{ key: string; count?: number; rollHp?: boolean }, Answer>
  'gm:encounter:addParty': Event<Nothing, Answer<{ added: number }>>
  'gm:encounter:remove': Event<{ id: string }, Answer>
  'gm:encounter:clear': Event<Nothing, Answer>
  'gm:encounter:hp': Event<{ id: string; hp: number }, Answer>
  'gm:encounter:initiative': Event<Nothing, Answer>
  /** Ends the turn of whoever is named. Without a name it is whoever has the turn. */
  'gm:encounter:next': Event<{ combatantId?: string }, Answer>
  'gm:music:play': Event<{ file?: string; mood?: string; loop?: boolean; volume?: number }, Answer>
  'gm:music:stop': Event<Nothing, Answer>
  'gm:music:volume': Event<{ volume: number }, Answer>
  'gm:music:remove': Event<{ file: string }, Answer>
  /** The same, for its own player too. */
  'encounter:endTurn': Event<{ combatantId?: string }, Answer>
  'encounter:effect:add': Event<EffectRequest & { targetId: string }, Answer>

  'party:add': Event<LootRequest, Answer>
  'party:take': Event<{ id: string; list?: string }, Answer>
  'party:drop': Event<{ id: string }, Answer>
  'party:divide': Event<{ seatIds: SeatId[] }, Answer<{ each: Purse; left: Purse }>>
  'party:give': Event<LootRequest & { seatId: SeatId }, Answer>
  'shop:set': Event<{ open?: boolean; name?: string; stock?: Partial<StockLine>[] }, Answer>
  'shop:buy': Event<{ id: string }, Answer<{ name: string; broke: string | null }>>
  'xp:award': Event<
    { seatIds: SeatId[]; each: number; why?: string },
    Answer<{ each: number; to: string[] }>
  >
  'xp:encounter': Event<Nothing, Answer<{ total: number; from: { name: string; xp: number }[] }>>

  'encounter:reaction': Event<{ note?: string }, Answer>
  'encounter:reaction:clear': Event<{ combatantId?: string }, Answer>
  'encounter:effect:self': Event<EffectRequest, Answer>
  'encounter:effect:remove': Event<{ targetId: string; effectId: string }, Answer>
  'gm:monster:roll': Event<
    {
      combatantId: string
      action: number
      part: 'attack' | 'damage'
      targetId?: string
      mode?: string | null
    },
    Answer
  >
  'gm:monster:custom': Event<
    { creature?: unknown; creatures?: unknown[] },
    Answer<{ added: number }>
  >

  /**
   * The whole party. But a page that `asksOn` is answered one character at a time, and how many are `left`: where an
   * answer says `more`, everybody else is as the page has them. After a `missed` answer all come again. A relay carries
   * no more at once either, so there whoever doesn't ask on is sent the rest, each as a "party:update".
   */
  'gm:party': Event<
    { asksOn?: true; missed?: true },
    { party: PartyEntry[]; more?: true; left?: number } | Refusal
  >
  'gm:character:save': Event<{ seatId: SeatId; character: Character }, CharacterAnswer>
  'gm:character:levelUp': Event<LevelUpRequest & { seatId: SeatId }, LevelUpAnswer>
  'gm:character:cast': Event<CastRequest & { seatId: SeatId }, Answer<{ level: number }>>
  'gm:character:roll': Event<SheetRoll & { seatId: SeatId }, never>

  chat: Event<{ text: string }, never>
  'chat:share': Event<{ ref: ShareRef }, Answer>
  roll: Event<{ formula: string; label?: string; secret?: boolean }, never>
}

export type EventName = keyof TableEvents
export type PayloadOf<E extends EventName> = TableEvents[E]['payload']
export type AnswerOf<E extends EventName> = TableEvents[E]['answer']

/** Events whose answer a page may wait for. */
export type RequestName = {
  [E in EventName]: [AnswerOf<E>] extends [never] ? never : E
}[EventName]

/** Events that are never answered; what the server has against them it says as a notice. */
export const UNANSWERED: ReadonlySet<string> = new Set<Exclude<EventName, RequestName>>([
  'leave',
  'gm:kick',
  'character:roll',
  'gm:character:roll',
  'chat',
  'roll',
])

export interface TurnSignal {
  round: number
  combatantId: string
  name: string
}

export interface CharacterPush {
  character: Character
  sheet: SeatSheet
}

export interface Kicked {
  reason?: string
  /** "ended": the whole game was stopped, not just this seat's place in it. */
  kind?: 'ended'
}

/** What the server sends of its own accord. */
export interface ServerEvents {
  event: (entry: SeenEntry | Notice) => void
  room: (view: RoomView) => void
  players: (players: PlayerRecord[]) => void
  'party:update': (entry: PartyEntry) => void
  'party:loot': (pot: PotView) => void
  encounter: (view: EncounterView) => void
  turn: (signal: TurnSignal) => void
  'character:changed': (push: CharacterPush) => void
  fx: (effect: Fx) => void
  kicked: (kicked?: Kicked) => void
  replaced: () => void
  /** The GM gave this page another seat, which goes by this name and colour. It is there once the page joins again. */
  'seat:given': (seat: Pick<PlayerRecord, 'name' | 'color'>) => void
  restart: (notice: RestartNotice | null) => void
  /** `stillOpen`: the same code may lead to the game again in a moment. */
  'relay:down': (down: { why?: string; stillOpen?: boolean }) => void
}

/**
 * What a page sends, in the form that Socket.IO's types take. Where the answer to a join has `heard`, the page puts a
 * mark behind each payload, and the next `heard` names the last mark that came.
 */
export type PageEvents = {
  [E in EventName]: (payload: PayloadOf<E>, answer: (reply: AnswerOf<E>) => void) => void
} & {
  /** Whoever holds the page's line answers at once, also for a game that is hosted elsewhere. */
  alive: (answer: () => void) => void
  /**
   * Whose game this is: a name that the service has for the account, and nobody else. Never asked of the game itself,
   * which could say that it is anybody's.
   */
  'relay:host': (answer: (name: string) => void) => void
}

/** How long a page waits for an answer. */
export const ANSWER_WITHIN: Milliseconds = 8000
