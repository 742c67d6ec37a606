import type { IncomingMessage, Server, ServerResponse } from 'node:http'
import type { Socket } from 'node:net'
import type { Milliseconds } from '../../protocol/index.ts'

export interface Patience {
  /** With a page that sends something … */
  bringing: Milliseconds
  /** … and with one that is sent something. Players of music take nothing in once they have enough for a while. */
  taking: Milliseconds
}

const PATIENCE: Patience = { bringing: 2 * 60_000, taking: 10 * 60_000 }

/** Ends every upload and every download in which nothing moves any more. A slow line may take all the time it needs. */
export function endWhatStandsStill(server: Server, patience = PATIENCE): void {
  const newest = new WeakMap<Socket, { request: IncomingMessage; response: ServerResponse }>()
  server.prependListener('request', (request: IncomingMessage, response: ServerResponse) => {
    newest.set(request.socket, { request, response })
  })
  // It would count from a request's beginning.
  server.requestTimeout = 0
  server.timeout = patience.bringing
  server.on('timeout', (socket: Socket) => {
    const { request, response } = newest.get(socket) ?? {}
    const isWhole = request?.complete === true && response?.writableFinished === false
    const waitsForUs = isWhole && socket.writableLength === 0
    const mayStillTake = isWhole && (socket.timeout ?? 0) < patience.taking
    if (waitsForUs || mayStillTake) socket.setTimeout(patience.taking)
    else socket.destroy()
  })
}
