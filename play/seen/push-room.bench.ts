// What a moved token costs the server: from the arrival of the player's event until every seat's view is
// written to its connection. The pages are real connections of this process, and read between two moves.
import { performance } from 'node:perf_hooks'
import { loadPackFile } from '../../engine/index.ts'
import { report } from '../../tools/measure.ts'
import { busyTable, FULL, ORDINARY, type Size } from '../map/fixtures/busy-table.ts'
import { openTable } from '../map/fixtures/open-table.ts'

const MOVES = 60
const WARM_UP = 20

const pack = loadPackFile('systems/srd-5-2.system.json')

async function moveTime(size: Size): Promise<number> {
  const room = busyTable(pack, size)
  const table = await openTable(room, pack)
  const times: number[] = []
  table.io.on('connection', (socket) => {
    let start = 0
    socket.prependAny(() => {
      start = performance.now()
    })
    socket.onAny(() => times.push(performance.now() - start))
  })
  const pages = await Promise.all([...room.seats.values()].map(table.pageOf))
  const hero = room.tokens.find(({ seatId }) => seatId)
  const mover = pages[[...room.seats.values()].findIndex(({ id }) => id === hero?.seatId)]
  for (let move = 0; move < WARM_UP + MOVES; move++) {
    const read = pages.map((page) => new Promise((done) => page.once('room', done)))
    mover?.emit('map:token:move', { id: hero?.id, x: 0.1 + move / 100, y: 0.4 })
    await Promise.all(read)
  }
  await table.close()
  const sorted = times.slice(WARM_UP).sort((a, b) => a - b)
  return sorted[Math.floor(sorted.length / 2)] ?? Number.NaN
}

const usual = `${ORDINARY.heroes} players, ${ORDINARY.walls} walls, ${ORDINARY.tokens} tokens`
const most = `${FULL.walls} walls, ${FULL.tokens} tokens, ${FULL.lights} lights`
report(`move at an ordinary table: ${usual}`, await moveTime(ORDINARY), 3)
report(`at a full one: ${FULL.seats} seats, ${most}`, await moveTime(FULL), 100)
report('at the same one with 8 seats', await moveTime({ ...FULL, seats: 8 }))
