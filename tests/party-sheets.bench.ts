// How long everybody else waits while a GM opens the sheets of a campaign of many years, and again when somebody
// comes or goes meanwhile. A bystander plays at a table of their own.
import { fork, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { loadPackFile, sanitizeCharacter } from '../engine/index.ts'
import { fileFor } from '../ground/files/file-names.ts'
import { busyTable } from '../play/map/fixtures/busy-table.ts'
import { serialise } from '../play/store/serialise.ts'
import type { Seat } from '../play/tables/room.ts'
import { report, reportMemory } from '../tools/measure.ts'
import { removeData, startServer } from './game-server.ts'
import { sitDown } from './player.ts'

const CHARACTERS = 40
/** A server works a sheet out once, so each time another table is opened. */
const ROUNDS = 5

const built = spawnSync('node_modules/.bin/tsc', ['-p', 'tsconfig.build.json'], {
  stdio: 'inherit',
})
if (built.status !== 0) process.exit(1)

const pack = loadPackFile('systems/srd-5-2.system.json')
const data = mkdtempSync(join(tmpdir(), 'sheets-'))
mkdirSync(join(data, 'tables'))

/** What years of play leave on a sheet. */
function richCharacter(place: number) {
  const some = (catalog: string, count: number) =>
    Array.from({ length: count }, (_, i) => {
      const entries = pack.catalogs[catalog] ?? []
      return { ...entries[(place * 7 + i * 3) % entries.length] }
    })
  return sanitizeCharacter(pack, {
    name: `Hero ${place}`,
    fields: { class: 'wizard', level: 15, notes: 'The lantern went out. '.repeat(180) },
    lists: {
      spells: some('spells', 60),
      gear: some('gear', 40),
      weapons: some('weapons', 8),
      feats: some('feats', 8),
      languages: some('languages', 5),
      tools: some('tools', 3),
    },
  })
}

function saved(id: string, heroes: number): Seat[] {
  const room = busyTable(pack, { seats: heroes + 1, heroes: 1, tokens: 1, walls: 0, lights: 0 })
  const seats = Array.from(room.seats.values(), (seat, place) => ({
    ...seat,
    token: `token-of-somebody-at-place-${place}`,
    characters: place > 0 ? { [pack.id]: richCharacter(place) } : {},
  }))
  const kept = { ...room, id, name: id, seats: new Map(seats.map((seat) => [seat.token, seat])) }
  writeFileSync(fileFor(join(data, 'tables'), id), JSON.stringify(serialise(kept)))
  return seats
}

const [, own] = saved('small', 1)
const campaigns = Array.from({ length: ROUNDS }, (_, round) => `campaign-${round}`)
const [gmSeat] = campaigns.flatMap((id) => saved(id, CHARACTERS))
const server = await startServer({ data })
process.on('exit', () => server.child.kill('SIGKILL'))

const tokenId = busyTable(pack, { seats: 2, heroes: 1, tokens: 1, walls: 0, lights: 0 }).tokens[0]
  ?.id
const bystander = fork(
  'tests/bystander.ts',
  [server.url, 'small', own?.token ?? '', tokenId ?? ''],
  { execArgv: ['--import', 'tsx'] },
)
await once(bystander, 'message')
async function longestWait(): Promise<number> {
  bystander.send('How long?')
  const [longest] = await once(bystander, 'message')
  return Number(longest)
}

const middle = (figures: number[]) => figures.sort((a, b) => a - b)[ROUNDS >> 1] ?? Number.NaN

const first = { waits: [] as number[], sent: [] as number[] }
const again = { waits: [] as number[], sent: [] as number[] }
for (const roomId of campaigns) {
  const gm = await sitDown(server.url, 'GM', { roomId, token: gmSeat?.token })
  const ask = async ({ waits, sent }: typeof first) => {
    await pause(1000)
    await longestWait()
    const before = gm.frames.length
    // As a page does.
    while ((await gm.ask('gm:party', { asksOn: true })).left);
    await pause(100)
    waits.push(await longestWait())
    sent.push(gm.frames.slice(before).join('').length / 1e6)
  }
  await ask(first)
  const guest = await sitDown(server.url, 'Zoe', { roomId })
  await ask(again)
  guest.close()
  gm.close()
}
report('a bystander, while a GM opens 40 rich sheets', middle(first.waits), 50)
reportMemory('what that sends', middle(first.sent))
report('the same, after somebody sat down', middle(again.waits), 50)
reportMemory('what that sends', middle(again.sent), 1)

bystander.kill()
await server.stop()
removeData({ data })
process.exit()
