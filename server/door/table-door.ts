// Where the pages of all tables connect.
import type { Server as HttpServer } from 'node:http'
import { type Socket as Connection, Server } from 'socket.io'
import { addressKey } from '../../ground/http/addresses.ts'
import { fromAnotherSite } from '../../ground/http/same-site.ts'
import { endOutbursts } from '../../ground/limits/outbursts.ts'
import { makeKeyLimiter } from '../../ground/limits/rate-limiter.ts'
import { watchBacklog } from '../../play/connection/backlog.ts'
import type { TableIo } from '../../play/core.ts'
import { PageLines } from './page-line.ts'

/** Characters with which a page says who it is. They stay in memory for as long as it is connected. */
const MAX_GREETING = 1000

export function openTableDoor(server: HttpServer): TableIo {
  // What a plain request opened stays in memory for most of a minute, also when nobody comes back to it. A WebSocket goes
  // with its page, and that is how a page comes back: behind one address there may be a town's phones. This computer
  // counts too, since any website that is open on it can send plain requests.
  const mayOpen = makeKeyLimiter(500, 10)
  const io: TableIo = new Server(server, {
    pingInterval: 20_000,
    pingTimeout: 25_000,
    wsEngine: PageLines,
    // Our page brings its own, and an update has no folder to serve the library's from.
    serveClient: false,
    cors: { origin: true, credentials: true },
    // Only pages of this server and programs without an origin get through.
    allowRequest: (request, answer) => {
      const { headers, url = '' } = request
      const asked = new URL(url, 'http://host').searchParams
      // An answer that is a script can be loaded and read by any site's page, and its browser names no origin.
      const isOurs = !fromAnotherSite(headers.origin, headers.host) && !asked.has('j')
      const isPlain = asked.getAll('transport').includes('polling')
      answer(null, isOurs && (!isPlain || mayOpen(addressKey(request))))
    },
  })
  io.engine.on('connection', hearOnlyPages)
  io.engine.on('connection', watchBacklog)
  // Over a line that stayed, a page could come and go without end, and leave something behind each time.
  io.on('connection', (page) => page.on('disconnect', () => page.conn.close()))
  return io
}

/** Ends what says things that no page does: too much in one request, or raw bytes, which take long to pass on as text. */
function hearOnlyPages(connection: Connection['conn']): void {
  endOutbursts(connection, () => connection.transport.name === 'polling')
  connection.on('packet', ({ data }) => {
    const isGreeting = typeof data === 'string' && data.startsWith('0')
    if (Buffer.isBuffer(data) || (isGreeting && data.length > MAX_GREETING)) connection.close(true)
  })
}
