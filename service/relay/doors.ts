// The doors by which the lines of hosts come in. A message lies in memory until it is whole, and a compressed one may
// grow to a thousand times what was sent, so each door lets through no more than it must.
import type { IncomingMessage } from 'node:http'
import { WebSocketServer } from 'ws'
import type { AccountSummary } from '../../protocol/index.ts'
import { IN_PIECES, MAX_ASSET_TEXT } from '../../protocol/relay/asset-frames.ts'
import { MAX_FRAME_BYTES } from '../../protocol/relay/frames.ts'
import type { Hosts } from './hosts.ts'

/** Lines of one account that may bring whole files and be compressed: what comes by them can't be counted in time. */
const MOST_UNCOUNTED = 4

export function makeDoors(hosts: Hosts) {
  const usual = makeDoor(MAX_FRAME_BYTES)
  const forWholeFiles = makeDoor(MAX_ASSET_TEXT)
  const uncompressed = makeDoor(MAX_ASSET_TEXT, false)
  return {
    /** Whoever may not host is only told so. */
    doorFor(request: IncomingMessage, account: AccountSummary | null): WebSocketServer {
      if (account?.emailVerified !== true || sendsPieces(request)) return usual
      const others = [...hosts.values()].filter((host) => host.accountId === account.id)
      const uncounted = others.filter(({ pace }) => !pace).length
      return uncounted < MOST_UNCOUNTED ? forWholeFiles : uncompressed
    },
    close(): void {
      for (const door of [usual, forWholeFiles, uncompressed]) door.close()
    },
  }
}

/** Whether this host can be asked for a piece of a file. */
export function sendsPieces({ headers }: IncomingMessage): boolean {
  return Object.entries(IN_PIECES).every(([name, said]) => headers[name] === said)
}

function makeDoor(maxPayload: number, compressed = true): WebSocketServer {
  return new WebSocketServer({
    noServer: true,
    maxPayload,
    // Whoever says a lot is heard a message at a time, and everybody else in between.
    allowSynchronousEvents: false,
    // Views of a table shrink to a tenth, on a way up that is narrow.
    perMessageDeflate: compressed && {
      // Of all hosts together. The usual ten make views wait in line while the machine has time for them, and each
      // may unfold to the size of the largest file.
      concurrencyLimit: 16,
      // Most views unfold in one go.
      zlibInflateOptions: { chunkSize: 64 * 1024 },
    },
  })
}
