// How a game comes to be open through this service, what its host's line brings, and how it ends.
import { randomBytes } from 'node:crypto'
import type { WebSocket } from 'ws'
import type { AccountSummary, Allowance } from '../../protocol/index.ts'
import { MAX_ASSET_TEXT, validAssetResponse } from '../../protocol/relay/asset-frames.ts'
import { makeCode } from '../../protocol/relay/code.ts'
import {
  type Frame,
  MAX_FRAME_BYTES,
  MAX_PLAYERS_PER_HOST,
  pong,
  valid,
} from '../../protocol/relay/frames.ts'
import { parse } from '../../protocol/relay/message.ts'
import { endAssets, takeAsset, takeLargeAsset } from './assets.ts'
import type { Host } from './host.ts'
import { send, sendWhole } from './line.ts'

/** The games that are open, by their codes. */
export type Hosts = Map<string, Host>

/** Of the files that all games of one account send at once, in bytes: each is kept in memory until it is whole. */
const MOST_UNDER_WAY = 8 * MAX_ASSET_TEXT

/** Null when there is no code left to give. */
export function openHost(
  hosts: Hosts,
  ws: WebSocket,
  { id, username }: AccountSummary,
  { maxPlayers }: Partial<Allowance>,
): Host | null {
  const code = makeCode(randomBytes, (each) => hosts.has(each))
  if (code === null) return null
  const host: Host = {
    code,
    ws,
    accountId: id,
    name: username || 'A host',
    maxPlayers: Number.isFinite(maxPlayers) ? Number(maxPlayers) : MAX_PLAYERS_PER_HOST,
    players: new Map(),
    assetWaiters: new Map(),
    lastSeen: Date.now(),
    underWay: 0,
    lastFile: 0,
  }
  hosts.set(code, host)
  sendWhole(host, { t: 'hello', code, max: host.maxPlayers })
  return host
}

/** The code is dead for good: a host who comes back gets a new one. */
export function endHost(hosts: Hosts, host: Host): void {
  if (hosts.get(host.code) === host) hosts.delete(host.code)
  for (const player of host.players.values()) player.letGo('The host went away.', false)
  host.players.clear()
  endAssets(host)
}

/** An account may open any number of games, and so could fill the service's memory with files that never end. */
export function sendsTooMuch(hosts: Hosts, { accountId, underWay }: Host): boolean {
  if (underWay <= MAX_FRAME_BYTES) return false
  let all = 0
  for (const host of hosts.values()) if (host.accountId === accountId) all += host.underWay
  return all > MOST_UNDER_WAY
}

/**
 * Takes what a host sends. What is no frame may come from a newer version; what can't be handed on, such as an event
 * with a name that connections keep for themselves, is dropped.
 */
export function hear(host: Host, message: Buffer): void {
  host.underWay = 0
  try {
    if (message.length > MAX_FRAME_BYTES) {
      takeLargeAsset(host, message)
      return
    }
    const frame = parse(message)
    if (validAssetResponse(frame)) void takeAsset(host, frame)
    else if (valid(frame)) take(host, frame, message.length)
  } catch {
    // Nobody else's table may notice.
  }
}

function take(host: Host, frame: Frame, size: number): void {
  if (frame.t === 'ping') send(host, pong(frame.n))
  if (frame.t === 'ping' || frame.t === 'pong') return
  // Both ends talk at once, and one of them is behind.
  const player = host.players.get(frame.c)
  if (!player) return
  if (frame.t === 'ev') player.say(frame.e, frame.a, size)
  if (frame.t === 'ack') player.answer(frame.k, frame.a)
  if (frame.t === 'close') {
    host.players.delete(frame.c)
    player.letGo(frame.why || 'The host closed the connection.', true)
  }
}
