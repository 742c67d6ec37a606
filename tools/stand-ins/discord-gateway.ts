// The stand-in's gateway: sessions that can be resumed, and everything that can go wrong with a line.
import type { Server } from 'node:http'
import {
  GatewayDispatchEvents as Event,
  GatewayCloseCodes,
  GatewayOpcodes,
} from 'discord-api-types/v10'
import { type WebSocket, WebSocketServer } from 'ws'
import { number, record, text } from '../../ground/input/read.ts'
import { newId } from './discord-guild.ts'

interface Session {
  id: string
  /** Everything it was told, in order: the first has the number 1. */
  told: { op: number; s: number; t: string; d: unknown }[]
  socket: WebSocket | null
}

export interface GatewayOptions {
  token: string
  /** In milliseconds. */
  heartbeat: number
  url: () => string
  bot: object
  /** What a new session is told of its server. */
  snapshot: () => object
}

export function openGateway(server: Server, options: GatewayOptions) {
  const door = new WebSocketServer({ server, path: '/gateway/' })
  const sessions = new Map<string, Session>()
  const heard: { op: number; d: unknown }[] = []
  let silent = false

  const say = (socket: WebSocket | null, message: object) => {
    if (!silent) socket?.send(JSON.stringify(message))
  }

  function tell(session: Session, t: string, d: object): void {
    const event = { op: GatewayOpcodes.Dispatch, s: session.told.length + 1, t, d }
    session.told.push(event)
    say(session.socket, event)
  }

  function identify(socket: WebSocket, d: Record<string, unknown>): void {
    if (d.token !== options.token) {
      socket.close(GatewayCloseCodes.AuthenticationFailed)
      return
    }
    const session: Session = { id: newId(), told: [], socket }
    sessions.set(session.id, session)
    tell(session, Event.Ready, {
      v: 10,
      user: options.bot,
      session_id: session.id,
      resume_gateway_url: `${options.url()}/gateway`,
    })
    tell(session, Event.GuildCreate, options.snapshot())
  }

  function resume(socket: WebSocket, d: Record<string, unknown>): void {
    const session = sessions.get(text(d.session_id))
    if (!session || d.token !== options.token) {
      say(socket, { op: GatewayOpcodes.InvalidSession, d: false })
      return
    }
    session.socket = socket
    for (const missed of session.told.slice(number(d.seq) ?? 0)) say(socket, missed)
    tell(session, Event.Resumed, {})
  }

  door.on('connection', (socket) => {
    const { heartbeat } = options
    say(socket, { op: GatewayOpcodes.Hello, d: { heartbeat_interval: heartbeat } })
    socket.on('error', () => {})
    socket.on('message', (raw) => {
      const { op, d } = record(JSON.parse(String(raw)))
      heard.push({ op: number(op) ?? -1, d })
      if (op === GatewayOpcodes.Heartbeat) say(socket, { op: GatewayOpcodes.HeartbeatAck })
      if (op === GatewayOpcodes.Identify) identify(socket, record(d))
      if (op === GatewayOpcodes.Resume) resume(socket, record(d))
    })
    socket.on('close', (code) => {
      for (const session of sessions.values()) {
        if (session.socket !== socket) continue
        session.socket = null
        // A goodbye ends the session with the line.
        if (code === 1000 || code === 1001) sessions.delete(session.id)
      }
    })
  })

  const each = (job: (socket: WebSocket) => void) => door.clients.forEach(job)

  return {
    /** Every message that came from the service. */
    heard,
    lines: () => door.clients.size,
    dispatch(t: string, d: object): void {
      for (const session of sessions.values()) tell(session, t, d)
    },
    /** The lines stay open, and nothing comes over them. */
    fallSilent(on = true): void {
      silent = on
    },
    /** Op 7: please come again. */
    askToReconnect: () => each((socket) => say(socket, { op: GatewayOpcodes.Reconnect, d: null })),
    /** Op 9. */
    invalidate(resumable: boolean): void {
      if (!resumable) sessions.clear()
      each((socket) => say(socket, { op: GatewayOpcodes.InvalidSession, d: resumable }))
    },
    hangUp: (code: number) => each((socket) => socket.close(code)),
    /** As when a cable is pulled: nobody says goodbye. */
    cut: () => each((socket) => socket.terminate()),
    close(): void {
      each((socket) => socket.terminate())
      door.close()
    },
  }
}
