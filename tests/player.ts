// Somebody at a table, without a browser: everything that the server sends this connection is kept.
import { randomBytes } from 'node:crypto'
import { io, type Socket } from 'socket.io-client'
import type { JoinAnswer, JoinReply, SeenEntry, ServerEvents } from '../protocol/index.ts'

/** Something that the server sent of its own accord. */
interface Heard<E extends keyof ServerEvents = keyof ServerEvents> {
  event: E
  payload: Parameters<ServerEvents[E]>[0]
}

export interface Player {
  socket: Socket
  token: string
  reply: JoinReply
  /** Every event, in order. */
  heard: Heard[]
  /** All that came over the wire, answers too, as it was written. */
  frames: string[]
  ask(event: string, payload?: unknown): Promise<Record<string, unknown>>
  say(event: string, payload?: unknown): void
  /** The lines of the log that reached this connection. */
  lines(): SeenEntry[]
  /** The newest payload of an event. */
  last<E extends keyof ServerEvents>(event: E): Heard<E>['payload'] | undefined
  /** Waits until something has been heard. */
  until(found: () => boolean, what?: string): Promise<void>
  close(): void
}

export const newToken = () => randomBytes(24).toString('base64url')

export function connect(url: string): Socket {
  return io(url, { transports: ['websocket'], reconnection: false, forceNew: true })
}

export async function tryJoin(
  url: string,
  wanted: Record<string, unknown>,
): Promise<{ socket: Socket; answer: JoinAnswer } & Pick<Player, 'heard' | 'frames'>> {
  const socket = connect(url)
  const heard: Player['heard'] = []
  const frames: string[] = []
  socket.io.engine.on('data', (frame) => frames.push(String(frame)))
  socket.onAny((event, payload) => heard.push({ event, payload } as Heard))
  const answer: JoinAnswer = await socket.timeout(15_000).emitWithAck('join', wanted)
  return { socket, answer, heard, frames }
}

export async function sitDown(
  url: string,
  name: string,
  wanted: Record<string, unknown> = {},
): Promise<Player> {
  const token = typeof wanted.token === 'string' ? wanted.token : newToken()
  const { socket, answer, heard, frames } = await tryJoin(url, {
    name,
    roomId: 'table-1',
    color: '#4f8fe0',
    ...wanted,
    token,
  })
  if ('error' in answer) throw new Error(`${name} was refused: ${answer.error.message}`)
  const lines = () =>
    heard.flatMap(({ event, payload }) => (event === 'event' ? [payload as SeenEntry] : []))
  return {
    socket,
    token,
    reply: answer,
    heard,
    frames,
    ask: (event, payload = {}) => socket.timeout(15_000).emitWithAck(event, payload),
    say: (event, payload = {}) => void socket.emit(event, payload),
    lines,
    last<E extends keyof ServerEvents>(event: E) {
      return heard.findLast((frame): frame is Heard<E> => frame.event === event)?.payload
    },
    async until(found, what = 'what was expected') {
      const giveUp = Date.now() + 15_000
      while (!found()) {
        if (Date.now() > giveUp) throw new Error(`${name} never heard ${what}.`)
        await new Promise((resolve) => setTimeout(resolve, 10))
      }
    },
    close: () => void socket.disconnect(),
  }
}
