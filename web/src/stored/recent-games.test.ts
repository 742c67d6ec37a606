import { beforeEach, expect, test, vi } from 'vitest'
import { forgetGame, recentForHost, rememberedPassword, rememberGame } from './recent-games.ts'

const HOME = '192.168.1.20:31337'
const join = (id: string, more = {}) =>
  rememberGame({ id, name: '', gm: null, locked: false, password: '', host: HOME, ...more })
const ids = (host = HOME) => recentForHost(host).map(({ id }) => id)

beforeEach(() => {
  const kept = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => kept.set(key, value),
  })
  return () => vi.unstubAllGlobals()
})

test('the last five games are kept, the newest first', () => {
  for (const id of ['a', 'b', 'c', 'd', 'e', 'f', 'c']) join(id)
  expect(ids()).toEqual(['c', 'f', 'e', 'd', 'b'])
})

test('a password once remembered survives a visit that needed none', () => {
  join('salt', { locked: true, password: 'brine' })
  join('salt', { locked: true })
  expect(rememberedPassword('salt', HOME)).toBe('brine')
})

test('games of one id on two hosts are two games', () => {
  join('salt')
  join('salt', { host: 'play.example/g/K7PQ2M' })
  forgetGame('salt', HOME)
  expect([ids(), ids('play.example/g/K7PQ2M')]).toEqual([[], ['salt']])
})
