// Backpressure: what a page was sent and hasn't taken in yet. On a slow line it is shown how things are once it has
// caught up, and not all that they were meanwhile; only a line that stands still is ended.
import { WebSocket } from 'ws'
import { steadyNow } from '../../ground/clock.ts'
import type { Milliseconds } from '../../protocol/index.ts'
import type { TableIo, TableSocket } from '../core.ts'

type Wire = TableSocket['conn']

/** Characters that may wait for a page before it is sent no more views. */
const MANY = 256 * 1024
/** Characters that may wait for a page before its line is ended. */
const MOST = 16 * 1024 * 1024
/** What may wait for all pages together. */
const MOST_IN_ALL = 256 * 1024 * 1024
/** Characters that are sent before it is counted again how much waits in all. */
const LOOK_AFTER = 32 * 1024 * 1024
/** Longer than a page may take to say that it is there. */
const STANDSTILL: Milliseconds = 60_000

interface Backlog {
  /** Characters that couldn't be handed to the line yet. */
  waiting: number
  /** When the line last took something. */
  moved: Milliseconds
  /** The views that were left out. */
  missed: Map<string, () => void>
}

const backlogs = new Map<Wire, Backlog>()
let sent = 0

export function watchBacklog(wire: Wire): void {
  const backlog: Backlog = { waiting: 0, moved: steadyNow(), missed: new Map() }
  backlogs.set(wire, backlog)
  wire.once('close', () => backlogs.delete(wire))
  wire.on('packetCreate', ({ data }: { data?: { length: number } }) => {
    const length = data?.length ?? 0
    backlog.waiting += length
    sent += length
    if (sent > LOOK_AFTER) makeRoom()
    const isStuck = !wire.transport.writable && steadyNow() - backlog.moved > STANDSTILL
    if (isStuck || backlog.waiting > MOST) wire.close(true)
  })
  // By now all that went before has left.
  wire.on('flush', () => {
    backlog.waiting = 0
    backlog.moved = steadyNow()
    const missed = [...backlog.missed.values()]
    backlog.missed.clear()
    for (const push of missed) push()
  })
}

/** A short question may have a long answer, and many pages that never take theirs in would fill the memory. */
function makeRoom(): void {
  sent = 0
  const held = Array.from(backlogs, ([wire, { waiting }]) => {
    const { length, cut } = onItsWay(wire)
    return { wire, cut, length: waiting + length }
  })
  let all = held.reduce((sum, { length }) => sum + length, 0)
  for (const { wire, cut, length } of held.sort((a, b) => b.length - a.length)) {
    if (all <= MOST_IN_ALL) return
    all -= length
    wire.close(true)
    // Closed, the line would wait for a farewell, with all that it keeps in memory.
    cut()
  }
}

/** What was handed to a page's line and hasn't left. Pages begin with plain requests, and go on over a WebSocket. */
function onItsWay({ request: { socket }, transport }: Wire): { length: number; cut: () => void } {
  const line: unknown = Reflect.get(transport, 'socket')
  return line instanceof WebSocket
    ? { length: line.bufferedAmount, cut: () => line.terminate() }
    : { length: socket.writableLength, cut: () => socket.destroy() }
}

/** False for a page that is behind. Once it has caught up, `push` sends the view called `name` again. */
export function keepsUp(io: TableIo, page: string, name: string, push: () => void): boolean {
  const wire = io.sockets.sockets.get(page)?.conn
  const backlog = wire && backlogs.get(wire)
  if (!backlog || backlog.waiting < MANY) return true
  backlog.missed.set(name, push)
  return false
}
