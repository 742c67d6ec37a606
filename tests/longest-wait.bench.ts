// How long one person can make everybody else wait. A bystander plays at a table of their own, while a stranger, a
// player and a GM at the fullest table there can be do what costs the server most.
import type { Socket } from 'socket.io-client'
import type { Seat } from '../play/tables/room.ts'
import { report } from '../tools/measure.ts'
import { openFullServer } from './full-server.ts'

const { pack, server, full, arrive, restore, largestBackup, waitDuring, close } =
  await openFullServer()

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
  [
    'whoever restores the largest backup',
    300,
    [async () => void (await restore(backup)).disconnect()],
  ],
  ['a host who changes the largest game', 100, [changeRules]],
]

for (const [who, limit, deeds] of TROUBLE) {
  const waits: number[] = []
  for (const deed of deeds) waits.push(await waitDuring(deed))
  report(`the longest wait that ${who} can cause`, Math.max(...waits), limit)
}

await close()
