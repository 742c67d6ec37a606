// Where the pages of all tables connect. Whoever says a lot is heard a little at a time, and everybody else in between.
import type { Server as HttpServer } from 'node:http'
import { type Socket as Connection, Server } from 'socket.io'
import { type ServerOptions, WebSocketServer } from 'ws'
import { fromAnotherSite } from '../ground/http/same-site.ts'
import type { TableIo } from '../play/core.ts'

/** More than any page says in one request, which can't be heard in turns. */
const MOST_AT_ONCE = 300

export function openTableDoor(server: HttpServer): TableIo {
  const io: TableIo = new Server(server, {
    pingInterval: 20_000,
    pingTimeout: 25_000,
    wsEngine: InTurns,
    // Our page brings its own, and an update has no folder to serve the library's from.
    serveClient: false,
    cors: { origin: true, credentials: true },
    // Only pages of this server and programs without an origin get through.
    allowRequest: ({ headers }, answer) =>
      answer(null, !fromAnotherSite(headers.origin, headers.host)),
  })
  io.engine.on('connection', hearOnlyPages)
  return io
}

class InTurns extends WebSocketServer {
  constructor(options: ServerOptions) {
    super({ ...options, allowSynchronousEvents: false })
  }
}

/** Ends what says things that no page does: too much at once, or raw bytes, which take long to pass on as text. */
function hearOnlyPages(connection: Connection['conn']): void {
  let said = 0
  connection.on('packet', ({ data }) => {
    if (said === 0) setImmediate(() => (said = 0))
    said += 1
    if (said > MOST_AT_ONCE || Buffer.isBuffer(data)) connection.close(true)
  })
}
