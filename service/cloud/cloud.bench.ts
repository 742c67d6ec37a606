// How long all tables of this process stand still while somebody keeps the largest game in the cloud, and while they
// take it back.
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import express from 'express'
import { Secrets } from '../../ground/secrets/secrets.ts'
import { report } from '../../tools/measure.ts'
import { startVisitor } from '../../tools/visitor.ts'
import { Cloud, MAX_FILE } from './cloud.ts'
import { mountCloud } from './routes.ts'

const ROUNDS = 6

const dir = mkdtempSync(join(tmpdir(), 'cloud-'))
const app = express()
const account = { id: 'ann', username: 'Ann', tier: 'pro', email: '', emailVerified: true } as const
const auth = { enabled: true, accountFromRequest: () => ({ ...account, admin: false }) }
mountCloud(app, auth, new Cloud(dir, Secrets.ephemeral()))
const server = app.listen(0, '127.0.0.1')
await new Promise((listening) => server.once('listening', listening))
const address = server.address()
const url = `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}/api/cloud`

const walls = Array.from({ length: 100_000 }, (_, id) => ({
  id,
  x1: id / 7,
  y1: 0.5,
  x2: 1,
  y2: 0,
}))
const game = JSON.stringify({ format: 'quorvell.table', table: { id: 'large', walls } }, null, 2)
const body = JSON.stringify({ backup: game.padEnd(MAX_FILE) })
const headers = { 'Content-Type': 'application/json' }

const visitor = startVisitor()
const saves: number[] = []
const reads: number[] = []
for (let round = 0; round < ROUNDS; round++) {
  const saved = await visitor.ask(`${url}/save`, { method: 'POST', headers, body })
  const back = await visitor.ask(`${url}/file/${JSON.parse(saved.start).file.id}`)
  if (back.length !== MAX_FILE) throw new Error('The game didn’t come back.')
  // The first round warms up.
  if (round === 0) continue
  saves.push(saved.pause)
  reads.push(back.pause)
}
report('longest pause while 20 MiB are kept in the cloud', Math.max(...saves), 50)
report('the same while they are taken back', Math.max(...reads), 50)
await visitor.leave()
server.close()
rmSync(dir, { recursive: true })
