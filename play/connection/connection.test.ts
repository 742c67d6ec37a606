import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { openTables, type Tables } from '../seating/fixtures/tables.ts'

let tables: Tables
beforeAll(async () => {
  tables = await openTables()
  tables.signIn({ tier: 'ultimate' })
})
afterEach(() => void vi.useRealTimers())
afterAll(() => tables.close())

test('a flood is dropped with one word of warning, until something gets through again', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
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
