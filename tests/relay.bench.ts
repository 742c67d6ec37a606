// What the relay costs: a player the time that a step of a token takes longer, and the public service its memory and
// the patience of every other table.
import { type ChildProcess, fork, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { setTimeout as pause } from 'node:timers/promises'
import { WebSocket } from 'ws'
import { encode, event } from '../protocol/relay/frames.ts'
import { parse } from '../protocol/relay/message.ts'
import { report, reportMemory } from '../tools/measure.ts'
import { removeData } from './game-server.ts'
import { connect, type Player, sitDown } from './player.ts'
import { startHome, startService } from './relayed.ts'

const HOSTS = 200
const PLAYERS = 5
const STEPS = 300
const WATCH_MS = 20_000
const TRACKS = 5
const FLOOD = 60_000
/** Until the last who came have sat down. */
const SETTLE_MS = 3000

const built = spawnSync('node_modules/.bin/tsc', ['-p', 'tsconfig.build.json'], {
  stdio: 'inherit',
})
if (built.status !== 0) process.exit(1)

const service = await startService(['--import', './tests/loop-watch.mjs', 'build/server/start.js'])
const home = await startHome()
const crowds: ChildProcess[] = []
process.on('exit', () => {
  for (const child of [service.child, home.child, ...crowds]) child.kill('SIGKILL')
})

/** Answers the first thing it says. */
async function start(role: string, ...rest: string[]): Promise<[ChildProcess, unknown]> {
  const args = [role, service.url, ...rest]
  const child = fork('tests/relay-crowd.ts', args, { execArgv: ['--import', 'tsx'] })
  crowds.push(child)
  const [said] = await once(child, 'message')
  return [child, said]
}

const middle = (times: number[]) => times.sort((a, b) => a - b)[times.length >> 1] ?? Number.NaN

/** How long a token's step takes to reach a player next door, and one who came by the code. */
async function stepsOfToken(): Promise<{ near: number; far: number }> {
  const [, code] = await start('home', service.cookie, home.url)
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
const { byHost, byPage } = await floods()
report(`the service stops for ${FLOOD} events of a host at once`, byHost, 50)
report('for as many of a page', byPage, 50)

const [, codes] = await start('hosts', service.cookie, String(HOSTS))
const [players] = await start('players', String(PLAYERS), String(codes))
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

const track = async (code: string) => {
  const path = '/api/tables/keep/music/longest.mp3'
  const response = await fetch(`${service.url}/relay/${code}/asset?path=${path}`)
  return (await response.arrayBuffer()).byteLength
}
let bytes = 0
for (const code of String(codes).split(',').slice(0, TRACKS)) bytes += await track(code)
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
