import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sit } from '../map/fixtures/table.ts'
import { makePresence, markOffline } from './presence.ts'
import { emptyRoom } from './room.ts'

const GRACE = 150_000

const room = emptyRoom('table')
const seat = sit(room, 'Ann')
let log: string[]
let presence: ReturnType<typeof makePresence>

const pushPlayers = () => void log.push(presence.stateOf(seat))

beforeEach(() => {
  vi.useFakeTimers()
  log = []
  seat.socketId = 'first'
  room.seats.set(seat.token, seat)
  presence = makePresence({
    graceMs: GRACE,
    pushPlayers,
    broadcast: (_room, line) => {
      if (line.type === 'system') log.push(line.text)
      return { ...line, id: '', at: 0 }
    },
    onAway: () => log.push('nobody here?'),
  })
})
afterEach(() => void vi.useRealTimers())

test('somebody who drops is only missed after the grace', () => {
  presence.dropped(room, seat, 'first')
  vi.advanceTimersByTime(GRACE - 1)
  expect(log).toEqual(['reconnecting'])
  vi.advanceTimersByTime(1)
  expect(log).toEqual(['reconnecting', 'Ann lost connection.', 'away', 'nobody here?'])
})

test('somebody who comes back in time was never gone', () => {
  presence.dropped(room, seat, 'first')
  seat.socketId = 'second'
  expect(presence.arrived(seat)).toBe(true)
  vi.advanceTimersByTime(GRACE)
  expect(log).toEqual(['reconnecting'])
  // The old connection's end comes late, and finds the seat taken.
  presence.dropped(room, seat, 'first')
  expect(presence.stateOf(seat)).toBe('online')
})

test('nobody is told that a removed person lost connection', () => {
  presence.dropped(room, seat, 'first')
  room.seats.delete(seat.token)
  vi.advanceTimersByTime(GRACE)
  expect(log).toEqual(['reconnecting'])
})

test('whoever leaves by choice is away at once, without a word', () => {
  markOffline({ presence, pushPlayers }, room, seat, 'another')
  expect(log).toEqual([])
  markOffline({ presence, pushPlayers }, room, seat, 'first')
  vi.advanceTimersByTime(GRACE)
  expect(log).toEqual(['away'])
})
