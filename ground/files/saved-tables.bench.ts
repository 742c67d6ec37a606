import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { playedRoom } from '../../play/store/fixtures/played-room.ts'
import { serialise } from '../../play/store/serialise.ts'
import { medianTime, report } from '../../tools/measure.ts'
import { fileFor } from './file-names.ts'
import { listTables } from './saved-tables.ts'

const TABLES = 2000

/** A table of long standing: a full log, five seats whose characters carry a lot, walls on three maps. */
function longPlayed(id: string): string {
  const room = playedRoom(id)
  const times = <Item>(count: number, item: Item) => Array.from({ length: count }, () => item)
  const hero = room.seats.get('token-of-Bo')
  if (!hero) throw new Error('Nobody sits there.')
  for (const character of Object.values(hero.characters)) {
    character.lists = { gear: times(80, { ref: 'rope', quantity: 2, notes: 'Fifty feet of it.' }) }
  }
  for (const name of ['Di', 'Ed']) {
    room.seats.set(name, { ...hero, id: name, token: name, name })
  }
  room.log = times(40, room.log).flat()
  const scenes = room.scenes ?? []
  for (const surface of [room, ...scenes])
    surface.walls = times(100, room.walls).flat().slice(0, 100)
  return JSON.stringify(serialise(room), null, 1)
}

const dir = mkdtempSync(join(tmpdir(), 'tables-'))
try {
  let bytes = 0
  for (let table = 0; table < TABLES; table++) {
    const text = longPlayed(`Table ${table}`)
    bytes += text.length
    writeFileSync(fileFor(dir, `Table ${table}`), text)
  }
  const each = Math.round(bytes / TABLES / 1024)
  // Another spelling of the folder each time, so that nothing is remembered of it.
  let spelling = dir
  const listAnew = () => {
    spelling += '/'
    return listTables(spelling)
  }
  const fresh = medianTime(listAnew, { runs: 5, warmUp: 0 })
  report(`list ${TABLES} saved tables of ${each} KB, the first time`, fresh, 1000)
  report(
    `list ${TABLES} saved tables again`,
    medianTime(() => listTables(dir), { runs: 10 }),
  )
} finally {
  rmSync(dir, { recursive: true })
}
