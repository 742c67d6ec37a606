import { afterEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { startDiscord } from '../../tools/stand-ins/discord.ts'
import { startGateway } from './gateway.ts'

const open: (() => void)[] = []
afterEach(() => {
  for (const close of open.splice(0).reverse()) close()
  vi.useRealTimers()
})

const soon = (check: () => void) => vi.waitFor(check, { interval: 10 })

/** A line to the stand-in, with all that it brought. */
async function connect(heartbeat = 20_000) {
  const standIn = await startDiscord({ heartbeat })
  const events: string[] = []
  const log: string[] = []
  const { stop } = startGateway({
    token: standIn.settings.botToken,
    url: `${standIn.url.replace('http', 'ws')}/gateway`,
    client: WebSocket,
    random: () => 0,
    log: (line) => log.push(line),
    onDispatch(name) {
      events.push(name)
      if (name === 'VOICE_STATE_UPDATE') throw new Error('no table')
    },
  })
  open.push(standIn.close, stop)
  await soon(() => expect(events).toEqual(['READY', 'GUILD_CREATE']))
  const { heard } = standIn.gateway
  /** What it said that isn't a heartbeat: 2 to begin, 6 to go on. */
  const hellos = () => heard.map(({ op }) => op).filter((op) => op !== 1)
  return { standIn, events, log, hellos, stop }
}

test('after a cut line nothing that happened meanwhile is missed', async () => {
  const { standIn, events, log, hellos } = await connect()
  standIn.gateway.cut()
  await soon(() => expect(standIn.gateway.lines()).toBe(0))
  standIn.sit(standIn.guild.owner.id, null)
  await soon(() => expect(events.slice(2)).toEqual(['VOICE_STATE_UPDATE', 'RESUMED']))
  expect(hellos()).toEqual([2, 6])
  expect(log).toEqual(['  Discord: handling VOICE_STATE_UPDATE failed: no table'])
})

test.each<
  [string, (gateway: Awaited<ReturnType<typeof connect>>['standIn']['gateway']) => void, number]
>([
  ['falls silent', (gateway) => gateway.fallSilent(), 6],
  ['asks to come again', (gateway) => gateway.askToReconnect(), 6],
  ['has forgotten the session', (gateway) => gateway.invalidate(false), 2],
])(
  'a gateway that %s is called again',
  async (_, happen, hello) => {
    const { standIn, hellos } = await connect(50)
    happen(standIn.gateway)
    await soon(() => expect(standIn.gateway.lines()).toBe(0))
    standIn.gateway.fallSilent(false)
    await soon(() => expect(hellos()).toEqual([2, hello]))
  },
  15_000,
)

test('a bot that is refused doesn’t call again', async () => {
  const { standIn, log } = await connect()
  standIn.gateway.hangUp(4014)
  await soon(() => expect(log).toHaveLength(1))
  expect(log[0]).toContain('(4014). Grab a Table is off until the host restarts.')
  await new Promise((later) => setTimeout(later, 1200))
  expect(standIn.gateway.lines()).toBe(0)
})

test('it waits longer after each line that fails, and for nothing once it is stopped', async () => {
  vi.useFakeTimers()
  const calls: number[] = []
  class NoLine {
    constructor() {
      calls.push(Date.now())
    }
    addEventListener(type: string, heard: (event: never) => void) {
      if (type === 'close') setTimeout(() => Reflect.apply(heard, null, [{ code: 1006 }]))
    }
    send() {}
    close() {}
  }
  const { stop } = startGateway({ token: '', client: NoLine, onDispatch() {} })
  await vi.advanceTimersByTimeAsync(200_000)
  const waits = calls.map((at, index) => Math.round((at - (calls[index - 1] ?? at)) / 1000))
  expect(waits).toEqual([0, 1, 2, 4, 8, 16, 32, 60, 60])
  stop()
  await vi.advanceTimersByTimeAsync(200_000)
  expect(calls).toHaveLength(9)
})
