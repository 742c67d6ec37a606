// Requests are heard as a table's events are: those of one address share a turn, and everybody else is heard in
// between. A connection's next one waits for the answer to the last.
import type { IncomingMessage, Server, ServerResponse } from 'node:http'
import type { Duplex } from 'node:stream'
import { addressKey } from '../../ground/http/addresses.ts'
import { isLocal } from '../../ground/http/local-request.ts'
import { makeQueue } from '../../play/connection/fair-queue.ts'

/** Requests that a connection may send ahead of their answers. No browser and no tunnel sends any. */
const MOST_AHEAD = 20

interface Asked {
  /** Not answered yet. */
  count: number
  /** Settles with the answer to the newest. */
  last: Promise<void>
}

/** Whose turn it is that a request takes. Behind a relay or a plain tunnel everybody is this computer. */
export function addressOf(request: IncomingMessage): string {
  return isLocal(request) ? 'this computer' : addressKey(request)
}

/** Called once every listener is there. */
export function hearInTurns(server: Server): void {
  const asked = new WeakMap<Duplex, Asked>()

  instead(server, 'request', (hear, request: IncomingMessage, response: ServerResponse) => {
    const { socket } = request
    const { count, last } = asked.get(socket) ?? { count: 0, last: Promise.resolve() }
    if (count === MOST_AHEAD) {
      socket.destroy()
      return
    }
    const answered = new Promise<void>((done) => {
      response.once('close', () => {
        const now = asked.get(socket)
        if (now) now.count -= 1
        done()
      })
    })
    asked.set(socket, { count: count + 1, last: answered })
    const take = () => takeTurn(request, socket, hear)
    if (count === 0) take()
    else last.then(take)
  })

  instead(server, 'upgrade', (hear, request: IncomingMessage, socket: Duplex) => {
    // Nobody else would hear of it meanwhile, and that would end the server.
    socket.on('error', () => {})
    takeTurn(request, socket, hear)
  })
}

function takeTurn(request: IncomingMessage, socket: Duplex, hear: () => void): void {
  makeQueue(addressOf(request)).take(() => {
    if (!socket.destroyed) hear()
  })
}

/** Comes between an event and all who listen for it so far. */
function instead<Told extends unknown[]>(
  server: Server,
  event: string,
  act: (hear: () => void, ...told: Told) => void,
): void {
  const listeners = server.listeners(event)
  server.removeAllListeners(event)
  server.on(event, (...told: Told) => {
    act(
      () => {
        for (const listener of listeners) Reflect.apply(listener, server, told)
      },
      ...told,
    )
  })
}
