// The side of the relay that the public service runs. Computers that host a game dial in and get a code; players
// who bring it are carried to that game, and nothing of it is decided or kept here.
import type { IncomingMessage, Server } from 'node:http'
import type { Duplex } from 'node:stream'
import type { WebSocket } from 'ws'
import { steadyNow } from '../../ground/clock.ts'
import { fromAnotherSite } from '../../ground/http/same-site.ts'
import type { RelayDoor } from '../../play/core.ts'
import type { AccountSummary, Allowance, Milliseconds, Tier } from '../../protocol/index.ts'
import { oneSpelling } from '../../protocol/relay/asset-path.ts'
import { DEAD_AFTER_MS, PING_EVERY_MS, ping } from '../../protocol/relay/frames.ts'
import type { AccountStore } from '../accounts/account.ts'
import { suspension } from '../accounts/who-is-asking.ts'
import { fetchAsset, type Wish } from './assets.ts'
import { makeDoors, sendsPieces } from './doors.ts'
import type { Asset } from './host.ts'
import { endHost, type Hosts, hear, openHost, sendsTooMuch } from './hosts.ts'
import { send } from './line.ts'
import { makeMemory } from './memory.ts'
import { adoptPlayer } from './players.ts'
import { makeWrongCodes } from './wrong-codes.ts'

export interface RelayOptions {
  accountFromRequest?: (request: IncomingMessage) => AccountSummary | null
  /** Whoever is suspended or deleted there shares no game any longer. */
  accounts?: Pick<AccountStore, 'onUpdate' | 'onRemove'> | null
  allowanceFor?: (tier: Tier) => Partial<Allowance>
  log?: (line: string) => void
}

export interface Relay extends RelayDoor {
  fetchAsset(code: string, path: string, wish?: Wish): Promise<Asset | null>
  stats(): { hosts: number; players: number }
  isOpen(code: string): boolean
  close(): void
  hosts: Hosts
}

/** How long a host that is told to go may take; a dead line never answers. */
const GOODBYE: Milliseconds = 5000

export function mountRelay(
  httpServer: Server,
  {
    accountFromRequest = () => null,
    accounts,
    allowanceFor = () => ({}),
    log = () => {},
  }: RelayOptions = {},
): Relay {
  const hosts: Hosts = new Map()
  const memory = makeMemory()
  const wrongCodes = makeWrongCodes()
  const doors = makeDoors(hosts)

  function upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void {
    const path = pathOf(request)
    if (path === null) socket.destroy()
    if (path !== '/relay') return
    const { origin, host } = request.headers
    // A page of another site may be open in the browser of somebody who is signed in.
    const account = fromAnotherSite(origin, host) ? null : accountFromRequest(request)
    const door = doors.doorFor(request, account)
    // At once: what wrote nothing within a second is taken for nobody's connection.
    door.handleUpgrade(request, socket, head, (ws) => greet(ws, request, account))
  }
  httpServer.on('upgrade', upgrade)

  function greet(ws: WebSocket, request: IncomingMessage, account: AccountSummary | null): void {
    // Its close follows. Without this, a broken frame would end the service.
    ws.on('error', () => {})
    if (!account) dismiss(ws, 4401)
    else if (account.emailVerified !== true) dismiss(ws, 4403, 'confirm-email')
    else accept(ws, request, account)
  }

  function accept(ws: WebSocket, request: IncomingMessage, account: AccountSummary): void {
    const host = openHost(hosts, memory, {
      ws,
      account,
      allowance: allowanceFor(account.tier),
      inPieces: sendsPieces(request),
    })
    if (!host) {
      dismiss(ws, 1013, 'No codes free right now')
      return
    }
    wrongCodes.remember(host.code)
    log(`relay: ${host.name} is hosting as ${host.code}`)
    // Any bytes are a sign of life: a long track takes longer than a host may be silent.
    request.socket.on('data', ({ length }) => {
      host.lastSeen = steadyNow()
      host.underWay += length
      if (sendsTooMuch(hosts, host)) ws.terminate()
    })
    ws.on('message', (message) => {
      if (Buffer.isBuffer(message)) hear(host, message)
    })
    const end = (why: string) => {
      endHost(hosts, host)
      log(`relay: ${host.code} closed (${why})`)
    }
    ws.on('error', () => end('error'))
    ws.on('close', () => end('closed'))
  }

  const shutOut = (accountId: string) => {
    for (const host of hosts.values()) if (host.accountId === accountId) dismiss(host.ws, 4401)
  }
  accounts?.onUpdate((account) => suspension(account) && shutOut(account.id))
  accounts?.onRemove(({ id }) => shutOut(id))

  const heartbeat = setInterval(() => {
    const now = steadyNow()
    for (const host of hosts.values()) {
      if (now - host.lastSeen > DEAD_AFTER_MS) dismiss(host.ws, 1001, 'quiet too long')
      else send(host, ping(Math.floor(now) % 2 ** 31))
    }
  }, PING_EVERY_MS).unref()

  return {
    hosts,
    adoptPlayer: (socket) => adoptPlayer(hosts, wrongCodes, socket),
    async fetchAsset(code, path, wish) {
      const host = hosts.get(code.toUpperCase())
      return host ? fetchAsset(host, oneSpelling(path), wish) : null
    },
    stats() {
      const open = [...hosts.values()]
      return { hosts: open.length, players: open.reduce((sum, host) => sum + host.players.size, 0) }
    },
    isOpen: (code) => hosts.has(code.toUpperCase()),
    close() {
      clearInterval(heartbeat)
      for (const { ws } of hosts.values()) dismiss(ws, 1001, 'the service is restarting')
      hosts.clear()
      httpServer.off('upgrade', upgrade)
      doors.close()
    },
  }
}

function dismiss(ws: WebSocket, code: number, why?: string): void {
  ws.close(code, why)
  setTimeout(() => ws.terminate(), GOODBYE).unref()
}

function pathOf({ url = '' }: IncomingMessage): string | null {
  try {
    return new URL(url, 'http://host').pathname
  } catch {
    return null
  }
}
