// How each thing that happens to a table changes what the page knows of it. Pure: no connection, no clock.
import { NEW_CHARACTER_NAME } from '../../../engine/terms.ts'
import type {
  CharacterPush,
  EncounterView,
  JoinReply,
  Kicked,
  Milliseconds,
  Notice,
  PartyEntry,
  PlayerRecord,
  PotView,
  RestartNotice,
  SeatId,
  SeenEntry,
  TurnSignal,
} from '../../../protocol/index.ts'
import { keepSame } from './same.ts'
import type { Entry, KnownEntry, Status, TableState, Word } from './types.ts'

export const MAX_LOG = 300

const EMPTY_POT: PotView = {
  purse: {},
  coins: [],
  loot: [],
  shop: { open: false, name: '', stock: [] },
}
const NO_ENCOUNTER: EncounterView = { round: 0, turn: -1, combatants: [] }

export const START: TableState = {
  status: 'idle',
  error: '',
  errorCode: '',
  me: null,
  roomId: '',
  room: null,
  session: 0,
  players: [],
  log: [],
  history: [],
  words: [],
  ownRoll: null,
  party: [],
  pot: EMPTY_POT,
  encounter: NO_ENCOUNTER,
  targetId: null,
  turnSignal: null,
  characterPush: null,
  kickReason: '',
  kickKind: '',
  restartInfo: null,
}

type Change = Partial<TableState>

export function joining(): Change {
  return { status: 'connecting', error: '', errorCode: '', turnSignal: null, ownRoll: null }
}

/** `hasSaid`: something that is never answered was on its way when the last line was lost. */
export function joined(state: TableState, reply: JoinReply, hasSaid = false): Change {
  const history = reply.history ?? []
  const log = hasSaid ? fromOwnNews(state, history, reply.you.id) : []
  return {
    status: 'online',
    error: '',
    errorCode: '',
    me: reply.you,
    roomId: reply.roomId,
    room: reply.room,
    session: state.session + 1,
    players: reply.players,
    log,
    // What is shown already isn't offered as earlier.
    history: history.slice(0, history.length - log.length),
    // Words on their way were meant for the people at that table.
    words: reply.roomId === state.roomId ? state.words : [],
    encounter: reply.encounter ?? state.encounter,
    pot: reply.party ?? state.pot,
    party: state.party.map((entry) => ({ ...entry, isOld: true })),
  }
}

/** What came since this seat's first entry that isn't known here: it goes on in the log. */
function fromOwnNews({ log, history }: TableState, came: SeenEntry[], ownId: SeatId): SeenEntry[] {
  const known = new Set([...log, ...history].map(({ id }) => id))
  const first = came.findIndex(
    (entry) => 'fromId' in entry && entry.fromId === ownId && !known.has(entry.id),
  )
  return first < 0 ? [] : came.slice(first)
}

export function denied(error: string, errorCode: TableState['errorCode'] = ''): Change {
  return { status: 'denied', me: null, error, errorCode }
}

export function left(): Change {
  return {
    status: 'idle',
    error: '',
    errorCode: '',
    me: null,
    players: [],
    log: [],
    history: [],
    words: [],
  }
}

export function lost(state: TableState): Change {
  return { status: state.status === 'replaced' ? 'replaced' : 'reconnecting' }
}

export function unreachable(state: TableState, message: string): Change {
  const status: Status = state.status === 'online' ? 'reconnecting' : state.status
  return { status, error: `Can't reach the table (${message}). Still trying…` }
}

export function kicked(kick: Kicked | undefined): Change {
  return {
    status: 'kicked',
    me: null,
    kickReason: kick?.reason ?? '',
    kickKind: kick?.kind ?? '',
    log: [],
    history: [],
    words: [],
    players: [],
    party: [],
    encounter: NO_ENCOUNTER,
    pot: EMPTY_POT,
  }
}

export function playersCame(state: TableState, players: PlayerRecord[]): Change {
  return { players, me: players.find(({ id }) => id === state.me?.id) ?? state.me }
}

/** A notice comes without an id; the page gives it one, because it draws entries by it. */
export function entryCame(
  state: TableState,
  came: SeenEntry | Notice,
  localId: () => string,
): Change {
  const entry: Entry = 'id' in came ? came : { ...came, id: localId(), isNotice: true }
  if (state.log.some(({ id }) => id === entry.id)) return {}
  return { log: [...state.log, entry].slice(-MAX_LOG) }
}

export function wordSaid({ words }: TableState, word: Word): Change {
  return { words: [...words, word] }
}

/** It stands in the log, or nobody wants to say it any more. */
export function wordGone({ words }: TableState, gone: string): Change {
  return { words: words.filter(({ id }) => id !== gone) }
}

export function wordLost({ words }: TableState, lost: string): Change {
  return { words: words.map((word) => (word.id === lost ? { ...word, isLost: true } : word)) }
}

export function historyShown({ history, log }: TableState): Change {
  const known = new Set(log.map(({ id }) => id))
  return { log: [...history.filter(({ id }) => !known.has(id)), ...log], history: [] }
}

export function encounterCame(state: TableState, came: EncounterView): Change {
  // Of a large fight mostly one combatant has changed.
  const encounter = keepSame(state.encounter, came)
  const aimed = encounter.combatants.some(({ id }) => id === state.targetId)
  return { encounter, targetId: aimed ? state.targetId : null }
}

/** It comes whole whenever somebody sits down; whose sheet is the same needn't be drawn again. */
export function partyCame(
  before: TableState,
  { party, more = false }: { party: PartyEntry[]; more?: boolean },
): Change {
  const known = new Map(before.party.map((entry) => [entry.seatId, entry]))
  const came = party.map((entry) => keepSame(known.get(entry.seatId) ?? entry, entry))
  for (const { seatId } of came) known.delete(seatId)
  if (!more) return { party: came }
  // The others are as they were.
  const places = new Map(before.players.map(({ id }, place) => [id, place]))
  const placeOf = ({ seatId }: PartyEntry) => places.get(seatId) ?? places.size
  const others = [...known.values()].filter(({ seatId }) => places.has(seatId))
  return { party: [...came, ...others].sort((a, b) => placeOf(a) - placeOf(b)) }
}

export function partyEntryCame({ party }: TableState, entry: PartyEntry): Change {
  const known = party.some(({ seatId }) => seatId === entry.seatId)
  return {
    party: known
      ? party.map((each) => (each.seatId === entry.seatId ? entry : each))
      : [...party, entry],
  }
}

export function partyCharacterCame(
  { party }: TableState,
  seatId: SeatId | undefined,
  { character, sheet }: CharacterPush,
): Change {
  const changed = (entry: KnownEntry) => {
    if (entry.seatId !== seatId) return entry
    const { isBlank, ...known } = entry
    // A new one that its GM's page only saved is none that somebody made. The next list knows for sure.
    const isStill = isBlank && character.name === NEW_CHARACTER_NAME
    return { ...known, character, sheet, ...(isStill && { isBlank }) }
  }
  return { party: party.map(changed) }
}

export function turnCame(signal: TurnSignal, at: Milliseconds): Change {
  return { turnSignal: { ...signal, at } }
}

export function characterCame(push: CharacterPush, at: Milliseconds): Change {
  return { characterPush: { ...push, at } }
}

export function restartCame(notice: RestartNotice | null, arrivedAt: Milliseconds): Change {
  return { restartInfo: notice ? { ...notice, arrivedAt } : null }
}
