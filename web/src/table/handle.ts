// The one object through which every screen reaches its table: what the page knows, read by selectors, and an
// operation for everything that may be asked. Its operations never change, so handing it on redraws nothing.
import { io, type Socket } from 'socket.io-client'
import { useStore } from 'zustand'
import { createStore, type StoreApi } from 'zustand/vanilla'
import type { Character } from '../../../engine/types.ts'
import {
  ANSWER_WITHIN,
  type AnswerOf,
  type CastRequest,
  type EventName,
  type JoinAnswer,
  type LevelUpRequest,
  type PayloadOf,
  type Refusal,
  type RequestName,
  type RollTarget,
  refuse,
  type ServerEvents,
} from '../../../protocol/index.ts'
import { publishEffect } from './effects.ts'
import { relayAuth } from './relay.ts'
import { REQUESTS, type Requests } from './requests.ts'
import * as change from './state.ts'
import type { JoinProfile, TableState } from './types.ts'

/** What is sent is typed by the operations below, event by event. */
type AnyEvents = Socket extends Socket<infer Events> ? Events : never
type Connection = Socket<ServerEvents, AnyEvents>

/** What an operation resolves with: it never fails, it says why. */
export type Asked<E extends RequestName> = Promise<AnswerOf<E> | Refusal>

type Operations = {
  [Name in keyof Requests]: (
    ...args: Parameters<Requests[Name]['payload']>
  ) => Asked<Requests[Name]['event']>
}

/** What a character may do by itself, and what a GM may do for it. */
export interface CharacterActions {
  levelUp: LevelUpRequest
  spendHitDie: Record<string, never>
  finishRest: Record<string, never>
  cast: CastRequest
}

export interface TableHandle extends Operations {
  /** Reads a part of the state; the component is drawn again only when that part changes. */
  use<T>(selector: (state: TableState) => T): T
  state(): TableState
  subscribe(listener: (state: TableState, before: TableState) => void): () => void

  join(profile: JoinProfile): void
  leave(): void
  showHistory(): void
  chooseTarget(id: string | null): void

  roll(formula: string, label?: string, secret?: boolean): void
  chat(text: string): void
  kick(seatId: string): void
  rollCharacter(target: RollTarget, mode?: null, secret?: boolean, riders?: string[]): void
  rollCharacterFor(
    seatId: string,
    target: RollTarget,
    mode?: null,
    secret?: boolean,
    riders?: string[],
  ): void

  loadParty(): Asked<'gm:party'>
  saveCharacterFor(seatId: string, character: Character): Asked<'gm:character:save'>
  characterAction<A extends keyof CharacterActions>(
    action: A,
    payload: CharacterActions[A],
    seatId?: string,
  ): Promise<Record<string, unknown>>
  monsterRoll(
    combatantId: string,
    action: number,
    part: 'attack' | 'damage',
    mode?: string | null,
  ): Asked<'gm:monster:roll'>
  /** The GM's panels send the rest through this door. */
  gm<E extends RequestName>(event: E, payload: PayloadOf<E>): Asked<E>
}

export interface TableOptions {
  /** Read at every join: the seat's token may have changed since. */
  seatToken: (tableId: string) => string
}

const LONGEST_RETRY_MS = 5000

export function createTable({ seatToken }: TableOptions): TableHandle {
  const store: StoreApi<TableState> = createStore(() => change.START)
  const { getState: state, setState: set } = store
  let socket: Connection | null = null
  let profile: JoinProfile | null = null
  let unnamed = 0

  const localId = () => `local-${Date.now()}-${++unnamed}`

  function close(): void {
    const old = socket
    // Not current any more, so its last events touch nothing.
    socket = null
    old?.disconnect()
  }

  function join(next: JoinProfile): void {
    close()
    profile = next
    set(change.joining())
    const opened: Connection = io({
      reconnectionDelayMax: LONGEST_RETRY_MS,
      auth: relayAuth() ?? {},
    })
    socket = opened
    listen(opened)
  }

  function listen(opened: Connection): void {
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

    opened.on(
      'connect',
      current(() => {
        if (!profile) return
        opened.emit('join', joinPayload(profile, seatToken(profile.room)), current(answered))
      }),
    )
    const answered = (answer: JoinAnswer) => {
      if ('error' in answer) end(change.denied(answer.error.message, answer.error.code))
      else set(change.joined(state(), answer))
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
      'replaced',
      current(() => set({ status: 'replaced' })),
    )
    opened.on(
      'kicked',
      current((kick) => end(change.kicked(kick))),
    )
    opened.on(
      'relay:down',
      current((down) => end(change.denied(down.why || 'That game closed.'))),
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

  const ask = <E extends RequestName>(event: E, payload: PayloadOf<E>): Asked<E> =>
    answerTo(event, payload)

  const aim = () => {
    const { targetId } = state()
    return targetId === null ? {} : { targetId }
  }

  return {
    ...operations(answerTo),
    use: (selector) => useStore(store, selector),
    state,
    subscribe: store.subscribe,

    join,
    leave() {
      // First, so that whoever hears of it can still send what is waiting.
      set(change.left())
      if (socket?.connected) socket.emit('leave')
      close()
    },
    async setColor(color) {
      const answer = await ask('seat:color', { color })
      // Every reconnection joins anew, and must not bring the old colour back.
      if (profile && !('error' in answer)) profile = { ...profile, color }
      return answer
    },
    showHistory: () => set(change.historyShown(state())),
    chooseTarget: (targetId) => set({ targetId }),

    roll: (formula, label = '', secret = false) => say('roll', { formula, label, secret }),
    chat: (text) => say('chat', { text }),
    kick: (seatId) => say('gm:kick', { seatId }),
    rollCharacter: (target, mode = null, secret = false, riders = []) =>
      say('character:roll', { target, mode, secret, riders, ...aim() }),
    rollCharacterFor: (seatId, target, mode = null, secret = false, riders = []) =>
      say('gm:character:roll', { seatId, target, mode, secret, riders, ...aim() }),

    async loadParty() {
      const answer = await ask('gm:party', {})
      if ('party' in answer) set({ party: answer.party })
      return answer
    },
    async saveCharacterFor(seatId, character) {
      const answer = await ask('gm:character:save', { seatId, character })
      const entry = state().party.find((each) => each.seatId === seatId)
      if ('character' in answer && entry) {
        const { character: saved, sheet } = answer
        set(change.partyEntryCame(state(), { ...entry, character: saved, sheet }))
      }
      return answer
    },
    characterAction: (action, payload, seatId) =>
      seatId === undefined
        ? answerTo(`character:${action}`, payload)
        : answerTo(`gm:character:${action}`, { ...payload, seatId }),
    monsterRoll: (combatantId, action, part, mode = null) =>
      ask('gm:monster:roll', { combatantId, action, part, mode, ...aim() }),
    gm: ask,
  }
}

type AnyRequest = { event: string; payload: (...args: never[]) => unknown }

/** Every request of the table of requests, as an operation of its own name. */
function operations(ask: (event: string, payload: unknown) => Promise<unknown>): Operations {
  const requests: [string, AnyRequest][] = Object.entries(REQUESTS)
  const made = requests.map(([name, { event, payload }]) => [
    name,
    (...args: never[]) => ask(event, payload(...args)),
  ])
  return Object.fromEntries(made)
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
