// How long a host with many games waits: from starting the server until its list of games answers.
import { spawnSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileFor } from '../ground/files/file-names.ts'
import { serialise } from '../play/store/serialise.ts'
import { report } from '../tools/measure.ts'
import { removeData, startServer } from './game-server.ts'
import { playedTable } from './payloads.ts'

const TABLES = 2000
const STARTS = 7

const built = spawnSync('node_modules/.bin/tsc', ['-p', 'tsconfig.build.json'], {
  stdio: 'inherit',
})
if (built.status !== 0) process.exit(1)

const data = mkdtempSync(join(tmpdir(), 'start-'))
const tables = join(data, 'tables')
mkdirSync(tables)
const table = serialise(playedTable('?'))
for (let each = 0; each < TABLES; each++) {
  const id = `Table ${each}`
  writeFileSync(fileFor(tables, id), JSON.stringify({ ...table, id }, null, 1))
}

const times: number[] = []
for (let start = 0; start < STARTS; start++) {
  const started = performance.now()
  const server = await startServer({ data })
  await (await fetch(`${server.url}/api/games`)).json()
  times.push(performance.now() - started)
  await server.stop()
}
removeData({ data })
times.sort((a, b) => a - b)
report(`start with ${TABLES} saved tables until the games are listed`, times[3] ?? Number.NaN, 1000)
