// The page's connection to its table: it joins again whenever it comes back, and what the server says becomes state.
import { io, type Socket } from 'socket.io-client'
import type { StoreApi } from 'zustand/vanilla'
import {
  ANSWER_WITHIN,
  type EventName,
  type JoinAnswer,
  type Milliseconds,
  type PayloadOf,
  type RequestName,
  refuse,
  type ServerEvents,
} from '../../../protocol/index.ts'
import { relayAuth } from '../service/relay.ts'
import { publishEffect } from './effects.ts'
import * as change from './state.ts'
import type { JoinProfile, TableState } from './types.ts'

/** What is sent is typed by the operations of the table, event by event. */
type AnyEvents = Socket extends Socket<infer Events> ? Events : never
type ServerSocket = Socket<ServerEvents, AnyEvents>

export interface ConnectionOptions {
  /** Read at every join: the seat's token may have changed since. */
  seatToken: (tableId: string) => string
}

const LONGEST_RETRY_MS = 5000
/** A lost connection may hold this page's own place at a full game for nearly as long. */
const PATIENCE: Milliseconds = 60_000
/** Whoever looks which games there are behind a code takes up a place for a moment, and so did this page. */
const FIRST_PATIENCE: Milliseconds = 3000
const FIRST_RETRY_MS = 1000

export function createConnection(store: StoreApi<TableState>, { seatToken }: ConnectionOptions) {
  const { getState: state, setState: set } = store
  let socket: ServerSocket | null = null
  let profile: JoinProfile | null = null
  let unnamed = 0
  /** Until when a game that is open, but turned this page away, is asked again; null while all is well. */
  let patientUntil: Milliseconds | null = null
  /** Also before a page that was loaded anew sits again. */
  let heldSeat = false

  const localId = () => `local-${Date.now()}-${++unnamed}`

  function close(): void {
    const old = socket
    // Not current any more, so its last events touch nothing.
    socket = null
    old?.disconnect()
  }

  function join(next: JoinProfile, comesBack = false): void {
    close()
    profile = next
    patientUntil = null
    heldSeat = comesBack || state().me !== null
    set(change.joining())
    const opened: ServerSocket = io({
      reconnectionDelayMax: LONGEST_RETRY_MS,
      auth: relayAuth() ?? {},
    })
    socket = opened
    listen(opened)
  }

  function listen(opened: ServerSocket): void {
    /** Does nothing once another connection, or none, is the page's own. */
    const current =
      <Args extends unknown[]>(act: (...args: Args) => void) =>
      (...args: Args) => {
        if (socket === opened) act(...args)
      }
    const end = (because: Partial<TableState>) => {
      close()
      set(because)
    }

    const sitDown = () => {
      if (!profile) return
      opened.emit('join', joinPayload(profile, seatToken(profile.room)), current(answered))
    }
    opened.on('connect', current(sitDown))
    const answered = (answer: JoinAnswer) => {
      if ('error' in answer) end(change.denied(answer.error.message, answer.error.code))
      else {
        patientUntil = null
        heldSeat = true
        set(change.joined(state(), answer))
      }
    }
    const turnedAway = ({ why, stillOpen = false }: { why?: string; stillOpen?: boolean }) => {
      const { status, me } = state()
      patientUntil ??= Date.now() + (heldSeat ? PATIENCE : FIRST_PATIENCE)
      // The seat moved to another page, and that page's game goes on.
      if (status === 'replaced') close()
      else if (stillOpen && Date.now() < patientUntil) {
        opened.disconnect()
        set(me ? change.lost(state()) : change.joining())
        setTimeout(
          current(() => opened.connect()),
          heldSeat ? LONGEST_RETRY_MS : FIRST_RETRY_MS,
        )
      } else end(change.denied(why || 'That game closed.'))
    }
    opened.on(
      'disconnect',
      current(() => set(change.lost(state()))),
    )
    opened.on(
      'connect_error',
      current((fault) => set(change.unreachable(state(), fault.message))),
    )
    opened.on(
      'players',
      current((players) => set(change.playersCame(state(), players))),
    )
    opened.on(
      'event',
      current((entry) => set(change.entryCame(state(), entry, localId))),
    )
    opened.on(
      'room',
      current((room) => set({ room })),
    )
    opened.on(
      'party:loot',
      current((pot) => set({ pot })),
    )
    opened.on(
      'encounter',
      current((view) => set(change.encounterCame(state(), view))),
    )
    opened.on(
      'party:update',
      current((entry) => set(change.partyEntryCame(state(), entry))),
    )
    opened.on(
      'turn',
      current((signal) => set(change.turnCame(signal, Date.now()))),
    )
    opened.on(
      'character:changed',
      current((push) => set(change.characterCame(push, Date.now()))),
    )
    opened.on(
      'restart',
      current((notice) => set(change.restartCame(notice, Date.now()))),
    )
    opened.on('fx', current(publishEffect))
    opened.on(
      'seat:given',
      current((seat) => {
        if (profile) profile = { ...profile, ...seat }
        set(change.lost(state()))
        sitDown()
      }),
    )
    opened.on(
      'replaced',
      current(() => set({ status: 'replaced' })),
    )
    opened.on(
      'kicked',
      current((kick) => end(change.kicked(kick))),
    )
    opened.on(
      'relay:down',
      current((down) => turnedAway(down ?? {})),
    )
  }

  /** Events without an answer are dropped while the connection is down, never sent late. */
  function say<E extends Exclude<EventName, RequestName>>(event: E, payload: PayloadOf<E>): void {
    const name: string = event
    if (socket?.connected) socket.emit(name, payload)
  }

  async function answerTo(event: string, payload: unknown) {
    if (!socket?.connected) return refuse('Not connected to the table.')
    try {
      return (await socket.timeout(ANSWER_WITHIN).emitWithAck(event, payload)) ?? {}
    } catch {
      return refuse('The table didn’t answer. Check your connection.')
    }
  }

  return {
    join,
    leave(): void {
      // First, so that whoever hears of it can still send what is waiting.
      set(change.left())
      if (socket?.connected) socket.emit('leave')
      close()
    },
    /** Every reconnection joins anew, and must not bring the old colour back. */
    keepColor(color: string): void {
      if (profile) profile = { ...profile, color }
    },
    say,
    answerTo,
  }
}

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
