import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sit } from '../../play/map/fixtures/table.ts'
import { emptyRoom, type Room } from '../../play/tables/room.ts'
import type { Presence } from '../../protocol/index.ts'
import { makeRestart } from './restart.ts'

const MINUTE = 60_000

/** Each seat is called by its presence, which is all that is asked about it. */
function table(id: string, ...seats: Presence[]): Room {
  const room = emptyRoom(id)
  for (const presence of seats) sit(room, presence)
  return room
}

let said: string[]
let notices: (number | null)[]
const rooms = new Map<string, Room>()
const onDue = vi.fn()

function scheduler(scale = 1) {
  return makeRestart({
    scale,
    rooms: () => rooms,
    stateOf: ({ name }) => (name === 'online' || name === 'reconnecting' ? name : 'away'),
    onDue,
    onChange: (notice) => notices.push(notice?.minutes ?? null),
    broadcast: (room, line) => {
      const minute = Math.round(Date.now() / MINUTE)
      if (line.type === 'system') said.push(`${minute} ${room.id}: ${line.text}`)
      return { ...line, id: '', at: 0 }
    },
  })
}

beforeEach(() => {
  vi.useFakeTimers({ now: 0 })
  said = []
  notices = []
  rooms.clear()
  onDue.mockClear()
})
afterEach(() => void vi.useRealTimers())

test('tables that somebody is at are told of a restart, reminded, and told when it comes', () => {
  rooms.set('here', table('here', 'online', 'away')).set('left', table('left', 'away'))
  const restart = scheduler()
  expect(restart.schedule({ reason: 'x'.repeat(90) })).toEqual({
    immediate: false,
    people: 1,
    at: 30 * MINUTE,
  })
  expect(restart.pending()).toMatchObject({ inMs: 30 * MINUTE, reason: 'x'.repeat(80) })
  vi.advanceTimersByTime(12 * MINUTE)
  expect(restart.noticeFor()).toMatch(/^Quorvell is updating: .+ in about 18 minutes\. You will/)
  vi.advanceTimersByTime(18 * MINUTE + 249)
  expect(onDue).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(onDue).toHaveBeenCalledOnce()
  expect(said).toEqual([
    '0 here: Quorvell is updating. The server restarts in 30 minutes — you will be reconnected automatically, and nothing is lost.',
    '15 here: The server restarts in 15 minutes.',
    '25 here: The server restarts in 5 minutes.',
    '29 here: The server restarts in 1 minute.',
    '30 here: Restarting now — back in a moment.',
  ])
  expect(notices).toEqual([30, null])
  expect(restart.noticeFor()).toBeNull()
})

test('a second request takes the place of the first, and a call-off ends it', () => {
  rooms.set('here', table('here', 'reconnecting'))
  const restart = scheduler()
  restart.schedule()
  restart.schedule({ minutes: 0.5 })
  expect(said.at(-1)).toContain('restarts in 1 minute —')
  expect(restart.cancel()).toBe(true)
  expect(said.at(-1)).toBe('0 here: The restart has been called off.')
  vi.advanceTimersByTime(31 * MINUTE)
  expect(said).toHaveLength(3)
  expect(restart.cancel()).toBe(false)
  expect(onDue).not.toHaveBeenCalled()
})

test('it goes at once when nobody plays, and early when the last person has gone', () => {
  expect(scheduler().schedule()).toMatchObject({ immediate: true, people: 0 })
  expect(onDue).toHaveBeenCalledOnce()

  rooms.set('here', table('here', 'online'))
  const restart = scheduler()
  expect(restart.maybeEarly()).toBe(false)
  restart.schedule()
  expect(restart.maybeEarly()).toBe(false)
  rooms.set('here', table('here', 'away'))
  expect(restart.maybeEarly()).toBe(true)
  expect(onDue).toHaveBeenCalledTimes(2)
})

test('a notice longer than a timer can wait is waited for all the same', () => {
  rooms.set('here', table('here', 'online'))
  scheduler().schedule({ minutes: 60 * 24 * 30 })
  vi.advanceTimersByTime(29 * 24 * 60 * MINUTE)
  expect(said).toHaveLength(1)
  vi.advanceTimersByTime(24 * 60 * MINUTE + 250)
  expect(onDue).toHaveBeenCalledOnce()
})
