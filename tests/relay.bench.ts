// What the relay costs: a player the time that a step of a token takes longer, and the public service its memory and
// the patience of every other table.
import { type ChildProcess, fork, spawnSync } from 'node:child_process'
import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { setTimeout as pause } from 'node:timers/promises'
import { WebSocket } from 'ws'
import { encode, event } from '../protocol/relay/frames.ts'
import { parse } from '../protocol/relay/message.ts'
import { report, reportMemory } from '../tools/measure.ts'
import { removeData } from './game-server.ts'
import { startLine } from './line.ts'
import { connect, type Player, sitDown } from './player.ts'
import { startHome, startService } from './relayed.ts'

const HOSTS = 200
const PLAYERS = 5
const STEPS = 300
const WATCH_MS = 20_000
const TRACKS = 5
/** Bits a second that a home sends, and bytes of the files that cross it. */
const WAY_UP = 2_000_000
const MAP = 3_000_000
const TRACK = 1_500_000
/** Each of them may say two things a second. */
const TALKERS = ['Bo', 'Di', 'Eve', 'Finn']
const SAY_EVERY_MS = 150
const FLOOD = 60_000
/** Until the last who came have sat down. */
const SETTLE_MS = 3000

const built = spawnSync('node_modules/.bin/tsc', ['-p', 'tsconfig.build.json'], {
  stdio: 'inherit',
})
if (built.status !== 0) process.exit(1)

const service = await startService(['--import', './tests/loop-watch.mjs', 'build/server/start.js'])
const home = await startHome({ env: { QUORVELL_HOST_TIER: 'pro' } })
const crowds: ChildProcess[] = []
process.on('exit', () => {
  for (const child of [service.child, home.child, ...crowds]) child.kill('SIGKILL')
})

/** Answers the first thing it says. */
async function start(
  role: string,
  rest: string[],
  url = service.url,
): Promise<[ChildProcess, unknown]> {
  const args = [role, url, ...rest]
  const child = fork('tests/relay-crowd.ts', args, { execArgv: ['--import', 'tsx'] })
  crowds.push(child)
  const [said] = await once(child, 'message')
  return [child, said]
}

const middle = (times: number[]) => times.sort((a, b) => a - b)[times.length >> 1] ?? Number.NaN

/** How long a token's step takes to reach a player next door, and one who came by the code. */
async function stepsOfToken(): Promise<{ near: number; far: number }> {
  const [, code] = await start('home', [service.cookie, home.url])
  const gm = await sitDown(home.url, 'Ada')
  const near = await sitDown(home.url, 'Bo')
  const far = await sitDown(`${service.url}?code=${code}`, 'Cy')
  const { token } = await gm.ask('map:token:add', { label: 'Owl', x: 0, y: 0 })
  const { id } = Object(token)
  const times: { near: number[]; far: number[] } = { near: [], far: [] }
  for (let step = 1; step <= STEPS; step++) {
    await pause(10)
    const asked = performance.now()
    const seen = ({ socket }: Player) =>
      new Promise<number>((done) => socket.once('room', () => done(performance.now() - asked)))
    const both = Promise.all([seen(near), seen(far)])
    gm.say('map:token:move', { id, x: step / STEPS, y: 0.5 })
    const [here, there] = await both
    times.near.push(here)
    times.far.push(there)
  }
  for (const player of [gm, near, far]) player.close()
  return { near: middle(times.near), far: middle(times.far) }
}

/**
 * How long a word takes to a player who came by the code, while a new map and a track cross the narrow way up from
 * the GM's home; and how long those take.
 */
