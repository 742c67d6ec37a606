// The one object through which every screen reaches its table: what the page knows, read by selectors, and an
// operation for everything that may be asked. Its operations never change, so handing it on redraws nothing.
import { useStore } from 'zustand'
import { createStore } from 'zustand/vanilla'
import type { Character } from '../../../engine/types.ts'
import type {
  AnswerOf,
  PayloadOf,
  Refusal,
  RequestName,
  RollTarget,
} from '../../../protocol/index.ts'
import { type ConnectionOptions, createConnection } from './connection.ts'
import { REQUESTS, type Requests } from './requests.ts'
import * as change from './state.ts'
import type { JoinProfile, TableState } from './types.ts'

/** What an operation resolves with: it never fails, it says why. */
export type Asked<E extends RequestName> = Promise<AnswerOf<E> | Refusal>

type Operations = {
  [Name in keyof Requests]: (
    ...args: Parameters<Requests[Name]['payload']>
  ) => Asked<Requests[Name]['event']>
}

/** What a character may do by itself, and what a GM may do for it. */
export type CharacterAction = 'levelUp' | 'spendHitDie' | 'cast'

export interface TableHandle extends Operations {
  /** Reads a part of the state; the component is drawn again only when that part changes. */
  use<T>(selector: (state: TableState) => T): T
  state(): TableState
  subscribe(listener: (state: TableState, before: TableState) => void): () => void

  /** `comesBack`: whether this browser sat there before the page was loaded. */
  join(profile: JoinProfile, comesBack?: boolean): void
  leave(): void
  showHistory(): void
  chooseTarget(id: string | null): void

  /** `typed`: the words that ask for it, where it was typed. */
  roll(formula: string, label?: string, secret?: boolean, typed?: string): void
  chat(text: string): void
  /** Takes words out of sight that never reached the table. */
  forgetWord(id: string): void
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
  characterAction<A extends CharacterAction>(
    action: A,
    payload: PayloadOf<`character:${A}`>,
    seatId?: string,
  ): Asked<`character:${A}`>
  monsterRoll(
    combatantId: string,
    action: number,
    part: 'attack' | 'damage',
    mode?: string | null,
  ): Asked<'gm:monster:roll'>
  /** The GM's panels send the rest through this door. */
  gm<E extends RequestName>(event: E, payload: PayloadOf<E>): Asked<E>
}

export function createTable(options: ConnectionOptions): TableHandle {
  const store = createStore<TableState>(() => change.START)
  const { getState: state, setState: set } = store
  const { join, leave, keepColor, say, sayTyped, answerTo } = createConnection(store, options)

  const ask = <E extends RequestName>(event: E, payload: PayloadOf<E>): Asked<E> =>
    answerTo(event, payload)

  /** An answer about the party may never have come, or too late. */
  let missed = false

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
    leave,
    async setColor(color) {
      const online = state().status === 'online'
      const answer = await ask('seat:color', { color })
      // Away from the table there is nobody to ask; the next join brings the colour along.
      if (!online || !('error' in answer)) keepColor(color)
      return answer
    },
    showHistory: () => set(change.historyShown(state())),
    chooseTarget: (targetId) => set({ targetId }),

    roll(formula, label = '', secret = false, typed = '') {
      const asked = { formula, label, secret }
      if (typed) sayTyped('roll', asked, typed)
      else say('roll', asked)
    },
    chat: (text) => sayTyped('chat', { text }, text),
    forgetWord: (id) => set(change.wordGone(state(), id)),
    kick: (seatId) => say('gm:kick', { seatId }),
    rollCharacter: (target, mode = null, secret = false, riders = []) =>
      say('character:roll', { target, mode, secret, riders, ...aim() }),
    rollCharacterFor: (seatId, target, mode = null, secret = false, riders = []) =>
      say('gm:character:roll', { seatId, target, mode, secret, riders, ...aim() }),

    async loadParty() {
      for (;;) {
        const answer = await ask('gm:party', { asksOn: true, ...(missed && { missed }) })
        missed = !('party' in answer)
        if (!('party' in answer)) return answer
        set(change.partyCame(state(), answer))
        if (!answer.left) return answer
      }
    },
    async saveCharacter(...asked) {
      const answer = await ask('character:save', REQUESTS.saveCharacter.payload(...asked))
      // A GM has two ways to the own character, and the server tells neither what the other did.
      if ('character' in answer) set(change.partyCharacterCame(state(), state().me?.id, answer))
      return answer
    },
    async saveCharacterFor(seatId, character) {
      const answer = await ask('gm:character:save', { seatId, character })
      if ('character' in answer) {
        set(change.partyCharacterCame(state(), seatId, answer))
        if (seatId === state().me?.id) set(change.characterCame(answer, Date.now()))
      }
      return answer
    },
    characterAction: (action, payload, seatId) =>
      seatId === undefined
        ? answerTo(`character:${action}` satisfies RequestName, payload)
        : answerTo(`gm:character:${action}` satisfies RequestName, { ...payload, seatId }),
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
