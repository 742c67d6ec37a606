// How long one person can make everybody else wait. A bystander plays at a table of their own, while a stranger, a
// player and a GM at the fullest table there can be do what costs the server most.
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
import type { Room, Seat } from '../play/tables/room.ts'
import { MAX_FILE } from '../service/cloud/cloud.ts'
import { report } from '../tools/measure.ts'
import { removeData, startServer } from './game-server.ts'

const ROUNDS = 5
/** Until what was changed is on the disk, too. */
const SAVED_MS = 1000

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
const server = await startServer({ data })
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

const pages: Socket[] = []
for (const { name, token } of full.seats.values()) {
  const page = arrive()
  await page.emitWithAck('join', { name, roomId: full.id, token })
  pages.push(page)
}
const hero = full.tokens.find(({ seatId }) => seatId !== null)
const [gm, player] = [pages[0], pages[[...full.seats.values()].findIndex(isHero)]]
if (!gm || !player || !hero) throw new Error('Somebody is missing at the full table.')

function isHero({ id }: Seat): boolean {
  return id === hero?.seatId
}

/** Sends the same again and again without waiting, until all of it is done. */
async function flood(page: Socket, event: string, payload: unknown, times: number): Promise<void> {
  for (let said = 1; said < times; said++) page.emit(event, payload)
  await page.emitWithAck(event, payload)
}

/** Each step leads somewhere else: staying in one place costs next to nothing. */
async function wander(page: Socket, steps: number): Promise<void> {
  for (let step = 1; step < steps; step++) {
    page.emit('map:token:move', { ...move, x: ((step * 37) % 1000) / 1000 })
  }
  await page.emitWithAck('map:token:move', move)
}

let strangers = 0
/** A stranger comes through the tunnel with many pages, each of which joins as often as it may. */
async function intrude(
  count: number,
  joins: number,
  wanted: (name: string) => object,
): Promise<void> {
  const headers = { 'CF-Connecting-IP': `203.0.113.${++strangers}` }
  const crowd = Array.from({ length: count }, () => arrive(headers))
  const answers = crowd.flatMap((page, place) =>
    Array.from({ length: joins }, (_, join) => {
      const name = `Eve ${strangers}-${place}-${join}`
      return page.timeout(10_000).emitWithAck('join', { name, ...wanted(name) })
    }),
  )
  await Promise.all(answers)
  for (const page of crowd) page.disconnect()
}

/** As large as a backup may be: many copies of the full table's map. */
function largestBackup(): string {
  const { tokens, walls, lights, lighting, grid } = full
  const map = { map: null, tokens, walls, lights, lighting, grid, stairs: [] }
  const written = (scenes: number) => {
    const copies = Array.from({ length: scenes }, (_, i) => ({ ...map, id: `${i}`, label: `${i}` }))
    return JSON.stringify(exportTable({ ...full, scenes: copies }))
  }
  const one = written(1).length
  return written(Math.floor((MAX_FILE - one) / (written(2).length - one)))
}

/** The table is only read when somebody sits down at it. */
async function restore(backup: string): Promise<void> {
  const answer = await fetch(`${server.url}/api/tables/restore`, { method: 'POST', body: backup })
  if (!answer.ok) throw new Error(`Not restored: ${await answer.text()}`)
  const { id } = Object(await answer.json())
  const page = arrive()
  const joined = await page.emitWithAck('join', { name: 'Ann', roomId: id })
  if (joined.room?.id !== id) throw new Error(`Not joined: ${JSON.stringify(joined.error)}`)
  page.disconnect()
}

const backup = largestBackup()
const move = { id: hero.id, x: 0.4, y: 0.4 }
const character = [...full.seats.values()].find(isHero)?.characters[pack.id]
const award = { seatIds: Array.from(full.seats.values(), ({ id }) => id), each: 1 }

async function edit(deed: string, sent: object): Promise<Record<string, unknown>> {
  const answer = await fetch(`${server.url}/api/editor/${deed}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...server.mayEdit },
    body: JSON.stringify(sent),
  })
  const said = Object(await answer.json())
  if (!said.ok) throw new Error(`The editor refused to ${deed}: ${JSON.stringify(said)}`)
  return said
}

const { id: originalId } = await edit('copy', { id: pack.id })
const opened = await fetch(`${server.url}/api/editor/pack/${originalId}`, {
  headers: server.mayEdit,
})
const { pack: draft } = Object(await opened.json())

/** The form asks at every pause in typing. */
async function changeRules(): Promise<void> {
  for (let pauses = 0; pauses < 5; pauses++) {
    draft.description = `Written at ${performance.now()}`
    await edit('check', { pack: draft, character })
  }
  await edit('save', { pack: draft, originalId })
}

const TROUBLE: [who: string, limit: number, deeds: (() => Promise<void>)[]][] = [
  [
    'a stranger',
    50,
    [
      () => intrude(40, 20, (name) => ({ roomId: name, password: 'closed' })),
      () => intrude(64, 1, () => ({ roomId: full.id })),
    ],
  ],
  [
    'a player',
    50,
    [() => wander(player, 3000), () => flood(player, 'character:save', { character }, 60)],
  ],
  [
    'a GM',
    300,
    [
      () => flood(gm, 'map:fog:set', { on: true }, 3000),
      () => flood(gm, 'xp:award', award, 20),
      () => flood(gm, 'gm:party', {}, 3000),
    ],
  ],
  ['whoever restores the largest backup', 300, [() => restore(backup)]],
  ['a host who changes the largest game', 100, [changeRules]],
]

for (const [who, limit, deeds] of TROUBLE) {
  const waits: number[] = []
  for (const deed of deeds) {
    const rounds: number[] = []
    for (let round = 0; round < ROUNDS; round++) {
      await longestWait()
      await deed()
      await pause(SAVED_MS)
      rounds.push(await longestWait())
    }
    rounds.sort((a, b) => a - b)
    waits.push(rounds[Math.floor(ROUNDS / 2)] ?? Number.NaN)
  }
  report(`the longest wait that ${who} can cause`, Math.max(...waits), limit)
}

bystander.kill()
await server.stop()
removeData({ data })
// The pages are still open.
process.exit()
