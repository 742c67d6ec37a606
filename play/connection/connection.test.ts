import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest'
import { openTables, type Tables } from '../../tests/open-tables.ts'

let tables: Tables
beforeAll(async () => {
  tables = await openTables()
  tables.signIn({ tier: 'ultimate' })
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})
afterAll(() => tables.close())

test('a flood is dropped with one word of warning, until something gets through again', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'performance'] })
  const gm = await tables.sitDown('Ann')
  const player = await tables.sitDown('Bo')
  const warnings = () => player.lines().filter((line) => 'text' in line && /^Slow/.test(line.text))
  const chat = async (times: number) => {
    for (let said = 0; said < times; said++) player.say('chat', { text: 'Hello?' })
    // Who may not do something is told so without being counted.
    expect(await player.ask('gm:bestiary')).toEqual({ error: 'Only the GM runs the encounter.' })
    const log = tables.rooms.get('table-1')?.log ?? []
    return log.filter(({ type }) => type === 'chat').length
  }
  // Joining was one of the twenty.
  expect(await chat(40)).toBe(19)
  expect(warnings()).toHaveLength(1)
  vi.advanceTimersByTime(500)
  expect(await chat(5)).toBe(20)
  expect(warnings()).toHaveLength(2)
  expect(await player.ask('party:add', {})).toEqual({ error: 'Slow down a moment.' })
  expect(await player.ask('character:save', { character: null })).not.toHaveProperty('error')
  expect(gm.lines().filter(({ type }) => type === 'chat')).toHaveLength(20)
})

test('any number of moves costs the table one view, which comes before the answer to the last', async () => {
  const gm = await tables.sitDown('Ann', { roomId: 'drag' })
  const onlooker = await tables.sitDown('Bo', { roomId: 'drag' })
  const { id } = (await gm.ask('map:token:add', { label: 'Owl', x: 0, y: 0 })).token as {
    id: string
  }
  const views = () => onlooker.heard.filter(({ event }) => event === 'room').length
  const before = views()
  for (let step = 1; step < 3000; step++) gm.say('map:token:move', { id, x: step / 3000, y: 0 })
  await gm.ask('map:token:move', { id, x: 1, y: 0 })
  expect(gm.last('room')).toMatchObject({ tokens: [{ id, x: 1 }] })
  await onlooker.ask('gm:party')
  // They don’t all arrive at the same moment.
  expect(views() - before).toBeLessThan(30)
})

test('labels of a megabyte keep nobody waiting', async () => {
  const gm = await tables.sitDown('Ann', { roomId: 'labels' })
  const before = process.cpuUsage()
  for (let said = 0; said < 5; said++) {
    await gm.ask('map:scene:rename', { label: 'a1 b.'.repeat(180_000) })
  }
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(1500)
})

describe('a page that asks for more than its turn', () => {
  const slowly = () => {
    const until = performance.now() + 20
    while (performance.now() < until);
    return { party: [], left: [], isWhole: true }
  }

  test('is done with, even when it has gone meanwhile, and others are heard in between', async () => {
    const [busy, other] = [
      await tables.sitDown('Ann', { roomId: 'busy' }),
      await tables.sitDown('Cy'),
    ]
    vi.spyOn(tables.core, 'partyFor').mockImplementation(slowly)
    for (let asked = 0; asked < 20; asked++) busy.say('gm:party')
    busy.say('chat', { text: 'Good night.' })
    busy.close()
    await other.ask('seat:color', { color: '#4f8fe0' })
    const said = () => tables.rooms.get('busy')?.log.some(({ type }) => type === 'chat')
    expect(said()).toBe(false)
    await vi.waitUntil(said)
    const [seat] = tables.rooms.get('busy')?.seats.values() ?? []
    await vi.waitUntil(() => seat?.socketId === null)
  })

  test('is closed when it doesn’t stop', async () => {
    const busy = await tables.sitDown('Ann', { roomId: 'endless' })
    vi.spyOn(tables.core, 'partyFor').mockImplementation(slowly)
    for (let asked = 0; asked < 30; asked++) busy.say('gm:party', 'x'.repeat(100_000))
    await vi.waitUntil(() => busy.socket.disconnected)
  })
})
