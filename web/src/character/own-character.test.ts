import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Character } from '../../../engine/types.ts'
import { answered, STORED } from './fixtures/stored.ts'
import { followOwnCharacter, type SeenTable } from './own-character.ts'

const KEPT_AT = 'quorvell:character:small'

/** A table whose server keeps one character, as a page that just joined sees it. */
function seated(stored: Character | null, seatId = 'bo') {
  let state: SeenTable = {
    status: 'online',
    session: 1,
    characterPush: null,
    room: { systemId: 'small' },
    roomId: 'keep',
    me: { id: seatId },
  }
  const listeners = new Set<(state: SeenTable, before: SeenTable) => void>()
  const server = { stored, saves: 0 }
  const own = followOwnCharacter(
    {
      async saveCharacter(character) {
        if (character?.name === 'Rude') return { error: 'That character name won’t do.' }
        const created = character === null && server.stored === null
        const kept = character ?? server.stored ?? { ...STORED, name: 'New Character' }
        if (character) server.saves++
        server.stored = structuredClone(kept)
        return { ...answered(structuredClone(kept)), created }
      },
      state: () => state,
      subscribe(listener) {
        listeners.add(listener)
        return () => listeners.delete(listener)
      },
    },
    'small',
    () => null,
  )
  const set = (change: Partial<SeenTable>) => {
    const before = state
    state = { ...state, ...change }
    for (const listener of listeners) listener(state, before)
  }
  const rename = (name: string) => own.update((next) => void Object.assign(next, { name }))
  return { server, set, own, rename, shown: () => own.state.getState().character }
}

const storage = new Map<string, string>()
beforeEach(() => {
  vi.useFakeTimers()
  storage.clear()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, value: string) => storage.set(key, value),
    removeItem: (key: string) => storage.delete(key),
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a table that knows no character of the player is given the copy this browser kept', async () => {
  storage.set(KEPT_AT, JSON.stringify({ ...STORED, name: 'Mira' }))
  const { server, shown } = seated(null)
  await vi.advanceTimersByTimeAsync(0)
  expect([server.stored?.name, shown()?.name]).toEqual(['Mira', 'Mira'])
})

test('a refused copy isn’t lost to the blank character the server made instead', async () => {
  storage.set(KEPT_AT, JSON.stringify({ ...STORED, name: 'Rude' }))
  const { shown, own } = seated(null)
  await vi.advanceTimersByTimeAsync(0)
  expect(shown()?.name).toBe('New Character')
  expect(own.state.getState().error).toBe('That character name won’t do.')
  expect(storage.get(KEPT_AT)).toContain('Rude')
})

test('after a lost connection the server’s changes come first, then the player’s are saved', async () => {
  const { server, set, rename } = seated(STORED)
  await vi.advanceTimersByTimeAsync(0)
  set({ status: 'reconnecting' })
  rename('Bram')
  await vi.advanceTimersByTimeAsync(5000)
  expect(server.saves).toBe(0)
  server.stored = { ...STORED, resources: { hp: { value: 4 } } }
  set({ status: 'online', session: 2 })
  await vi.advanceTimersByTimeAsync(300)
  expect(server.stored).toMatchObject({ name: 'Bram', resources: { hp: { value: 4 } } })
})

test('what was typed without a line outlives the page, for its own seat and beside what came since', async () => {
  const gone = seated(STORED)
  await vi.advanceTimersByTimeAsync(0)
  gone.set({ status: 'reconnecting' })
  gone.rename('Bram')
  const other = seated({ ...STORED, name: 'Mira' }, 'mo')
  const { server } = seated({ ...STORED, resources: { hp: { value: 4 } } })
  await vi.advanceTimersByTimeAsync(300)
  expect(other.server.stored?.name).toBe('Mira')
  expect(server.stored).toMatchObject({ name: 'Bram', resources: { hp: { value: 4 } } })
  expect([...storage.keys()]).toEqual([KEPT_AT])
})

test('what was typed last is sent as the player leaves the table', async () => {
  const { server, set, rename } = seated(STORED)
  await vi.advanceTimersByTimeAsync(0)
  rename('Bram')
  set({ status: 'idle' })
  expect(server.stored?.name).toBe('Bram')
})

test('a push for another game system is none of this character’s', async () => {
  const { set, shown } = seated(STORED)
  await vi.advanceTimersByTimeAsync(0)
  set({ characterPush: { ...answered({ ...STORED, systemId: 'other', name: 'X' }), at: 1 } })
  expect(shown()?.name).toBe('Corin')
  set({ characterPush: { ...answered({ ...STORED, name: 'Y' }), at: 2 } })
  expect(shown()?.name).toBe('Y')
})
