import { beforeEach, expect, test, vi } from 'vitest'
import { adoptSeatCode, relayedBy, seatToken } from './seat-token.ts'

const page = { pathname: '/' }

beforeEach(() => {
  const kept = new Map<string, string>()
  page.pathname = '/'
  relayedBy('ann')
  vi.stubGlobal('window', { location: page })
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => kept.set(key, value),
  })
  return () => vi.unstubAllGlobals()
})

test('a seat is found again with the same code, at every table of this server', () => {
  const code = seatToken('salt')
  expect(code).toMatch(/^[A-Za-z0-9_-]{32}$/)
  expect(seatToken('duel')).toBe(code)
})

test('a relayed table never learns the code of a seat elsewhere, and knows its own by any join code', () => {
  const own = seatToken('salt')
  page.pathname = '/g/K7PQ2M'
  const relayed = seatToken('salt')
  expect(new Set([own, relayed, seatToken('duel')]).size).toBe(3)
  page.pathname = '/g/ABCDEF'
  expect(seatToken('salt')).toBe(relayed)
  // Anybody may call a table of theirs the same.
  relayedBy('eve')
  expect(seatToken('salt')).not.toBe(relayed)
})

test('a browser that stores nothing keeps its seat for as long as the page is open', () => {
  vi.stubGlobal('localStorage', undefined)
  expect(seatToken('salt')).toBe(seatToken('salt'))
})

test('a pasted code opens its seat at the relayed table it was pasted for, and nowhere else', () => {
  const own = seatToken('salt')
  page.pathname = '/g/K7PQ2M'
  expect(adoptSeatCode(' a-code-of-16-sig\n', 'salt')).toBe(true)
  relayedBy('bea')
  expect(seatToken('salt')).toBe('a-code-of-16-sig')
  page.pathname = '/'
  expect(seatToken('salt')).toBe(own)
})
