// What a page was sent and hasn't taken in yet. On a slow line it is shown how things are once it has caught up, and
// not all that they were meanwhile; only a line that stands still is ended.
import { steadyNow } from '../../ground/clock.ts'
import type { Milliseconds } from '../../protocol/index.ts'
import type { TableIo, TableSocket } from '../core.ts'

type Wire = TableSocket['conn']

/** Characters that may wait for a page before it is sent no more views. */
const MANY = 256 * 1024
/** Whatever else is sent must end somewhere. */
const MOST = 16 * 1024 * 1024
/** Longer than a page may take to say that it is there. */
const STANDSTILL: Milliseconds = 60_000

interface Backlog {
  /** Characters that couldn't be handed to the line yet. */
  waiting: number
  /** When something last could. */
  moved: Milliseconds
  /** The views that were left out. */
  missed: Map<string, () => void>
}

const backlogs = new WeakMap<Wire, Backlog>()

export function watchBacklog(wire: Wire): void {
  const backlog: Backlog = { waiting: 0, moved: steadyNow(), missed: new Map() }
  backlogs.set(wire, backlog)
  wire.on('packetCreate', ({ data }: { data?: { length: number } }) => {
    backlog.waiting += data?.length ?? 0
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

/** False for a page that is behind. Once it has caught up, `push` sends the view called `name` again. */
export function keepsUp(io: TableIo, page: string, name: string, push: () => void): boolean {
  const wire = io.sockets.sockets.get(page)?.conn
  const backlog = wire && backlogs.get(wire)
  if (!backlog || backlog.waiting < MANY) return true
  backlog.missed.set(name, push)
  return false
}
