// What this page has sent to its table and doesn't know the end of. It ends once the table has dealt with it, however
// late, or when the page has joined anew and the table says what it had heard by then.
import type { Socket } from 'socket.io-client'
import { type Milliseconds, type Refusal, refuse } from '../../../protocol/index.ts'
import type { Entry } from './types.ts'

/** Then the page begins to doubt its line. */
const OVERDUE_AFTER: Milliseconds = 1000

export const NO_ANSWER = refuse('The table didn’t answer. Check your connection.')
export const ANSWER_LOST = refuse('The table heard that, but its answer was lost on the way.')
const NEVER_HEARD = refuse('That never reached the table. Try again.')

export const wasHeard = ({ error }: Refusal) => error === ANSWER_LOST.error
/** Whether the table may have done what it didn't say yes to. */
export const mayBeDone = (answer: Refusal) => answer.error === NO_ANSWER.error || wasHeard(answer)

/** What is said and never answered, with the log entry that comes of it. */
const ENTRIES: Partial<Record<string, Entry['type']>> = {
  chat: 'chat',
  roll: 'roll',
  'character:roll': 'roll',
  'gm:character:roll': 'roll',
}

/** Typed by the operations of the table, event by event. */
type Given = Awaited<ReturnType<Socket['emitWithAck']>>

export interface Errand {
  /** The kind of log entry that comes of it. */
  entry: Entry['type'] | undefined
  /** What it asks, by which the same press is known again. */
  what: string
  /** Its place among all that this page has sent. */
  place: number
  isAnswered: boolean
  /** Empty for what is never answered, unless that was lost. */
  answer: Promise<Given>
  end(answer: Given): void
}

export function createErrands(onOverdue: (errand: Errand) => void) {
  /** In the order in which they were sent. */
  const open = new Set<Errand>()
  const page = Math.random().toString(36).slice(2)
  let sent = 0
  /** What the last join answered. */
  let lastHeard: string | undefined

  /** A table deals with what a page sends in its order. */
  function endSaid(last: number): void {
    for (const errand of open) if (!errand.isAnswered && errand.place <= last) errand.end({})
  }

  /** The place of what was heard last; null where that can't be told, as with an older host. */
  function placeOf(heard: string | undefined): number | null {
    const [by, place] = heard?.split(' ') ?? []
    if (by === page) return Number(place)
    return heard && heard === lastHeard ? 0 : null
  }

  return {
    begin(event: string, payload: unknown, isAnswered: boolean): Errand {
      let resolve: (answer: Given) => void = () => {}
      const errand: Errand = {
        entry: ENTRIES[event],
        what: whatOf(event, payload),
        place: ++sent,
        isAnswered,
        answer: new Promise((settle) => {
          resolve = settle
        }),
        end(answer) {
          if (!open.delete(errand)) return
          clearTimeout(overdue)
          resolve(answer)
          if (isAnswered) endSaid(errand.place)
        },
      }
      const overdue = setTimeout(onOverdue, OVERDUE_AFTER, errand)
      open.add(errand)
      return errand
    },

    /** Goes along behind the payload. */
    markOf: ({ place }: Errand): string => `${page} ${place}`,

    /** The same, if it is on its way already. */
    find(event: string, payload: unknown): Errand | undefined {
      const what = whatOf(event, payload)
      return [...open].find((errand) => errand.what === what)
    },

    /** One's own entry came, or a notice, which says why none will. */
    entryCame(type: Entry['type'] | 'notice'): void {
      const first = [...open].find(
        ({ entry, isAnswered }) => !isAnswered && (type === 'notice' || entry === type),
      )
      if (first) endSaid(first.place)
    },

    isRolling: (): boolean => [...open].some(({ entry }) => entry === 'roll'),

    all: (): readonly Errand[] => [...open],

    /** Ends what was sent over an older line. */
    joinedAnew(before: readonly Errand[], heard: string | undefined): void {
      const last = placeOf(heard)
      lastHeard = heard
      for (const errand of before) errand.end(fateOf(errand, last))
    },

    endAll(why: Refusal): void {
      for (const errand of open) errand.end(why)
    },
  }
}

const whatOf = (event: string, payload: unknown) => `${event} ${JSON.stringify(payload)}`

function fateOf({ isAnswered, place }: Errand, last: number | null): object {
  if (last === null) return NO_ANSWER
  if (place > last) return NEVER_HEARD
  return isAnswered ? ANSWER_LOST : {}
}
