// A character while somebody edits it. What they change shows at once, and its save is debounced; it stays theirs
// until the server has taken it, whatever becomes of the connection meanwhile.
import { createStore, type StoreApi } from 'zustand/vanilla'
import { same } from '../../../engine/same.ts'
import type { Character } from '../../../engine/types.ts'
import type { Refusal, SeatSheet } from '../../../protocol/index.ts'
import type { Unsaved } from '../stored/local-character.ts'
import { mayBeDone, wasHeard } from '../table/errands.ts'
import { keepSame } from '../table/same.ts'
import { mergeCharacters, type Side } from './merge.ts'

const SAVE_DELAY_MS = 250
const FIRST_RETRY_MS = 2000
const LONGEST_RETRY_MS = 30_000

export interface Saved {
  character: Character
  sheet: SeatSheet
}

export interface DraftState {
  /** As it is typed. */
  character: Character | null
  /** What the server worked out of the last character it took. */
  sheet: SeatSheet | null
  error: string
}

export interface Draft {
  state: StoreApi<DraftState>
  update(change: (character: Character) => void): void
  /** Takes a whole new character, whose pools the server fills. */
  replace(character: Character): void
  /** What the server has now. Changes that it doesn't have yet stay, and are saved. */
  came(saved: Saved): void
  /** Saves nothing more until the server's character came anew. Who changes something meanwhile reads why. */
  hold(why: string): void
  /** Sends what is waiting at once, for there is no later. */
  flush(): void
  /** What the server may not have, to be taken up by another page. */
  unsaved(): Unsaved | null
  takeUp(unsaved: Unsaved): void
}

export type Save = (character: Character, fresh: boolean) => Promise<Saved | Refusal>

/** `wins` says whose change stands where this page and somebody else changed the same. */
export function createDraft(save: Save, wins: Side = 'theirs'): Draft {
  const state = createStore<DraftState>(() => ({ character: null, sheet: null, error: '' }))
  /** What the server last said that it has. */
  let confirmed: Character | null = null
  /** Sent since; the server may have them or not. */
  let unanswered: Character[] = []
  /** The last one, where the server heard it and only its answer was lost. */
  let heard: Character | null = null
  let fresh = false
  let saving = false
  let held: string | null = null
  let timer: ReturnType<typeof setTimeout> | undefined
  let retry = FIRST_RETRY_MS

  const show = (character: Character) =>
    state.setState((before) => ({ character: keepSame(before.character, character) }))
  const waiting = (): Character | null => {
    const { character } = state.getState()
    // What was sent may have been taken, even if it was changed back here since.
    const isSaved = !fresh && unanswered.length === 0 && same(character, confirmed)
    return isSaved ? null : character
  }
  /** The server may have it from now on. The empty change tells whoever stores what is unsaved. */
  const noteSent = (character: Character) => {
    unanswered = [...unanswered.filter((each) => each !== character), character]
    state.setState({})
  }
  const saveIn = (delay: number) => {
    clearTimeout(timer)
    timer = setTimeout(send, delay)
  }

  async function send(): Promise<void> {
    clearTimeout(timer)
    const sent = waiting()
    if (!sent) return state.setState({ error: '' })
    if (held !== null) return state.setState({ error: held })
    // One at a time: the answer sends what was changed since.
    if (saving) return
    const asFresh = fresh
    fresh = false
    saving = true
    const before = unanswered
    noteSent(sent)
    const answer = await save(sent, asFresh)
    saving = false
    if ('error' in answer) {
      fresh ||= asFresh
      // What it refused it doesn't have.
      if (!mayBeDone(answer)) unanswered = before
      heard = wasHeard(answer) ? sent : null
      // What the server heard needs nobody's care: it is asked again what became of it.
      state.setState({ error: heard ? '' : answer.error })
      saveIn(retry)
      retry = Math.min(2 * retry, LONGEST_RETRY_MS)
      return
    }
    retry = FIRST_RETRY_MS
    unanswered = []
    const { character, sheet } = answer
    confirmed = character
    // Where something was changed since, the newer change stands.
    show(mergeCharacters(state.getState().character ?? sent, character, [sent], 'mine'))
    state.setState((before) => ({ error: '', sheet: keepSame(before.sheet, sheet) }))
    if (waiting()) saveIn(SAVE_DELAY_MS)
  }

  return {
    state,
    update(change) {
      const { character } = state.getState()
      if (!character) return
      const next = structuredClone(character)
      change(next)
      show(next)
      saveIn(SAVE_DELAY_MS)
    },
    replace(character) {
      fresh = true
      show(structuredClone(character))
      send()
    },
    came({ character, sheet }) {
      const { character: mine } = state.getState()
      const known = confirmed && [confirmed, ...unanswered]
      confirmed = character
      // What others made of it since is newer.
      const whose = mine === heard ? 'theirs' : wins
      show(mine && known ? mergeCharacters(mine, character, known, whose) : character)
      state.setState((before) => ({ sheet: keepSame(before.sheet, sheet) }))
      held = null
      if (waiting()) saveIn(SAVE_DELAY_MS)
    },
    hold(why) {
      held = why
    },
    flush() {
      const last = waiting()
      const onItsWay = saving && last === unanswered.at(-1)
      if (!last || held !== null || onItsWay) return
      noteSent(last)
      save(last, fresh)
    },
    unsaved() {
      const typed = waiting()
      return typed && confirmed && { typed, known: [confirmed, ...unanswered], fresh }
    },
    takeUp({ typed, known, fresh: isFresh }) {
      ;[confirmed = typed, ...unanswered] = known
      fresh = isFresh
      show(typed)
    },
  }
}
