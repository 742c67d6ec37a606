// What it costs the server that somebody comes back to a full table: from the arrival of "join" until the answer
// and everybody's list of people are written. The pages are real connections of this process.
import { performance } from 'node:perf_hooks'
import { openTables } from '../../tests/open-tables.ts'
import { report } from '../../tools/measure.ts'
import { busyTable, FULL } from '../map/fixtures/busy-table.ts'

const WARM_UP = 10
const JOINS = 40

const tables = await openTables()
const pack = tables.core.packFor('srd-5-2')
if (!pack) throw new Error('The 2024 rules did not load.')
const room = busyTable(pack, FULL)
// As long as real tokens are.
room.seats = new Map(
  [...room.seats.values()].map((seat, place) => {
    const token = `token-of-somebody-at-place-${place}`
    return [token, { ...seat, token }]
  }),
)
room.systemId = pack.id
tables.rooms.set(room.id, room)
while (room.log.length < 200) {
  tables.core.broadcast(room, { type: 'system', text: 'Somebody listens at the door.' })
}

const times: number[] = []
tables.core.io.on('connection', (socket) => {
  let start = 0
  socket.prependAny(() => {
    start = performance.now()
  })
  // Behind the pushes, which wait for the end of the tick.
  socket.onAny(() => setImmediate(() => times.push(performance.now() - start)))
})
const seats = [...room.seats.values()]
const join = (name: string, token: string) => tables.sitDown(name, { roomId: room.id, token })
for (const { name, token } of seats) await join(name, token)

async function comeBack(place: number): Promise<number> {
  const seat = seats[place]
  if (!seat) throw new Error('Nobody sits there.')
  times.length = 0
  for (let round = 0; round < WARM_UP + JOINS; round++) await join(seat.name, seat.token)
  const sorted = times.slice(WARM_UP).sort((a, b) => a - b)
  return sorted[Math.floor(sorted.length / 2)] ?? Number.NaN
}

const table = `a table of ${FULL.seats} seats, ${FULL.tokens} tokens and ${FULL.walls} walls`
report(`a player joins ${table}`, await comeBack(1), 20)
report('the GM joins it', await comeBack(0), 20)
await tables.close()
process.exit()
