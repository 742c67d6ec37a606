// A server with the fullest table that there can be, and a small one at which a bystander plays meanwhile: for
// benchmarks of what one person can do to everybody else.
import { fork, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { io, type Socket } from 'socket.io-client'
import { loadPackFile } from '../engine/index.ts'
import { fileFor } from '../ground/files/file-names.ts'
import { busyTable, FULL, type Size } from '../play/map/fixtures/busy-table.ts'
import { exportTable } from '../play/store/backup.ts'
import { serialise } from '../play/store/serialise.ts'
import type { Room } from '../play/tables/room.ts'
import { MAX_FILE } from '../service/cloud/cloud.ts'
import { removeData, startServer } from './game-server.ts'

/** The middle one counts. */
const ROUNDS = 5
/** Until what was changed is on the disk, too. */
const SAVED_MS = 1000

export async function openFullServer() {
  const built = spawnSync('node_modules/.bin/tsc', ['-p', 'tsconfig.build.json'], {
    stdio: 'inherit',
  })
  if (built.status !== 0) process.exit(1)

  const pack = loadPackFile('systems/srd-5-2.system.json')
  const data = mkdtempSync(join(tmpdir(), 'waits-'))
  mkdirSync(join(data, 'tables'))

  /** Saved for the server, with tokens that its pages can sit down with. */
  function saved(id: string, size: Size): Room {
    const room = { ...busyTable(pack, size), id, name: id }
    const seats = Array.from(room.seats.values(), (seat, place) => ({
      ...seat,
      token: `token-of-somebody-at-place-${place}`,
    }))
    room.seats = new Map(seats.map((seat) => [seat.token, seat]))
    writeFileSync(fileFor(join(data, 'tables'), id), JSON.stringify(serialise(room)))
    return room
  }

  const full = saved('full', FULL)
  const small = saved('small', { seats: 2, heroes: 1, tokens: 1, walls: 0, lights: 0 })
  const server = await startServer({
    data,
    node: ['--expose-gc', '--import', './tests/loop-watch.mjs', 'build/server/start.js'],
  })
  process.on('exit', () => server.child.kill('SIGKILL'))

  const own = [...small.seats.keys()][1] ?? ''
  const bystander = fork(
    'tests/bystander.ts',
    [server.url, small.id, own, small.tokens[0]?.id ?? ''],
    { execArgv: ['--import', 'tsx'] },
  )
  await once(bystander, 'message')

  async function longestWait(): Promise<number> {
    bystander.send('How long?')
    const [longest] = await once(bystander, 'message')
    return Number(longest)
  }

  const arrive = (extraHeaders: Record<string, string> = {}): Socket =>
    io(server.url, {
      transports: ['websocket'],
      forceNew: true,
      reconnection: false,
      extraHeaders,
    })

  return {
    pack,
    server,
    full,
    arrive,

    /** As large as a backup may be: many copies of the full table's map. */
    largestBackup(): string {
      const { tokens, walls, lights, lighting, grid } = full
      const map = { map: null, tokens, walls, lights, lighting, grid, stairs: [] }
      const written = (count: number) => {
        const scenes = Array.from({ length: count }, (_, i) => ({
          ...map,
          id: `${i}`,
          label: `${i}`,
        }))
        return JSON.stringify(exportTable({ ...full, scenes }))
      }
      const one = written(1).length
      return written(Math.floor((MAX_FILE - one) / (written(2).length - one)))
    },

    /** Brings a table back and sits down there as its GM: it is only read then. */
    async restore(backup: string): Promise<Socket> {
      const token = `token-of-whoever-restores-${backup.length}`
      const answer = await fetch(`${server.url}/api/tables/restore`, {
        method: 'POST',
        headers: { 'X-Seat-Token': token },
        body: backup,
      })
      if (!answer.ok) throw new Error(`Not restored: ${await answer.text()}`)
      const { id } = Object(await answer.json())
      const page = arrive()
      const joined = await page.emitWithAck('join', { name: 'Ann', roomId: id, token })
      if (joined.room?.id !== id) throw new Error(`Not joined: ${JSON.stringify(joined.error)}`)
      return page
    },

    /** The longest that the bystander waits for an answer while this is done, in milliseconds. */
    async waitDuring(deed: () => Promise<unknown>): Promise<number> {
      const waits: number[] = []
      for (let round = 0; round < ROUNDS; round++) {
        await longestWait()
        await deed()
        await pause(SAVED_MS)
        waits.push(await longestWait())
      }
      waits.sort((a, b) => a - b)
      return waits[Math.floor(ROUNDS / 2)] ?? Number.NaN
    },

    /** What the server keeps in memory, in megabytes. */
    async memory(): Promise<number> {
      let kept = 0
      // Some of what is over is only let go the second time.
      for (let look = 0; look < 2; look++) {
        server.child.send('how late?')
        const [{ held }] = await once(server.child, 'message')
        kept = held / 1024 / 1024
        await pause(200)
      }
      return kept
    },

    async close(): Promise<never> {
      bystander.kill()
      await server.stop()
      removeData({ data })
      // Pages may still be open.
      process.exit()
    },
  }
}
