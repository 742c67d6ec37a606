// Who is at the ends of a busy relay, each kind in a process of its own: "home" shares a real game, "hosts" are many
// made-up ones, and "players" sit down at those.
import { createServer } from 'node:http'
import { Server } from 'socket.io'
import { WebSocket } from 'ws'
import { makeAssets } from '../desktop/relay/assets.ts'
import { loadPackFile } from '../engine/index.ts'
import { busyTable, ORDINARY } from '../play/map/fixtures/busy-table.ts'
import { makeTableCore } from '../play/map/fixtures/table.ts'
import { IN_PIECES, MAX_ASSET_BYTES, validAssetRequest } from '../protocol/relay/asset-frames.ts'
import { ack, encode, event, type Frame, pong, valid } from '../protocol/relay/frames.ts'
import { isRecord, parse } from '../protocol/relay/message.ts'
import { connect } from './player.ts'
import { share } from './relayed.ts'

const MOVE_EVERY_MS = 1000

const [role, service = '', ...rest] = process.argv.slice(2)

if (role === 'home') {
  const [cookie = '', home = ''] = rest
  process.send?.(await share({ url: service, cookie }, home).open())
}

if (role === 'hosts') {
  const [cookie = '', count = ''] = rest
  const files = await serveTrack()
  const view = viewOfTable()
  const codes = Array.from({ length: Number(count) }, () => openTable(cookie, files, view))
  process.send?.(await Promise.all(codes))
}

if (role === 'players') {
  const [seats = '', codes = ''] = rest
  let views = 0
  /** How long each step of a token took to be seen by whoever took it, in milliseconds. */
  let steps: number[] = []
  for (const [place, code] of codes.split(',').entries()) {
    const players = Array.from({ length: Number(seats) }, () => connect(`${service}?code=${code}`))
    for (const player of players) player.on('room', () => views++)
    const joined = players.map((player) => player.timeout(20_000).emitWithAck('join', {}))
    await Promise.all(joined)
    const move = () => {
      const at = performance.now()
      const seen = () => steps.push(performance.now() - at)
      players[0]?.emit('map:token:move', { id: 'owl', x: 0.5, y: 0.5 }, seen)
    }
    // Not all at the same moment.
    setTimeout(() => setInterval(move, MOVE_EVERY_MS), (place * 37) % MOVE_EVERY_MS)
  }
  process.on('message', () => {
    process.send?.({ views, steps })
    views = 0
    steps = []
  })
  process.send?.('seated')
}

/** The largest track that there may be. */
async function serveTrack(): Promise<string> {
  const track = Buffer.alloc(MAX_ASSET_BYTES, 'la')
  const server = createServer((_request, response) => {
    response.setHeader('Content-Type', 'audio/mpeg').end(track)
  })
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
  const address = server.address()
  return `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}`
}

function viewOfTable(): unknown {
  const pack = loadPackFile('systems/srd-5-2.system.json')
  const room = busyTable(pack, ORDINARY)
  const [, player] = room.seats.values()
  return player && makeTableCore(new Server(), pack).roomInfo(room, player)
}

/** A table that shows itself to everybody at every step of a token. Answers its code. */
function openTable(cookie: string, files: string, view: unknown): Promise<string> {
  const line = new WebSocket(`${service.replace('http', 'ws')}/relay`, {
    headers: { ...IN_PIECES, Cookie: cookie },
  })
  const assets = makeAssets(files, line)
  const players = new Set<number>()
  const send = (frame: Frame) => line.send(encode(frame) ?? '')
  return new Promise((opened) => {
    line.on('message', (message) => {
      const frame = parse(message)
      if (isRecord(frame) && frame.t === 'hello') opened(String(frame.code))
      else if (validAssetRequest(frame)) assets.answer(frame)
      else if (valid(frame)) hear(frame)
    })
  })

  function hear(frame: Frame): void {
    if (frame.t === 'ping') send(pong(frame.n))
    if (frame.t === 'open') players.add(frame.c)
    if (frame.t !== 'ev' || typeof frame.k !== 'number') return
    if (frame.e !== 'join') for (const c of players) send(event(c, 'room', [view]))
    send(ack(frame.c, frame.k, [{ ok: true }]))
  }
}
