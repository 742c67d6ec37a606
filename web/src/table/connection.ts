// The page's connection to its table: it joins again over every new line, and what the server says becomes state.
import type { StoreApi } from 'zustand/vanilla'
import {
  ANSWER_WITHIN,
  type EventName,
  type JoinAnswer,
  type Milliseconds,
  type PayloadOf,
  type RequestName,
  refuse,
  refused,
} from '../../../protocol/index.ts'
import { relayCodeFromPath } from '../service/relay.ts'
import { relayedBy } from '../stored/seat-token.ts'
import { isPress, onItsWay } from '../ui/in-motion.ts'
import { createErrands, type Errand, NO_ANSWER } from './errands.ts'
import { publishFx } from './fx.ts'
import { createLine, type ServerSocket } from './line.ts'
import * as change from './state.ts'
import type { JoinProfile, TableState } from './types.ts'

export interface ConnectionOptions {
  /** Read at every join: the seat's token may have changed since. */
  seatToken: (tableId: string) => string
  /** What has to be settled before somebody sits down; null when nothing has. It never fails. */
  beforeJoin?: (profile: JoinProfile) => Promise<unknown> | null
}

/** Somebody’s lost connection may hold the last place at a full game for nearly as long. */
const PATIENCE: Milliseconds = 60_000
/** Whoever looks which games there are behind a code takes up a place for a moment, and so did this page. */
const FIRST_PATIENCE: Milliseconds = 3000
const FIRST_RETRY: Milliseconds = 1000
const LATER_RETRY: Milliseconds = 5000

const AWAY = refuse('Not connected to the table.')

