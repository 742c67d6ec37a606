import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { pathToFileURL } from 'node:url'
import { expect, it } from 'vitest'
import { makeStore } from './store.ts'

const KILLS = 5
const here = (file: string) => pathToFileURL(join(import.meta.dirname, file)).href

/** Saves one table without a pause; every token of a save carries the number of that save. */
const WRITER = `
  import { makeStore } from '${here('store.ts')}'
  import { emptyRoom } from '${here('../tables/room.ts')}'
  const store = makeStore(process.env.TABLES)
  const room = store.loadTable('keep') ?? emptyRoom('keep')
  for (let save = (room.tokens[0]?.hp ?? 0) + 1; ; save++) {
    const goblin = { id: 'goblin', label: 'Goblin', color: '#d4a932', x: 0.5, y: 0.5, hp: save }
    room.tokens = Array.from({ length: 20000 }, () => goblin)
    store.saveTable(room)
    store.flushAll()
    process.stdout.write(save + '\\n')
  }
`

it('a server killed while it writes leaves its last whole save', async () => {
  const dir = mkdtempSync(join(tmpdir(), 'crash-'))
  for (let kill = 0; kill < KILLS; kill++) {
    const writer = spawn(
      process.execPath,
      ['--import', 'tsx', '--input-type=module', '--eval', WRITER],
      { env: { ...process.env, TABLES: dir }, stdio: ['ignore', 'pipe', 'inherit'] },
    )
    const exit = once(writer, 'exit')
    let finished = 0
    const lines = createInterface(writer.stdout).on('line', (line) => {
      finished = Number(line)
    })
    await once(lines, 'line')
    await new Promise((wait) => setTimeout(wait, 20 + kill * 7))
    writer.kill('SIGKILL')
    await exit

    const tokens = makeStore(dir).loadTable('keep')?.tokens ?? []
    const saves = new Set(tokens.map((token) => token.hp))
    expect(tokens).toHaveLength(20_000)
    expect(saves.size).toBe(1)
    expect(tokens[0]?.hp).toBeGreaterThanOrEqual(finished)
  }
  rmSync(dir, { recursive: true })
})
