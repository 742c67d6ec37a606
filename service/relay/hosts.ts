// How a game comes to be open through this service, what its host's line brings, and how it ends.
import { randomBytes } from 'node:crypto'
import type { WebSocket } from 'ws'
import { steadyNow } from '../../ground/clock.ts'
import type { AccountSummary, Allowance } from '../../protocol/index.ts'
import { validAssetResponse } from '../../protocol/relay/asset-frames.ts'
import { makeCode } from '../../protocol/relay/code.ts'
import {
  type Frame,
  MAX_FRAME_BYTES,
  MAX_PLAYERS_PER_HOST,
  pong,
  valid,
} from '../../protocol/relay/frames.ts'
import { parse } from '../../protocol/relay/message.ts'
import type { Host } from './host.ts'
import { send, sendWhole } from './line.ts'
import { type Memory, MOST_PASSING } from './memory.ts'
import { startPace } from './pace.ts'
import { endFiles } from './passing-files.ts'
import { takeAsset } from './pull.ts'

/** The games that are open, by their codes. */
export type Hosts = Map<string, Host>

/** What comes before the file in a frame that holds one. */
const BODY = '"body":"'

interface Arrival {
  ws: WebSocket
  account: AccountSummary
  allowance: Partial<Allowance>
  /** Whether it can be asked for a piece of a file. */
  inPieces: boolean
}

/** Null when there is no code left to give. */
export function openHost(
  hosts: Hosts,
  memory: Memory,
  { ws, account: { id, username }, allowance: { maxPlayers }, inPieces }: Arrival,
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
    files: new Map(),
    asked: new Map(),
    pace: inPieces ? startPace() : null,
    memory,
    lastSeen: steadyNow(),
    underWay: 0,
    lastFile: Number.NEGATIVE_INFINITY,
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
  endFiles(host)
}

/** Whoever sends what nobody asked for could fill the service's memory with files that never end. */
export function sendsTooMuch(hosts: Hosts, host: Host): boolean {
  const { accountId, memory } = host
  if (unasked(host) <= MAX_FRAME_BYTES) return false
  let all = memory.taken(accountId)
  for (const each of hosts.values()) if (each.accountId === accountId) all += unasked(each)
  return all > MOST_PASSING
}

const unasked = ({ asked, underWay }: Host) => (asked.size > 0 ? 0 : underWay)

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
    if (validAssetResponse(frame)) takeAsset(host, frame)
    else if (valid(frame)) take(host, frame, message.length)
  } catch {
    // Nobody else's table may notice.
  }
}

/** A message that is too large for any other frame. The file is taken out first, or reading it would stop every table. */
function takeLargeAsset(host: Host, message: Buffer): void {
  const start = message.indexOf(BODY) + BODY.length
  const end = message.indexOf('"', start)
  const rest = Buffer.concat([message.subarray(0, start), message.subarray(end)])
  if (start < BODY.length || end < 0 || rest.length > MAX_FRAME_BYTES) return
  const frame = parse(rest)
  if (validAssetResponse(frame)) takeAsset(host, frame, message.subarray(start, end))
}

function take(host: Host, frame: Frame, size: number): void {
  if (frame.t === 'ping') send(host, pong(frame.n))
  if (frame.t === 'ping' || frame.t === 'pong') return
  // The host may not have heard yet that this player is gone.
  const player = host.players.get(frame.c)
  if (!player) return
  if (frame.t === 'ev') player.say(frame.e, frame.a, size)
  if (frame.t === 'ack') player.answer(frame.k, frame.a)
  if (frame.t === 'close') {
    host.players.delete(frame.c)
    player.letGo(frame.why || 'The host closed the connection.', true)
  }
}
