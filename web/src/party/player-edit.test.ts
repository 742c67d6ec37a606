import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Character } from '../../../engine/types.ts'
import type { JoinReply, PartyEntry } from '../../../protocol/index.ts'
import { answered, STORED } from '../character/fixtures/stored.ts'
import { joined, partyCame, START } from '../table/state.ts'
import type { TableState } from '../table/types.ts'
import { followPlayer, type SeenTable } from './player-edit.ts'

/** A GM's page with one player's sheet open, at a server that takes some time to answer. */
function opened() {
  const entryOf = (character: Character): PartyEntry => ({
    seatId: 'corin',
    player: 'Corin',
    color: '#c65fa8',
    isGM: false,
    online: true,
    ...answered(character),
  })
  const room = { systemId: 'small' } as TableState['room']
  let state: TableState = { ...START, status: 'online', room, party: [entryOf(STORED)] }
  const listeners = new Set<(state: SeenTable, before: SeenTable) => void>()
  const set = (change: Partial<TableState>) => {
    const before = state
    state = { ...state, ...change }
    for (const listener of listeners) listener(state, before)
  }
  const push = (character: Character) => set(partyCame(state, { party: [entryOf(character)] }))
  const joinAnew = () => set(joined(state, { room, you: {} } as JoinReply))
  const server = { stored: STORED, saves: 0 }
  const edit = followPlayer(
    {
      async saveCharacterFor(_seatId, character) {
        server.saves++
        server.stored = structuredClone(character)
        await new Promise((resolve) => setTimeout(resolve, 100))
        push(structuredClone(character))
        return answered(structuredClone(character))
      },
      state: () => state,
      subscribe(listener) {
        listeners.add(listener)
        return () => listeners.delete(listener)
      },
    },
    'corin',
    'small',
    () => null,
  )
  const notes = (text: string) =>
    edit.update(({ fields }) => void Object.assign(fields, { notes: text }))
  return { edit, server, set, push, joinAnew, notes, shown: () => edit.state.getState().character }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('GM and player change one character at once: each keeps theirs, and the GM decides what both changed', async () => {
  const { push, notes, server, shown } = opened()
  notes('Owes the miller')
  push({ ...STORED, fields: { notes: 'Nobody knows', gold: 60 }, resources: { hp: { value: 3 } } })
  const both = { fields: { notes: 'Owes the miller', gold: 60 }, resources: { hp: { value: 3 } } }
  expect(shown()).toMatchObject(both)
  await vi.advanceTimersByTimeAsync(1000)
  expect([server.saves, server.stored]).toMatchObject([1, both])
})

test('what is changed and changed back while it is being saved stays changed back', async () => {
  const { notes, server } = opened()
  notes('Owes the miller')
  await vi.advanceTimersByTimeAsync(250)
  notes('')
  await vi.advanceTimersByTimeAsync(2000)
  expect([server.saves, server.stored.fields.notes]).toEqual([2, ''])
})

test('what was typed last is saved when the sheet is closed, and once', async () => {
  const { edit, notes, server } = opened()
  notes('Last words')
  edit.stop()
  expect(server.stored.fields.notes).toBe('Last words')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(server.saves).toBe(1)
})

test.each([20, 3])(
  'after a lost connection the GM’s change joins what happened meanwhile, if anything did',
  async (hp) => {
    const { set, push, joinAnew, notes, server } = opened()
    set({ status: 'reconnecting' })
    notes('Owes the miller')
    await vi.advanceTimersByTimeAsync(60_000)
    joinAnew()
    await vi.advanceTimersByTimeAsync(1000)
    expect(server.saves).toBe(0)
    push({ ...structuredClone(STORED), resources: { hp: { value: hp } } })
    await vi.advanceTimersByTimeAsync(1000)
    expect(server.stored).toMatchObject({
      fields: { notes: 'Owes the miller' },
      resources: { hp: { value: hp } },
    })
  },
)
