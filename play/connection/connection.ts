// One page's connection to its table: where it sits, how much it may say, and the one way an event of the
// table reaches its handler. A handler never sees a payload that isn't a record, a sender without the right,
// or an exception of its own again.
import { socketAddressKey } from '../../ground/http/addresses.ts'
import { isLocal } from '../../ground/http/local-request.ts'
import { record, text, type Untrusted } from '../../ground/input/read.ts'
import { refuseName } from '../../ground/language/language.ts'
import { makeRateLimiter } from '../../ground/limits/rate-limiter.ts'
import { type AnswerOf, type EventName, UNANSWERED } from '../../protocol/index.ts'
import type { TableSocket } from '../core.ts'
import { type Here, type Room, type Seat, seatById } from '../tables/room.ts'
import { makeQueue, type Queue } from './fair-queue.ts'

export interface Guard {
  /** "gm" is the host or a co-GM. */
  who: 'seated' | 'gm'
  /** What everybody else is answered. */
  refusal?: string
  /** Which limit it counts against; none when left out. */
  limit?: 'general' | 'saves'
  /** What is answered over the limit. */
  slow?: string
  /** The limit is asked before the right. Only doors do this, so that nobody can knock without end. */
  limitFirst?: true
}

/** Answers the page. Only the first answer counts; what a handler returns is answered by itself. */
export type Reply<E extends EventName> = (answer: AnswerOf<E>) => void

// biome-ignore lint/suspicious/noConfusingVoidType: a handler may return nothing at all
type Returned<E extends EventName> = AnswerOf<E> | void | Promise<AnswerOf<E> | void>

/** It is given where the connection sits, so it needn't ask again. */
export type Handler<E extends EventName> = (
  payload: Untrusted,
  here: Here,
  reply: Reply<E>,
) => Returned<E>

/** Characters of what a page puts behind a payload. */
const MAX_MARK = 40

/** Characters that are looked through. No name is kept that is longer, and a megabyte would take a second. */
const MAX_NAME = 200

/** Characters that a page may send ahead of what is done with them. A sheet has some ten thousand. */
const MAX_AHEAD = 2_000_000

export const SLOW_LITTLE = 'Slow down a little.'
const SLOW_MOMENT = 'Slow down a moment.'

/** Seated and within the rate; one sentence for both. */
export const SEATED_OR_SLOW: Guard = {
  who: 'seated',
  refusal: SLOW_MOMENT,
  limit: 'general',
  slow: SLOW_MOMENT,
}

export const RUNS_ENCOUNTER: Guard = {
  who: 'gm',
  refusal: 'Only the GM runs the encounter.',
  limit: 'general',
  slow: SLOW_LITTLE,
}

export class Connection {
  readonly socket: TableSocket
  /** Set together by a join, cleared together by leaving. */
  room: Room | null = null
  seat: Seat | null = null
  private readonly general = makeRateLimiter()
  private readonly saves = makeRateLimiter(40, 6)
  private warned = false
  private readonly handlers = new Map<string, AnyHandler>()
  private readonly queue: Queue
  private ahead = 0

  constructor(socket: TableSocket) {
    this.socket = socket
    // Everybody may come from this computer, when a relay brings them.
    this.queue = makeQueue(isLocal(socket.request) ? socket.id : socketAddressKey(socket), true)
    socket.onAny((event: string, ...sent: unknown[]) => {
      this.queue.take(() => this.receive(event, sent))
    })
    // A message may hold nothing at all.
    socket.conn.on('data', (data?: string | Buffer) => this.count(data?.length ?? 0))
  }

  get id(): string {
    return this.socket.id
  }

  /** Where this connection sits, or null when another one took the seat or the GM removed it. */
  here(): Here | null {
    const { room, seat } = this
    return room && seat && seat.socketId === this.id ? { room, seat } : null
  }

  isGM(): boolean {
    return this.here()?.seat.isGM === true
  }

  isHost(): boolean {
    const seat = this.here()?.seat
    return seat ? seat.isGM && !seat.coGM : false
  }

  /** Counts one event; true when it must be dropped. Warns once, until an event gets through again. */
  throttle(): boolean {
    if (this.general()) {
      this.warned = false
      return false
    }
    if (!this.warned) this.notice('Slow down a little — messages are being dropped.')
    this.warned = true
    return true
  }

