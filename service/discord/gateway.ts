// The bot's one open line to Discord. Everything else it does is a request; that somebody sat down in a voice channel
// is told over this line alone.
import { platform } from 'node:process'
import { number, record, text } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import type { Milliseconds } from '../../protocol/index.ts'
import { GATEWAY } from './addresses.ts'

/** The server with its channels, and who sits in which voice channel. Neither shows what anybody writes. */
export const INTENTS = { GUILDS: 1 << 0, GUILD_VOICE_STATES: 1 << 7 } as const

/** A bad token, or a bot that may not ask for what it asks: coming again can't help. */
const FATAL: ReadonlySet<number> = new Set([4004, 4010, 4011, 4012, 4013, 4014])

const OP = {
  DISPATCH: 0,
  HEARTBEAT: 1,
  IDENTIFY: 2,
  RESUME: 6,
  RECONNECT: 7,
  INVALID_SESSION: 9,
  HELLO: 10,
  ACK: 11,
} as const

const GOODBYE = 1000
/** As if the line had never opened. */
const ABNORMAL = 1006
/** Keeps the session, where a goodbye would end it. */
const COME_AGAIN = 4000

const SHORTEST_WAIT: Milliseconds = 1000
const LONGEST_WAIT: Milliseconds = 60_000
/** How long a new line may stay silent. */
const HELLO_WITHIN: Milliseconds = 30_000
/** How long the other end may take to close. A dead one never does. */
const CLOSE_WITHIN: Milliseconds = 1000

interface Line {
  send(message: string): void
  close(code: number): void
  /** Ends it without asking the other end. */
  terminate?(): void
  addEventListener(type: 'message', heard: (event: { data: unknown }) => void): void
  addEventListener(type: 'close', closed: (event: { code: number }) => void): void
  addEventListener(type: 'error', failed: () => void): void
}

export interface GatewayOptions {
  token: string
  onDispatch(name: string, data: unknown): unknown
  intents?: number
  /** Node has a WebSocket client of its own only since version 22. */
  client?: (new (address: string) => Line) | undefined
  url?: string
  log?: (line: string) => void
  random?: () => number
}

export function startGateway({
  token,
  onDispatch,
  intents = INTENTS.GUILDS | INTENTS.GUILD_VOICE_STATES,
  client: Client = globalThis.WebSocket,
  url = GATEWAY,
  log = console.error,
  random = Math.random,
}: GatewayOptions): { stop(): void } {
  if (!Client) {
    log('  Discord: there is no WebSocket client here, so Grab a Table is off.')
    return { stop() {} }
  }
  let line: Line | null = null
  let seq: number | null = null
  let session: { id: string; address: string } | null = null
  let acknowledged = true
  let stopped = false
  let wait = SHORTEST_WAIT
  let timers: NodeJS.Timeout[] = []

  function open(address: string): void {
    let own: Line
    try {
      own = new Client(`${address}/?v=10&encoding=json`)
    } catch {
      // Discord names the address of a session, and this one can't be read.
      closed(ABNORMAL)
      return
    }
    line = own
    timers = [setTimeout(hangUp, HELLO_WITHIN, own, COME_AGAIN)]
    own.addEventListener('message', ({ data }) => hear(own, address, data))
    own.addEventListener('close', ({ code }) => closed(code))
    // A close always follows.
    own.addEventListener('error', () => {})
  }

  const send = (to: Line, op: number, d: unknown) => to.send(JSON.stringify({ op, d }))

  function clearTimers(): void {
    for (const timer of timers) clearTimeout(timer)
    timers = []
  }

  function hear(from: Line, address: string, raw: unknown): void {
    let message: unknown
    try {
      message = JSON.parse(String(raw))
    } catch {
      return
    }
    const { op, d, s, t } = record(message)
    seq = number(s) ?? seq
    if (op === OP.HELLO) greet(from, address, number(record(d).heartbeat_interval) ?? 0)
    else if (op === OP.ACK) acknowledged = true
    else if (op === OP.HEARTBEAT) send(from, OP.HEARTBEAT, seq)
    else if (op === OP.RECONNECT) hangUp(from, COME_AGAIN)
    else if (op === OP.INVALID_SESSION) {
      if (d !== true) session = null
      // By then another line may be open: only this one is meant.
      setTimeout(hangUp, 1000 + Math.floor(4000 * random()), from, COME_AGAIN)
    } else if (op === OP.DISPATCH) dispatch(text(t), d)
  }

  function greet(to: Line, address: string, interval: Milliseconds): void {
    clearTimers()
    acknowledged = true
    const first = setTimeout(
      () => {
        timers.push(setInterval(beat, interval, to))
        beat(to)
      },
      Math.floor(interval * random()),
    )
    timers.push(first)
    if (session?.address === address) {
      send(to, OP.RESUME, { token, session_id: session.id, seq })
      return
    }
    const properties = { os: platform, browser: 'quorvell', device: 'quorvell' }
    send(to, OP.IDENTIFY, { token, intents, properties })
  }

  /** Without an answer to the last one, the line is open and dead. */
  function beat(to: Line): void {
    if (acknowledged) send(to, OP.HEARTBEAT, seq)
    else hangUp(to, COME_AGAIN)
    acknowledged = false
  }

  function dispatch(name: string, data: unknown): void {
    if (name === 'READY') {
      const { session_id: id, resume_gateway_url: address } = record(data)
      session = { id: text(id), address: text(address) }
    }
    if (name === 'READY' || name === 'RESUMED') wait = SHORTEST_WAIT
    // One that waits for something doesn't hold up the next.
    Promise.resolve()
      .then(() => onDispatch(name, data))
      .catch((fault) => log(`  Discord: handling ${name} failed: ${reasonOf(fault)}`))
  }

  function closed(code: number): void {
    clearTimers()
    if (stopped) return
    if (FATAL.has(code)) {
      log(
        `  Discord: the gateway refused the bot (${code}). Grab a Table is off until the host restarts.`,
      )
      return
    }
    // No session is kept for so long, and the address may be gone with it.
    if (wait === LONGEST_WAIT) session = null
    timers = [setTimeout(open, wait, session?.address || url)]
    wait = Math.min(2 * wait, LONGEST_WAIT)
  }

  open(url)
  return {
    stop() {
      stopped = true
      clearTimers()
      if (line) hangUp(line, GOODBYE)
    },
  }
}

function hangUp(line: Line, code: number): void {
  line.close(code)
  setTimeout(() => line.terminate?.(), CLOSE_WITHIN).unref()
}