export function createConnection(
  store: StoreApi<TableState>,
  { seatToken, beforeJoin }: ConnectionOptions,
) {
  const { getState: state, setState: set } = store
  const line = createLine({
    onLine: listen,
    onLost: () => set(change.lost(state())),
    onUnreachable: (why) => set(change.unreachable(state(), why)),
  })
  const errands = createErrands((errand) => {
    line.check()
    // It may have been dropped without a word.
    if (!errand.isAnswered) askLast()
  })
  /** The line over which the table has answered the join. */
  let seatedOver: ServerSocket | null = null
  /** A host that reads no marks would take one for the function that hears its answer. */
  let readsMarks = false
  let profile: JoinProfile | null = null
  let unnamed = 0
  /** Until when a game that is open, but turned this page away, is asked again; null while all is well. */
  let patientUntil: Milliseconds | null = null
  /** Whether this browser had a seat here, also before the page was loaded anew. */
  let heldSeat = false

  const localId = () => `local-${Date.now()}-${++unnamed}`

  function join(next: JoinProfile, comesBack = false): void {
    profile = next
    patientUntil = null
    heldSeat = comesBack || state().me !== null
    set(change.joining())
    const open = () => {
      if (profile === next && state().status === 'connecting') line.open()
    }
    const settled = beforeJoin?.(next)
    if (settled) void settled.then(open)
    else open()
  }

  /** Nobody at this table will answer any more. */
  function end(because: Partial<TableState>): void {
    line.close()
    set(because)
    errands.endAll(AWAY)
  }

  function listen(socket: ServerSocket): void {
    const sit = (before: readonly Errand[], answer: JoinAnswer) => {
      if ('error' in answer) return end(change.denied(answer.error.message, answer.error.code))
      patientUntil = null
      heldSeat = true
      seatedOver = socket
      readsMarks = answer.heard !== undefined
      const hasSaid = before.some(({ isAnswered }) => !isAnswered)
      set(change.joined(state(), answer, hasSaid))
      errands.joinedAnew(before, answer.heard)
      line.check()
    }
    const sitDown = () => {
      if (!profile) return
      // First, so that its answer doesn't wait behind a whole table on a slow line.
      line.check(true)
      const before = errands.all()
      const payload = joinPayload(profile, seatToken(profile.room))
      socket.emit('join', payload, (answer: JoinAnswer) => sit(before, answer))
    }
    const turnedAway = ({ why, stillOpen = false }: { why?: string; stillOpen?: boolean }) => {
      const { status, me } = state()
      patientUntil ??= Date.now() + (heldSeat ? PATIENCE : FIRST_PATIENCE)
      // The seat moved to another page, and that page's game goes on.
      if (status === 'replaced') line.close()
      else if (stillOpen && Date.now() < patientUntil) {
        line.close()
        set(me ? change.lost(state()) : change.joining())
        line.openIn(heldSeat ? LATER_RETRY : FIRST_RETRY)
      } else end(change.denied(why || 'That game closed.'))
    }
    /** The seat at a game behind a code goes by whose it is, and only the service's word counts for that. */
    const sitAtSomebodys = (isAskedAgain = false) => {
      let host = ''
      socket.emit('relay:host', (name: string) => {
        host = name
      })
      const told = () => {
        // A line that blinks may lose one answer and bring the next.
        if (!host && !isAskedAgain) return sitAtSomebodys(true)
        relayedBy(host)
        sitDown()
      }
      // Every game answers this, and after that: a service that doesn't know the question keeps nobody out.
      socket.emit('games:list', {}, told)
      line.check(true)
    }
    socket.on('connect', () => (relayCodeFromPath() === null ? sitDown() : sitAtSomebodys()))
    socket.on('players', (players) => set(change.playersCame(state(), players)))
    socket.on('event', (entry) => {
      const isNotice = !('id' in entry)
      const isOwn = 'fromId' in entry && entry.fromId === state().me?.id
      if (isNotice || isOwn) errands.entryCame(isNotice ? 'notice' : entry.type)
      set(change.entryCame(state(), entry, localId))
    })
    socket.on('room', (room) => set({ room }))
    socket.on('party:loot', (pot) => set({ pot }))
    socket.on('encounter', (view) => set(change.encounterCame(state(), view)))
    socket.on('party:update', (entry) => set(change.partyEntryCame(state(), entry)))
    socket.on('turn', (signal) => set(change.turnCame(signal, Date.now())))
    socket.on('character:changed', (push) => set(change.characterCame(push, Date.now())))
    socket.on('restart', (notice) => set(change.restartCame(notice, Date.now())))
    socket.on('fx', publishFx)
    socket.on('seat:given', (seat) => {
      if (profile) profile = { ...profile, ...seat }
      set(change.lost(state()))
      sitDown()
    })
    socket.on('replaced', () => {
      set({ status: 'replaced' })
      errands.endAll(AWAY)
    })
    socket.on('kicked', (kick) => end(change.kicked(kick)))
    socket.on('relay:down', (down) => turnedAway(down ?? {}))
  }

  /** Null before the join is answered and without a line: nothing is kept to be sent late. */
  function send(event: string, payload: unknown, isAnswered: boolean): Errand | null {
    const socket = line.socket()
    if (!socket || socket !== seatedOver) return null
    const errand = errands.begin(event, payload, isAnswered)
    const sent = readsMarks ? [payload, errands.markOf(errand)] : [payload]
    if (isAnswered) socket.emit(event, ...sent, (answer?: object) => errand.end(answer ?? {}))
    else socket.emit(event, ...sent)
    return errand
  }

  /** Asks for nothing but an answer, which comes after whatever became of all that was sent before. */
  const askLast = () => send(readsMarks ? 'room:heard' : 'games:list', {}, true)

  /**
   * An answer that is overdue still counts for the button that was pressed, and for nothing else. Where none can follow
   * any more, the button is let go; without a line, the next join tells.
   */
  function within(errand: Errand): Errand['answer'] {
    return new Promise((resolve) => {
      const late = setTimeout(() => {
        resolve(NO_ANSWER)
        askLast()?.answer.then(() => errand.end(NO_ANSWER))
      }, ANSWER_WITHIN)
      errand.answer.then((given) => {
        clearTimeout(late)
        resolve(given)
      })
    })
  }

  /** What the seat's last roll has come to, once this one is sent or has ended. */
  function tellOfRoll(errand: Errand, isLost = false): void {
    if (errand.entry !== 'roll') return
    set({ ownRoll: errands.isRolling() ? 'on its way' : isLost ? 'lost' : null })
  }

  /** The same press, while it is on its way already: another one adds nothing to it. */
  const pressedBefore = (event: string, payload: unknown) =>
    isPress() ? errands.find(event, payload) : undefined

  return {
    join,
    leave(): void {
      // First, so that whoever hears of it can still send what is waiting.
      set(change.left())
      line.socket()?.emit('leave')
      line.close()
      errands.endAll(AWAY)
    },
    /** Every reconnection joins anew, and must not bring the old colour back. */
    keepColor(color: string): void {
      if (profile) profile = { ...profile, color }
    },
    /** Events without an answer are dropped while the connection is down, never sent late. */
    say<E extends Exclude<EventName, RequestName>>(event: E, payload: PayloadOf<E>): void {
      const before = pressedBefore(event, payload)
      const errand = before ?? send(event, payload, false)
      if (!errand) return
      onItsWay(errand.answer)
      if (before) return
      tellOfRoll(errand)
      errand.answer.then((answer) => {
        const isLost = refused(answer) && state().status === 'online'
        tellOfRoll(errand, isLost)
        if (!isLost) return
        const notice = { type: 'system', text: LOST_PRESS, at: Date.now() } as const
        set(change.entryCame(state(), notice, localId))
      })
    },
    /** What somebody typed stays in sight until it stands in the log. It may be typed twice. */
    sayTyped<E extends 'chat' | 'roll'>(event: E, payload: PayloadOf<E>, text: string): void {
      const errand = send(event, payload, false)
      if (!errand) return
      const id = errands.markOf(errand)
      set(change.wordSaid(state(), { id, text, isLost: false }))
      errand.answer.then((answer) => {
        set(refused(answer) ? change.wordLost(state(), id) : change.wordGone(state(), id))
        // Another one that was pressed may be lost with it.
        tellOfRoll(errand, refused(answer) && state().ownRoll === 'lost')
      })
    },
    async answerTo(event: string, payload: unknown) {
      const errand = pressedBefore(event, payload) ?? send(event, payload, true)
      if (!errand) return AWAY
      onItsWay(errand.answer)
      return within(errand)
    },
  }
}

const LOST_PRESS =
  'Your last press may not have reached the table. If nothing came of it, press again.'

function joinPayload(profile: JoinProfile, token: string) {
  return {
    name: profile.name,
    roomId: profile.room,
    color: profile.color,
    token,
    password: profile.password ?? '',
    systemId: profile.systemId ?? '',
    gameName: profile.gameName ?? '',
    listed: profile.listed !== false,
    maxPlayers: profile.maxPlayers ?? null,
    shareContent: profile.shareContent === true,
  }
}