  /** Said to this connection alone and never logged. */
  notice(sentence: string): void {
    this.socket.emit('event', { type: 'system', text: sentence, at: Date.now() })
  }

  /** Why a name that others will read is refused; null when it may stand, or when there is none. */
  refuseName(name: unknown, what: string): string | null {
    return name === undefined || name === null ? null : refuseName(text(name, MAX_NAME), what)
  }

  seatById(id: unknown): Seat | null {
    return this.room ? seatById(this.room, id) : null
  }

  /** Called once the page is gone and all that it had sent is done. */
  onEnd(act: () => void): void {
    this.socket.on('disconnect', () => this.queue.take(act))
  }

  /** Registers an event that only somebody who sits at a table may send. */
  on<E extends EventName>(event: E, guard: Guard, handler: Handler<E>): void {
    this.handlers.set(event, (payload, reply) => {
      const here = this.here()
      const refusal = this.refusal(guard)
      if (refusal !== null || !here) return { error: refusal }
      return handler(payload, here, reply) ?? { ok: true }
    })
  }

  /**
   * Registers an event that a connection without a seat may send too. Its handler asks for the limit, and
   * where it returns nothing, nothing is answered.
   */
  onAnyone<E extends EventName>(
    event: E,
    handler: (payload: Untrusted, reply: Reply<E>, wantsAnswer: boolean) => Returned<E>,
  ): void {
    this.handlers.set(event, (payload, reply, wantsAnswer) => {
      // Nobody sits down who has gone meanwhile.
      if (this.socket.connected) return handler(payload, reply, wantsAnswer)
    })
  }

  /** The sentence that stands in the way, or null when nothing does. */
  private refusal(guard: Guard): string | null {
    const slow = () => guard.limit !== undefined && this.overLimit(guard.limit)
    if (guard.limitFirst && slow()) return guard.slow ?? SLOW_LITTLE
    const mayAsk = guard.who === 'gm' ? this.isGM() : this.here() !== null
    if (!mayAsk) return guard.refusal ?? 'Sit down at a table first.'
    if (!guard.limitFirst && slow()) return guard.slow ?? SLOW_LITTLE
    return null
  }

  private overLimit(limit: 'general' | 'saves'): boolean {
    return limit === 'general' ? this.throttle() : !this.saves()
  }

  /** What waits for its turn is kept in memory, so it has to end somewhere. */
  private count(length: number): void {
    this.ahead = this.queue.isFree() ? length : this.ahead + length
    if (this.ahead <= MAX_AHEAD) return
    this.queue.drop()
    this.socket.disconnect(true)
  }

  private receive(event: string, sent: unknown[]): void | Promise<void> {
    const handler = this.handlers.get(event)
    if (!handler) return
    const [payload, mark] = sent
    const seat = this.here()?.seat
    if (seat && typeof mark === 'string') seat.heard = text(mark, MAX_MARK)
    // A page may leave the payload out and send only the function that takes the answer.
    const ack = sent.findLast((part) => typeof part === 'function')
    let open = ack !== undefined && !UNANSWERED.has(event)
    const reply = (answer: unknown) => {
      if (open && typeof ack === 'function') ack(answer)
      open = false
    }
    const settle = (returned: unknown) => {
      // After the pushes that it caused: whoever reads the answer has seen what was done.
      if (returned !== undefined) setImmediate(reply, returned)
    }
    const fail = (fault: unknown) => {
      console.error(`  Event "${event}" failed:`, fault)
      reply(somethingWrong(event))
    }
    try {
      const returned = handler(record(payload), reply, open)
      if (returned instanceof Promise) return returned.then(settle).catch(fail)
      settle(returned)
    } catch (fault) {
      fail(fault)
    }
  }
}

type AnyHandler = (
  payload: Untrusted,
  reply: (answer: unknown) => void,
  wantsAnswer: boolean,
) => unknown

function somethingWrong(event: string): unknown {
  const message = 'Something went wrong on our end.'
  return event === 'join' ? { error: { code: 'failed', message } } : { error: message }
}