async function wordsBesideFiles(): Promise<{ words: number[]; files: number }> {
  const way = await startLine(service.port, WAY_UP)
  const [sharing, code] = await start('home', [service.cookie, home.url], way.url)
  const gm = await sitDown(home.url, 'Ada', { roomId: 'narrow' })
  const near = await Promise.all(
    TALKERS.map((name) => sitDown(home.url, name, { roomId: 'narrow' })),
  )
  const far = await sitDown(`${service.url}?code=${code}`, 'Cy', { roomId: 'narrow' })
  const upload = async (kind: string, start: string, size: number) => {
    const body = Buffer.concat([Buffer.from(start, 'latin1'), randomBytes(size - start.length)])
    const headers = { 'X-Seat-Token': gm.token, 'X-File-Name': kind }
    const address = `${home.url}/api/tables/narrow/${kind}`
    return Object(await (await fetch(address, { method: 'POST', headers, body })).json())
  }
  const { map } = await upload('map', '\x89PNG\r\n\x1a\n', MAP)
  const { track } = await upload('music', 'OggS', TRACK)
  const fetchFile = async (path: string, size: number) => {
    const address = `${service.url}/relay/${code}/asset?path=/api/tables/narrow/${path}`
    const { byteLength } = await (await fetch(address)).arrayBuffer()
    if (byteLength !== size) throw new Error(`${byteLength} bytes came of ${path}.`)
  }
  const words: number[] = []
  const said = new Map<string, number>()
  far.socket.on('event', ({ text }) => {
    const at = said.get(text)
    if (at !== undefined) words.push(performance.now() - at)
  })
  const say = () => {
    const text = `Word ${said.size}`
    said.set(text, performance.now())
    near[said.size % near.length]?.say('chat', { text })
  }
  const began = performance.now()
  const talk = setInterval(say, SAY_EVERY_MS)
  await Promise.all([
    fetchFile(`image/${map.url.split('/').at(-1)}`, MAP),
    fetchFile(`music/${track.file}`, TRACK),
  ])
  const files = performance.now() - began
  clearInterval(talk)
  while (words.length < said.size) await pause(10)
  for (const player of [gm, far, ...near]) player.close()
  sharing.kill()
  way.close()
  return { words, files }
}

/** How the service felt since it was asked last. */
async function feeling(): Promise<{ late: number; longest: number; memory: number }> {
  const answer = once(service.child, 'message')
  service.child.send('how late?')
  const { late, longest, rss } = Object((await answer)[0])
  return { late, longest, memory: rss / 2 ** 20 }
}

/** How long the service stops for what a host, or a page that came by its code, says all at once. */
async function floods(): Promise<{ byHost: number; byPage: number }> {
  const line = new WebSocket(`${service.url.replace('http', 'ws')}/relay`, {
    headers: { Cookie: service.cookie },
  })
  const next = async () => Object(parse((await once(line, 'message'))[0]))
  const { code } = await next()
  const page = connect(`${service.url}?code=${code}`)
  const { c } = await next()
  const after = async (say: () => void) => {
    await feeling()
    for (let times = 0; times < FLOOD; times++) say()
    await pause(SETTLE_MS)
    return (await feeling()).longest
  }
  const said = encode(event(c, 'players', [])) ?? ''
  const byHost = await after(() => line.send(said, { compress: false }))
  const byPage = await after(() => page.emit('chat'))
  page.close()
  line.close()
  return { byHost, byPage }
}

const { near, far } = await stepsOfToken()
report('a token’s step reaches a player next door', near)
report('the relay adds', far - near, 5)
const { words, files } = await wordsBesideFiles()
console.log(`  while a map and a track cross a home’s way up of ${WAY_UP / 1e6} Mbit/s:`)
report('a word reaches a player', middle(words))
report('the longest that one takes', Math.max(...words), 500)
report('both files are there after', files)
const { byHost, byPage } = await floods()
report(`the service stops for ${FLOOD} events of a host at once`, byHost, 50)
report('for as many of a page', byPage, 50)

const [, codes] = await start('hosts', [service.cookie, String(HOSTS)])
const [players] = await start('players', [String(PLAYERS), String(codes)])
await pause(SETTLE_MS)

/** What the players have seen since they were asked last. */
async function seen(): Promise<{ views: number; steps: number[] }> {
  const answer = once(players, 'message')
  players.send('How many views?')
  return Object((await answer)[0])
}

await seen()
await feeling()
await pause(WATCH_MS)
const busy = await feeling()
const { views, steps } = await seen()
console.log(
  `  ${HOSTS} games, ${HOSTS * PLAYERS} players, ${(views * 1000) / WATCH_MS} views a second:`,
)
report('a token’s step comes back to whoever took it', middle(steps))
report('how late the service comes, in 99 of 100 cases', busy.late, 50)
report('at the latest', busy.longest)

// Apart from the others, which have enough to do.
const [, ownCode] = await start('hosts', [service.cookie, '1'])
let bytes = 0
for (let track = 0; track < TRACKS; track++) {
  const path = `/api/tables/keep/music/${track}.mp3`
  const response = await fetch(`${service.url}/relay/${ownCode}/asset?path=${path}`)
  if (!response.ok) throw new Error('A track didn’t come.')
  bytes += (await response.arrayBuffer()).byteLength
}
const passing = await feeling()
console.log(`  while ${TRACKS} of the largest tracks pass (${bytes / 2 ** 20} MB):`)
report('how late the service comes, in 99 of 100 cases', passing.late, 50)
report('at the latest', passing.longest)
reportMemory('memory of the service with all of them', busy.memory, 350)
reportMemory('the same after the tracks', passing.memory)

for (const server of [service, home]) {
  await server.kill()
  removeData(server)
}
process.exit()
