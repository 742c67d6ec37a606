// Every relayed player gets a table connection of their own to the game server on this computer, which sees nothing
// but an ordinary player.
import { io, type Socket } from 'socket.io-client'
import {
  ack,
  close,
  type EventFrame,
  event,
  type Frame,
  MAX_ARGS,
} from '../../protocol/relay/frames.ts'

const TOO_LARGE = 'That is too large to be sent through the relay.'

export function makePlayers({
  local,
  relaySecret,
  send,
  onChange,
}: {
  local: string
  relaySecret: string
  /** False when the frame couldn't be sent. */
  send: (frame: Frame) => boolean
  onChange: () => void
}) {
  const players = new Map<number, Socket>()
  /** What came for those who are still connecting. */
  const early = new WeakMap<Socket, EventFrame[]>()

  function open(c: number): void {
    const player = io(local, {
      transports: ['websocket'],
      reconnection: false,
      forceNew: true,
      auth: relaySecret ? { relay: relaySecret } : {},
    })
    players.get(c)?.disconnect()
    players.set(c, player)
    early.set(player, [])
    player.on('connect', () => {
      for (const frame of early.get(player) ?? []) {
        try {
          pass(player, frame)
        } catch {
          // One that can't be passed on must not cost the others.
        }
      }
      early.delete(player)
    })
    const end = (why: string) => {
      if (players.get(c) === player) dismiss(c, why)
    }
    player.onAny((name: string, ...args: unknown[]) => {
      const sent = args.filter((arg) => typeof arg !== 'function').slice(0, MAX_ARGS)
      if (!send(event(c, name, sent))) end('the game closed this connection')
    })
    player.on('disconnect', () => end('the game closed this connection'))
    player.on('connect_error', ({ message }) => end(`couldn’t reach the game (${message})`))
    onChange()
  }

  /** Ends a player's connection here, and tells the service why unless it knows. */
  function dismiss(c: number, why?: string): void {
    const player = players.get(c)
    players.delete(c)
    player?.disconnect()
    if (why) send(close(c, why))
    onChange()
  }

  function pass(player: Socket, { c, e, a, k }: EventFrame): void {
    if (typeof k !== 'number') player.emit(e, ...a)
    else player.emit(e, ...a, (...values: unknown[]) => answer(c, k, e, values))
  }

  function answer(c: number, k: number, name: string, values: unknown[]): void {
    if (send(ack(c, k, values.slice(0, MAX_ARGS)))) return
    if (name !== 'join') send(ack(c, k, [{ error: TOO_LARGE }]))
    // Nobody sits at a table that they can't be shown.
    else if (players.has(c)) dismiss(c, TOO_LARGE)
  }

  return {
    count: () => players.size,
    take(frame: Frame): void {
      if (frame.t === 'ping' || frame.t === 'pong') return
      const { c } = frame
      if (frame.t === 'open') {
        open(c)
        return
      }
      const player = players.get(c)
      if (frame.t === 'ev') {
        if (!player) send(close(c, 'no such connection'))
        else if (player.connected) pass(player, frame)
        else early.get(player)?.push(frame)
      } else if (frame.t === 'close' && player) dismiss(c)
    },
    /** The service hears of each, while the line is open. */
    drop(): void {
      for (const c of [...players.keys()]) dismiss(c, 'the game closed this connection')
    },
  }
}
