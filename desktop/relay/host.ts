// Makes a game on this computer reachable through the public service, without opening a port: one line goes out to
// the service, which gives the game a code and sends every player who brings it back along that line.
import { WebSocket } from 'ws'
import { reasonOf } from '../../ground/input/reason.ts'
import type { Milliseconds } from '../../protocol/basics.ts'
import { IN_PIECES, validAssetRequest } from '../../protocol/relay/asset-frames.ts'
import { validCode } from '../../protocol/relay/code.ts'
import { encode, type Frame, pong, valid } from '../../protocol/relay/frames.ts'
import { isRecord, parse } from '../../protocol/relay/message.ts'
import type { RelayState } from '../bridge-contract.ts'
import { makeAssets } from './assets.ts'
import { makePlayers } from './players.ts'

export interface RelayHostOptions {
  /** The origin of the public service, without a slash at its end. */
  service: string
  /** The origin of the game server on this computer. */
  local: string
  /** What the service knows the account by: one Cookie header. */
  cookie?: string
  /** By which the game server knows that a player was given the game's code. */
  relaySecret?: string
  onState?: (state: RelayState) => void
  log?: (line: string) => void
}

export interface RelayHost {
  stop(): void
  readonly code: string | null
  readonly players: number
}

const RECONNECT_MIN_MS: Milliseconds = 1000
const RECONNECT_MAX_MS: Milliseconds = 30_000
const GROWTH = 1.8
const HANDSHAKE_MS: Milliseconds = 20_000
/** The service asks every 25 seconds; a line that is silent for so long is dead, though nothing reported its end. */
const SILENT_MS: Milliseconds = 95_000
/** Smaller messages aren't worth the detour. */
const COMPRESS_FROM = 1024

/** The service's answer to somebody whom it won't let host. Trying again would only knock harder. */
const REFUSALS = new Map([
  [1008, 'the service didn’t accept this account'],
  [4401, 'the service didn’t accept this account'],
  [4403, 'confirm your email address first — open the link we sent you, then press Share again'],
])

export function startRelayHost({
  service,
  local,
  cookie = '',
  relaySecret = '',
  onState = () => {},
  log = () => {},
}: RelayHostOptions): RelayHost {
  if (!service || !local) throw new Error('startRelayHost needs a service and a local address')
  const address = `${service.replace(/^http/, 'ws')}/relay`
  let line: WebSocket | null = null
  let code: string | null = null
  let stopped = false
  let delay = RECONNECT_MIN_MS
  let retry: NodeJS.Timeout | undefined

  const players = makePlayers({ local, relaySecret, send, onChange: reportOpen })

  function report(status: RelayState['status'], detail: string | null = null): void {
    onState({ status, code, detail, players: players.count() })
  }

  /** Players also end after the line did, and it isn't open again because of that. */
  function reportOpen(): void {
    if (!stopped && code !== null && isOpen(line)) report('open')
  }

  function send(frame: Frame): boolean {
    const text = encode(frame)
    if (text === null || !isOpen(line)) return false
    line.send(text, { compress: text.length >= COMPRESS_FROM }, () => {})
    return true
  }

  function dial(): void {
    if (stopped) return
    report('connecting')
    let opened: WebSocket
    try {
      opened = new WebSocket(address, {
        headers: cookie ? { ...IN_PIECES, Cookie: cookie } : IN_PIECES,
        handshakeTimeout: HANDSHAKE_MS,
      })
    } catch (fault) {
      giveUp(`couldn’t open a connection (${reasonOf(fault)})`)
      return
    }
    line = opened
    listen(opened)
  }

  function listen(opened: WebSocket): void {
    const silent = setTimeout(() => opened.terminate(), SILENT_MS).unref()
    const assets = makeAssets(local, opened)
    opened.on('open', () => {
      delay = RECONNECT_MIN_MS
      log('relay: connected, waiting for a code')
    })
    opened.on('message', (message) => {
      silent.refresh()
      try {
        hear(parse(message), assets)
      } catch (fault) {
        log(`relay: a message failed (${reasonOf(fault)})`)
      }
    })
    opened.on('close', (reason) => {
      clearTimeout(silent)
      if (line === opened) lineClosed(reason)
    })
    // The close that follows says all there is to know.
    opened.on('error', () => {})
  }

  function hear(frame: unknown, assets: ReturnType<typeof makeAssets>): void {
    if (isRecord(frame) && frame.t === 'hello' && validCode(frame.code)) {
      code = frame.code
      log(`relay: this game is open as ${code}`)
      report('open')
    } else if (validAssetRequest(frame)) {
      assets.answer(frame)
    } else if (valid(frame)) {
      if (frame.t === 'ping') send(pong(frame.n))
      else players.take(frame)
    }
  }

  function lineClosed(reason: number): void {
    line = null
    const refusal = REFUSALS.get(reason)
    if (refusal) {
      giveUp(refusal)
      return
    }
    dropPlayers('the line to the service closed')
    if (stopped) return
    report('reconnecting', 'the connection dropped')
    clearTimeout(retry)
    retry = setTimeout(dial, delay).unref()
    delay = Math.min(RECONNECT_MAX_MS, Math.round(delay * GROWTH))
  }

  function dropPlayers(reason: string): void {
    players.drop()
    log(`relay: dropped every relayed player — ${reason}`)
  }

  function giveUp(reason: string): void {
    stopped = true
    dropPlayers(reason)
    report('failed', reason)
    log(`relay: ${reason}`)
  }

  dial()
  return {
    stop() {
      stopped = true
      clearTimeout(retry)
      // While the line is open, so that the service can tell every player.
      players.drop()
      code = null
      line?.close(1000, 'the host stopped sharing')
      line = null
      report('off')
    },
    get code() {
      return code
    },
    get players() {
      return players.count()
    },
  }
}

function isOpen(line: WebSocket | null): line is WebSocket {
  return line?.readyState === WebSocket.OPEN
}
