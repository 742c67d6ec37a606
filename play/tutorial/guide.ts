// The guide of the tutorial table: what it says, and what it waits to see a newcomer do. It holds no table,
// no connection and no clock.

export type GuideAction = 'chat' | 'roll' | 'character'

interface Step {
  id: string
  say: string[]
  /** A step that waits for nothing is said together with the next one. */
  waitFor?: GuideAction
  /** Said once, to somebody who does three other things first. */
  nudge?: string
}

export interface GuideState {
  /** The step being waited on. */
  step: string | null
  done: boolean
}

export interface GuideTurn {
  state: GuideState
  say: string[]
}

export const STEPS: readonly Step[] = [
  {
    id: 'welcome',
    say: [
      'Welcome to the Realm of Tutorial. I am the guide, and only you can see me.',
      'Nothing here is permanent and nothing can go wrong — this table exists to be poked at.',
    ],
  },
  {
    id: 'chat',
    waitFor: 'chat',
    say: [
      'First, say hello. The box along the bottom of the left-hand column is the table’s chat — type anything and press Enter.',
    ],
    nudge: 'Whenever you are ready: type something in the chat box at the bottom left.',
  },
  {
    id: 'roll',
    waitFor: 'roll',
    say: [
      'That is how everybody talks at the table.',
      'Now roll a die. Under the map there is a row of dice — press d20, then Roll. Every roll is made on the host’s machine, so nobody at the table can fudge one.',
    ],
    nudge: 'Find the dice under the map and press d20, then Roll.',
  },
  {
    id: 'build',
    waitFor: 'character',
    say: [
      'There it is, in the log, for everyone to see.',
      'Now your character. Press Character in the top bar — your sheet opens down the right-hand side, and the tabs across the top of it hold your actions, your things and the book.',
      'On it, press Start the builder and make somebody. It asks a few questions and fills the rest in for you.',
    ],
    nudge: 'Open Character in the top bar, then press Start the builder — any character will do.',
  },
  {
    id: 'done',
    say: [
      'That is the whole of it: talk, roll, and a sheet that does the arithmetic.',
      'Have a wander. Nothing here is saved to anybody’s campaign, so try the buttons you have not pressed yet.',
      'When you want the real thing, press Leave and host a game of your own — or join a friend’s with their code.',
    ],
  },
]

const FIRST = 'welcome'
const OVER: GuideState = { step: null, done: true }
/** How many other things somebody does before the guide says it again, once. */
const WANDERED = 3

export function indexOf(id: string | null): number {
  return STEPS.findIndex((step) => step.id === id)
}

/** Everything to say from a step on, up to and including the next one that waits for something. */
export function advanceTo(id: string): GuideTurn {
  const start = indexOf(id)
  const ahead = start < 0 ? [] : STEPS.slice(start)
  const stop = ahead.findIndex((step) => step.waitFor)
  const said = stop < 0 ? ahead : ahead.slice(0, stop + 1)
  const waiting = ahead[stop]
  return {
    state: waiting ? { step: waiting.id, done: false } : OVER,
    say: said.flatMap((step) => step.say),
  }
}

export function begin(): GuideTurn {
  return advanceTo(FIRST)
}

export function did(
  state: GuideState | null,
  action: string,
  { wanderCount }: { wanderCount: number },
): GuideTurn {
  const at = state && !state.done ? indexOf(state.step) : -1
  const step = STEPS[at]
  if (!state || !step) return { state: OVER, say: [] }
  if (action === step.waitFor) {
    const next = STEPS[at + 1]
    return next ? advanceTo(next.id) : { state: OVER, say: [] }
  }
  const nudge = step.nudge !== undefined && wanderCount === WANDERED ? [step.nudge] : []
  return { state, say: nudge }
}

export function finished(state: GuideState): boolean {
  return state.done
}
