// Who is heard when many pages ask at once. The pages of one address share a turn: what doesn't fit into it waits for
// the next one, and everybody else is heard in between.
import { steadyNow } from '../../ground/clock.ts'
import type { Milliseconds } from '../../protocol/index.ts'

const TURN: Milliseconds = 5

/** What comes after it waits for a promise that it gives, which has to catch its own faults. */
export type Act = () => void | Promise<void>

/** What one page asks for, in its order. */
export interface Line {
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
  /** The lines in which something waits; whoever was heard goes to the end. */
  lines: Set<Waiting>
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

/** What `isFirst` comes before the others: it was read already, and a thousand of it would fill the memory. */
export function makeLine(address: string, isFirst = false): Line {
  const line: Waiting = { address, isFirst, acts: [], isBusy: false }
  return {
    take(act) {
      line.acts.push(act)
      queue(line)
    },
    isFree: () => line.acts.length === 0,
    drop: () => void line.acts.splice(0),
  }
}

function queue(line: Waiting): void {
  if (line.isBusy || line.acts.length === 0) return
  const turn = turns.get(line.address) ?? firstTurn(line.address)
  if (line.isFirst) turn.lines = new Set([line, ...turn.lines])
  else turn.lines.add(line)
  if (!isActing && !turn.isOn) hear(turn)
}

function firstTurn(address: string): Turn {
  const turn: Turn = { spent: 0, isOn: false, lines: new Set() }
  turns.set(address, turn)
  // Not at the end of this tick, which would hear them twice in a row.
  setImmediate(() => setImmediate(nextTurn, address, turn))
  return turn
}

function nextTurn(address: string, turn: Turn): void {
  if (turn.lines.size === 0) {
    turns.delete(address)
    return
  }
  setImmediate(nextTurn, address, turn)
  turn.spent = 0
  hear(turn)
}

function hear(turn: Turn): void {
  const [line] = turn.lines
  if (!line || turn.spent >= TURN) return
  turn.lines.delete(line)
  const start = steadyNow()
  const done = whole(line.acts.shift())
  line.isBusy = done !== undefined
  done?.then(() => {
    line.isBusy = false
    queue(line)
  })
  if (!line.isBusy && line.acts.length > 0) turn.lines.add(line)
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
