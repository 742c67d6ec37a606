// A fair queue (round robin): who is heard when many pages ask at once. The pages of one address share a turn: what
// doesn't fit into it waits for the next one, and everybody else is heard in between.
import { steadyNow } from '../../ground/clock.ts'
import type { Milliseconds } from '../../protocol/index.ts'

const TURN: Milliseconds = 5

/** One thing that a page asks for. Its next one waits for a promise, which has to catch its own faults. */
export type Act = () => void | Promise<void>

/** What one page asks for, in its order. */
export interface Queue {
  /** Does it now, or after all that was asked for before. */
  take(act: Act): void
  isFree(): boolean
  /** Forgets what still waits. */
  drop(): void
}

interface Turn {
  spent: Milliseconds
  /** Something is being done right now. */
  isOn: boolean
  /** In which something waits; whoever was heard goes to the end. */
  queues: Set<Waiting>
}

interface Waiting {
  address: string
  isFirst: boolean
  acts: Act[]
  isBusy: boolean
}

/** Those of the addresses that were heard since the last turn. */
const turns = new Map<string, Turn>()
/** An act may end another page's connection, and what that brings must wait until the act is whole. */
let isActing = false

/** `isFirst` is heard before the others: what was read already fills the memory while it waits. */
export function makeQueue(address: string, isFirst = false): Queue {
  const queue: Waiting = { address, isFirst, acts: [], isBusy: false }
  return {
    take(act) {
      queue.acts.push(act)
      waitForTurn(queue)
    },
    isFree: () => queue.acts.length === 0,
    drop: () => void queue.acts.splice(0),
  }
}

function waitForTurn(queue: Waiting): void {
  if (queue.isBusy || queue.acts.length === 0) return
  const turn = turns.get(queue.address) ?? firstTurn(queue.address)
  if (queue.isFirst) turn.queues = new Set([queue, ...turn.queues])
  else turn.queues.add(queue)
  if (!isActing && !turn.isOn) hear(turn)
}

function firstTurn(address: string): Turn {
  const turn: Turn = { spent: 0, isOn: false, queues: new Set() }
  turns.set(address, turn)
  // Not at the end of this tick, which would hear them twice in a row.
  setImmediate(() => setImmediate(nextTurn, address, turn))
  return turn
}

function nextTurn(address: string, turn: Turn): void {
  if (turn.queues.size === 0) {
    turns.delete(address)
    return
  }
  setImmediate(nextTurn, address, turn)
  turn.spent = 0
  hear(turn)
}

function hear(turn: Turn): void {
  const [queue] = turn.queues
  if (!queue || turn.spent >= TURN) return
  turn.queues.delete(queue)
  const start = steadyNow()
  const done = whole(queue.acts.shift())
  queue.isBusy = done !== undefined
  done?.then(() => {
    queue.isBusy = false
    waitForTurn(queue)
  })
  if (!queue.isBusy && queue.acts.length > 0) turn.queues.add(queue)
  // What it brings about right after itself counts too, and that is over when both of Node's queues are empty.
  turn.isOn = true
  queueMicrotask(() => {
    process.nextTick(() => {
      turn.isOn = false
      turn.spent += steadyNow() - start
      hear(turn)
    })
  })
}

/** One that fails costs nobody else their turn. */
function whole(act: Act | undefined): void | Promise<void> {
  isActing = true
  try {
    return act?.()
  } catch (fault) {
    console.error('  Something that a page asked for failed:', fault)
  } finally {
    isActing = false
  }
}
