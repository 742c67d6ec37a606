// The line to a computer that hosts a game: what is sent along it, and how long to wait for what comes.
import type { WebSocket } from 'ws'
import { steadyNow } from '../../ground/clock.ts'
import type { Milliseconds } from '../../protocol/basics.ts'
import type { AssetRequest } from '../../protocol/relay/asset-frames.ts'
import { encode, type Frame, type Hello, MAX_FRAME_BYTES } from '../../protocol/relay/frames.ts'

export interface Line {
  readonly ws: WebSocket
  /** When anything last came from there. */
  lastSeen: Milliseconds
  /** Bytes since the last whole message. */
  underWay: number
  /** When a file last came whole. */
  lastFile: Milliseconds
}

/** Of what a host hasn't taken in yet, in bytes: whoever never reads must not fill the service's memory. */
const MOST_BEHIND = 4 * 1024 * 1024

/** Files that bring nothing new for so long have got stuck. */
const STUCK_AFTER: Milliseconds = 15_000

/** Waits longer while files come, because they come one by one, and what else the host has to say waits behind them. */
export function giveUpAfter(line: Line, time: Milliseconds, act: () => void): NodeJS.Timeout {
  const late = setTimeout(() => {
    const lastNews = line.underWay > MAX_FRAME_BYTES ? line.lastSeen : line.lastFile
    if (steadyNow() - lastNews < Math.min(time, STUCK_AFTER)) late.refresh()
    else act()
  }, time).unref()
  return late
}

/** Whether a frame is on its way. None is kept for later. */
export function send(line: Line, frame: Frame): boolean {
  const text = encode(frame)
  return text !== null && sendText(line, text)
}

/** For frames that have a size of their own. */
export function sendWhole(line: Line, frame: Hello | AssetRequest): boolean {
  return sendText(line, JSON.stringify(frame))
}

function sendText({ ws }: Line, text: string): boolean {
  if (ws.readyState !== ws.OPEN || ws.bufferedAmount > MOST_BEHIND) return false
  // Too small to be worth the memory that it takes for each host.
  ws.send(text, { compress: false }, () => {})
  return true
}
