// What a host and the service tell each other over their one line, apart from pictures and tracks. Both build and
// check every frame here, so that they can't disagree about its shape.
import type { Milliseconds } from '../basics.ts'
import { isId, isRecord, isWithin, parse, textOf, write } from './message.ts'

/** Of a frame's text in UTF-8. */
export const MAX_FRAME_BYTES = 256 * 1024
export const MAX_ARGS = 8
const MAX_EVENT_NAME = 64
const MAX_REASON = 80

/** For a host whose membership sets no number. */
export const MAX_PLAYERS_PER_HOST = 64

export const PING_EVERY_MS: Milliseconds = 25_000
/** The service gives up a host that was silent for so long. */
export const DEAD_AFTER_MS: Milliseconds = 70_000

/** The service greets a host with the code of its game. */
export interface Hello {
  t: 'hello'
  code: string
  /** The most players that the service lets in. */
  max: number
}

/** `c` is one player's connection, `k` the answer that an event asks for. */
export type Frame =
  | { t: 'open'; c: number }
  | { t: 'close'; c: number; why?: string }
  | EventFrame
  | { t: 'ack'; c: number; k: number; a: unknown[] }
  | { t: 'ping'; n: number }
  | { t: 'pong'; n: number }

export interface EventFrame {
  t: 'ev'
  c: number
  e: string
  a: unknown[]
  k?: number | null
}

export const open = (c: number): Frame => ({ t: 'open', c })

export function close(c: number, why?: string): Frame {
  return why ? { t: 'close', c, why: String(why).slice(0, MAX_REASON) } : { t: 'close', c }
}

export function event(c: number, e: string, a: unknown[], k?: number | null): Frame {
  return k === undefined || k === null ? { t: 'ev', c, e, a } : { t: 'ev', c, e, a, k }
}

export const ack = (c: number, k: number, a: unknown[]): Frame => ({ t: 'ack', c, k, a })
export const ping = (n: number): Frame => ({ t: 'ping', n })
export const pong = (n: number): Frame => ({ t: 'pong', n })

/** The text to send, or null for a frame that the other end wouldn't take. */
export function encode(frame: Frame): string | null {
  return write(frame, MAX_FRAME_BYTES)
}

export function decode(message: unknown): Frame | null {
  const text = textOf(message)
  const frame = isWithin(text, MAX_FRAME_BYTES) ? parse(text) : null
  return valid(frame) ? frame : null
}

export function valid(frame: unknown): frame is Frame {
  if (!isRecord(frame)) return false
  const { t, c, k } = frame
  switch (t) {
    case 'open':
      return isId(c)
    case 'close':
      return isId(c) && (frame.why === undefined || typeof frame.why === 'string')
    case 'ev':
      return (
        isId(c) &&
        isEventName(frame.e) &&
        areArgs(frame.a) &&
        (k === undefined || k === null || isId(k))
      )
    case 'ack':
      return isId(c) && isId(k) && areArgs(frame.a)
    case 'ping':
    case 'pong':
      return isId(frame.n)
    default:
      return false
  }
}

function isEventName(name: unknown): boolean {
  return typeof name === 'string' && name.length > 0 && name.length <= MAX_EVENT_NAME
}

const areArgs = (args: unknown) => Array.isArray(args) && args.length <= MAX_ARGS
