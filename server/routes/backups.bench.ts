// How long all tables of this process stand still while somebody brings back the largest game: forty full maps, in a
// file as long as one may be.
import express from 'express'
import { busyTable, FULL } from '../../play/map/fixtures/busy-table.ts'
import { exportTable } from '../../play/store/backup.ts'
import { MAX_FILE } from '../../service/cloud/cloud.ts'
import { openTables } from '../../tests/open-tables.ts'
import { report } from '../../tools/measure.ts'
import { startVisitor } from '../../tools/visitor.ts'
import { mountBackups } from './backups.ts'

const ROUNDS = 6

const tables = await openTables()
tables.signIn({ tier: 'ultimate' })
const pack = tables.core.packFor('srd-5-2')
if (!pack) throw new Error('The 2024 rules did not load.')
const room = busyTable(pack, FULL)
const { map, grid, walls, lights, tokens, lighting } = room
const scene = { label: 'A full map', stairs: [], map, grid, walls, lights, tokens, lighting }
room.scenes = Array.from({ length: 39 }, (_, id) => ({ ...scene, id: `scene-${id}` }))
const backup = JSON.stringify(exportTable(room), null, 2)
const body = backup + ' '.repeat(MAX_FILE - Buffer.byteLength(backup))

const app = express()
mountBackups(app, tables.core, '1.0.0')
const server = app.listen(0, '127.0.0.1')
await new Promise((listening) => server.once('listening', listening))
const address = server.address()
const url = `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}/api/tables/restore`

const visitor = startVisitor()
const pauses: number[] = []
for (let round = 0; round < ROUNDS; round++) {
  const { status, start, pause } = await visitor.ask(url, { method: 'POST', body })
  if (status !== 200) throw new Error(start)
  // The first round warms up.
  if (round > 0) pauses.push(pause)
}
report('longest pause while a table of 40 full maps is brought back', Math.max(...pauses), 50)
await visitor.leave()
server.close()
await tables.close()
process.exit()
