// The page's line to its server. One that ends is followed by the next, with a backoff, and a heartbeat gives up one
// that died without a word: a phone that slept or changed its network hears nothing of it for most of a minute.
import { io, type Socket } from 'socket.io-client'
import type { Milliseconds, ServerEvents } from '../../../protocol/index.ts'
import { relayCodeFromPath } from '../service/relay.ts'
import { tabId } from '../stored/this-tab.ts'

/** What is sent is typed by the operations of the table, event by event. */
type AnyEvents = Socket extends Socket<infer Events> ? Events : never
export type ServerSocket = Socket<ServerEvents, AnyEvents>

/** How long nothing at all may arrive after the page has asked for a sign of life. */
const PATIENCE: Milliseconds = 2000
const MOST_PATIENCE: Milliseconds = 32_000
/** An answer within that time comes over a good line. */
const SOON: Milliseconds = 1000
/** A first connection may find a way past a proxy, which takes its time. */
const FIRST_WITHIN: Milliseconds = 20_000
const FIRST_RETRY: Milliseconds = 1000
const LONGEST_RETRY: Milliseconds = 5000

interface Listener {
  /** Hears every new line before anything passes over it. */
  onLine(socket: ServerSocket): void
  onLost(): void
  onUnreachable(why: string): void
}

export function createLine({ onLine, onLost, onUnreachable }: Listener) {
  let socket: ServerSocket | null = null
  let retry: ReturnType<typeof setTimeout> | undefined
  let silence: ReturnType<typeof setTimeout> | undefined
  /** Twice as long after every line that was given up, or a slow one would never get through. */
  let patience = PATIENCE
  let failed = 0
  let hadWebSocket = false
  /** Nothing follows from the silence of a server that doesn't know the question. */
  let answersChecks = false

  function close(): void {
    clearTimeout(retry)
    clearTimeout(silence)
    retry = undefined
    silence = undefined
    const old = socket
    // First, for it hears of its own end. Nothing else comes over it any more, no answer either.
    socket = null
    old?.disconnect()
  }

  function open(): void {
    close()
    // A plain request may be sent over a dead connection that the browser kept, and a WebSocket never is. Some
    // networks let none through, so every second try begins the usual way.
    const direct = hadWebSocket && failed % 2 === 0
    const code = relayCodeFromPath()
    const opened: ServerSocket = io({
      forceNew: true,
      reconnection: false,
      timeout: hadWebSocket ? patience : FIRST_WITHIN,
      // By the tab's id the service gives the place of a line that died to its next one, also at a full game.
      auth: code === null ? {} : { code, page: tabId() },
      ...(direct && { transports: ['websocket'] }),
    })
    socket = opened
    const { engine } = opened.io
    engine.on('packet', () => {
      if (socket === opened) heard()
    })
    opened.on('connect', () => {
      failed = 0
    })
    opened.on('disconnect', (reason) => {
      if (socket !== opened) return
      hadWebSocket ||= engine.transport.name === 'websocket'
      clearTimeout(silence)
      silence = undefined
      // Whom the server sends away doesn't come back by itself.
      if (reason !== 'io server disconnect') openIn(FIRST_RETRY)
      onLost()
    })
    opened.on('connect_error', ({ message }) => {
      if (socket !== opened) return
      failed += 1
      if (message === 'timeout') waitLonger()
      openIn(FIRST_RETRY * 2 ** failed)
      onUnreachable(message)
    })
    onLine(opened)
  }

  /** Not all at once: a server that starts again has many pages. */
  function openIn(delay: Milliseconds): void {
    clearTimeout(retry)
    retry = setTimeout(open, Math.min(delay * (0.5 + Math.random()), LONGEST_RETRY))
  }

  function waitLonger(): void {
    patience = Math.min(2 * patience, MOST_PATIENCE)
  }

  function heard(): void {
    if (silence === undefined) return
    clearTimeout(silence)
    silence = undefined
  }

  /**
   * Asks for a sign of life; whatever arrives is one. `isNew`: nothing else has passed over this line yet, so that a
   * quick answer doesn't make it a good one.
   */
  function check(isNew = false): void {
    if (silence !== undefined || !socket?.connected) return
    const askedAt = performance.now()
    socket.emit('alive', () => {
      answersChecks = true
      if (!isNew && performance.now() - askedAt < SOON) patience = PATIENCE
    })
    if (!answersChecks) return
    silence = setTimeout(() => {
      silence = undefined
      // A page that slept meanwhile had no chance to hear anything.
      if (performance.now() - askedAt > 2 * patience) return check()
      waitLonger()
      hadWebSocket ||= socket?.io.engine.transport.name === 'websocket'
      open()
      onLost()
    }, patience)
  }

  const wake = () => {
    if (document.visibilityState === 'hidden') return
    if (retry !== undefined) open()
    else check()
  }
  document.addEventListener('visibilitychange', wake)
  window.addEventListener('online', wake)

  return {
    open,
    openIn,
    close,
    check,
    /** The socket of the line, if anything can be said over it. */
    socket: () => (socket?.connected ? socket : null),
  }
}
