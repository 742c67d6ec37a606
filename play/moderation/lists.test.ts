import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { emptyRoom, type Room } from '../tables/room.ts'
import { keyOf } from '../tables/seat-keys.ts'
import {
  ban,
  blockedReason,
  deserialise,
  list,
  mute,
  muteState,
  serialise,
  unban,
  whenPhrase,
} from './lists.ts'

const NOW = Date.UTC(2030, 0, 1)
const MINUTE = 60_000
let room: Room

beforeEach(() => {
  vi.useFakeTimers({ now: NOW })
  room = emptyRoom('table')
})
afterEach(() => vi.useRealTimers())

it('a time-out ends by itself, also after a restart, and leaves the list', () => {
  ban(room, { token: 'a', name: 'Ann', minutes: 15, by: 'GM' })
  Object.assign(room, deserialise(JSON.parse(JSON.stringify(serialise(room)))))
  expect(blockedReason(room, 'a')).toBe('The GM has timed you out. You can rejoin in 15 minutes.')
  vi.setSystemTime(NOW + 15 * MINUTE)
  expect(blockedReason(room, 'a')).toBeNull()
  expect(room.banned.size).toBe(0)
})

it('a mute ends by itself', () => {
  mute(room, { token: 'a', minutes: 5 })
  expect(muteState(room, 'a')).not.toBeNull()
  vi.setSystemTime(NOW + 5 * MINUTE)
  expect(muteState(room, 'a')).toBeNull()
})

it.each([
  [10_000, NOW + 36 * 60 * MINUTE],
  [0, null],
  [-5, null],
  [Number.NaN, null],
  [undefined, null],
])('a length of %j minutes ends at %j', (minutes, until) => {
  expect(ban(room, { token: 'a', ...(minutes === undefined ? {} : { minutes }) })?.until).toBe(
    until,
  )
})

it('a time-out turns into a ban that keeps the name, and is lifted once', () => {
  ban(room, { token: 'a', name: 'Ann', minutes: 5 })
  expect(ban(room, { token: 'a' })).toMatchObject({ name: 'Ann', until: null })
  expect(blockedReason(room, 'a')).toBe('The GM removed you from this table.')
  expect(unban(room, 'a')?.name).toBe('Ann')
  expect(unban(room, 'a')).toBeNull()
})

it('the GM sees the newest first, without those that have ended', () => {
  ban(room, { token: 'short', minutes: 1 })
  ban(room, { token: 'first', name: 'Ann', reason: 'x'.repeat(300) })
  vi.setSystemTime(NOW + 2 * MINUTE)
  ban(room, { token: 'second', minutes: 60 })
  const { banned } = list(room)
  expect(banned.map((row) => [row.token, row.ends])).toEqual([
    [keyOf(room, 'second'), 'in about an hour'],
    [keyOf(room, 'first'), 'until you lift it'],
  ])
  expect(banned[1]?.reason).toHaveLength(200)
})

it('older tables keep their bans', () => {
  const older = { keySalt: room.keySalt, banned: new Set(['a']) }
  const row = { token: keyOf(room, 'a'), name: '', at: null, ends: 'until you lift it' }
  expect(list(older)).toMatchObject({ banned: [row], muted: [] })

  const saved = deserialise({
    banned: ['a', { token: 'b', until: 'soon' }, { name: 'c' }, 7, null],
  })
  expect([...saved.banned.keys()]).toEqual(['a', 'b'])
  expect(saved.banned.get('b')?.until).toBeNull()
  expect(saved.muted.size).toBe(0)
})

it.each([
  [-5, 'in 1 minute'],
  [0.5, 'in 1 minute'],
  [59, 'in 59 minutes'],
  [89, 'in about an hour'],
  [90, 'in about 2 hours'],
  [1410, 'tomorrow'],
  [2160, 'in 2 days'],
])('%j minutes from now reads "%s"', (minutes, words) => {
  expect(whenPhrase(NOW + minutes * MINUTE)).toBe(words)
})
