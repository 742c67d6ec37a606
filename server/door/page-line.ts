// The line of a page that is connected to its table. Reading a message is work too, and one packet can hold ten
// thousand of them: so those of one address share a turn, as what they ask for does.
import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { type ServerOptions, WebSocket, WebSocketServer } from 'ws'
import { makeQueue, type Queue } from '../../play/connection/fair-queue.ts'
import { addressOf } from './request-turns.ts'

/** Messages of one address that wait to be heard, before nothing more is taken from there. */
const MOST_WAITING = 500

/** Of one message. A browser makes some twenty of the longest. Each takes 200 bytes of memory, whatever it holds. */
const MOST_PIECES = 500

/** Bytes of messages that aren't whole yet, from everybody. They are kept in memory until they are. */
const MOST_BEGUN = 256 * 1024 * 1024
let allBegun = 0

/** The lines from one address. */
interface Crowd {
  lines: Set<PageLine>
  waiting: number
  isPaused: boolean
}

const crowds = new Map<string, Crowd>()

class PageLine extends WebSocket {
  private queue: Queue | null = null
  private crowd: Crowd = { lines: new Set(), waiting: 0, isPaused: false }
  /** Bytes that came since its last whole message. */
  private begun = 0

  /** Before anything has come. */
  hearInTurns(address: string): void {
    this.queue = makeQueue(address)
    this.crowd = crowds.get(address) ?? this.crowd
    crowds.set(address, this.crowd)
    this.crowd.lines.add(this)
    if (this.crowd.isPaused) this.pause()
    super.once('close', () => {
      this.crowd.lines.delete(this)
      if (this.crowd.lines.size === 0) crowds.delete(address)
    })
  }

  /** Counts them, and ends the line with the most once all have too many. */
  count(bytes: number): void {
    this.begun += bytes
    allBegun += bytes
    if (allBegun <= MOST_BEGUN) return
    const lines = [...crowds.values()].flatMap((crowd) => [...crowd.lines])
    lines.reduce((most, line) => (line.begun > most.begun ? line : most), this).terminate()
  }

  /** The end comes after all that was said before it. */
  override emit(event: string | symbol, ...told: unknown[]): boolean {
    if (!this.queue || (event !== 'message' && event !== 'close')) return super.emit(event, ...told)
    this.count(-this.begun)
    this.wait(1)
    this.queue.take(() => {
      this.wait(-1)
      super.emit(event, ...told)
    })
    return true
  }

  private wait(more: 1 | -1): void {
    const { crowd } = this
    crowd.waiting += more
    if (crowd.waiting > MOST_WAITING && !crowd.isPaused) {
      crowd.isPaused = true
      for (const line of crowd.lines) line.pause()
    } else if (crowd.waiting === 0 && crowd.isPaused) {
      crowd.isPaused = false
      for (const line of crowd.lines) line.resume()
    }
  }
}

export class PageLines extends WebSocketServer<typeof PageLine> {
  constructor(options: ServerOptions) {
    super({ ...options, WebSocket: PageLine, maxFragments: MOST_PIECES })
  }

  override handleUpgrade(
    request: IncomingMessage,
    socket: Duplex,
    head: Buffer,
    greet: (line: PageLine, request: IncomingMessage) => void,
  ): void {
    super.handleUpgrade(request, socket, head, (line) => {
      line.hearInTurns(addressOf(request))
      socket.prependListener('data', ({ length }: Buffer) => line.count(length))
      greet(line, request)
    })
  }
}
