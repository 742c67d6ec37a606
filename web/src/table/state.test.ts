import { expect, test } from 'vitest'
import type { JoinReply, PartyEntry, PlayerRecord, SeenEntry } from '../../../protocol/index.ts'
import {
  encounterCame,
  entryCame,
  historyShown,
  joined,
  left,
  lost,
  MAX_LOG,
  partyCame,
  START,
  unreachable,
} from './state.ts'

const entry = (id: string): SeenEntry => ({ id, at: 1, type: 'system', text: id })
const newId = () => 'local-1'

test('an entry that comes twice is kept once, and the oldest gives way', () => {
  const full = { ...START, log: Array.from({ length: MAX_LOG }, (_, i) => entry(`${i}`)) }
  expect(entryCame(full, entry('5'), newId)).toEqual({})
  const { log = [] } = entryCame(full, entry('new'), newId)
  expect([log.length, log[0]?.id, log.at(-1)?.id]).toEqual([MAX_LOG, '1', 'new'])
})

test('a notice without an id is kept under one of the page’s own', () => {
  const { log } = entryCame(START, { type: 'system', text: 'Slow down', at: 1 }, newId)
  expect(log?.[0]?.id).toBe('local-1')
})

test('the history comes before the live log, without what is there already', () => {
  const state = { ...START, log: [entry('b'), entry('c')], history: [entry('a'), entry('b')] }
  expect(historyShown(state).log?.map(({ id }) => id)).toEqual(['a', 'b', 'c'])
})

test('after a lost line the history offers what doesn’t stand in the log already', () => {
  const said = { ...entry('b'), fromId: 'bo' }
  const reply = { you: { id: 'bo' }, history: [entry('a'), said, entry('c')] }
  const { log, history } = joined(START, reply as JoinReply, true)
  expect([history, log]).toEqual([[entry('a')], [said, entry('c')]])
})

test('what nobody heard at one table isn’t offered at the next', () => {
  const words = [{ id: 'page 1', text: 'Hello?', isLost: true }]
  const at = (roomId: string) =>
    joined({ ...START, roomId: 'salt', words }, { roomId, you: {} } as JoinReply).words
  expect([at('salt'), at('pepper')]).toEqual([words, []])
})

test('a target that left the fight is no target any more', () => {
  const aiming = { ...START, targetId: 'goblin' }
  expect(encounterCame(aiming, START.encounter).targetId).toBeNull()
})

test('a seat that moved to another page stays moved when its connection closes', () => {
  expect(lost({ ...START, status: 'replaced' }).status).toBe('replaced')
})

test('who leaves while the table is out of reach isn’t told that the page goes on trying', () => {
  expect({ ...START, ...unreachable(START, 'timeout'), ...left() }.error).toBe('')
})

test('a part of a large party changes those who are in it, and everybody keeps their place', () => {
  const [ann, bo, cy, gone] = ['Ann', 'Bo', 'Cy', 'Di'].map((player) => {
    const nobody = { color: '', isGM: false, online: true, character: null, sheet: null }
    return { seatId: player, player, ...nobody }
  }) as [PartyEntry, PartyEntry, PartyEntry, PartyEntry]
  const players = [ann, bo, cy].map(({ seatId }) => ({ id: seatId })) as PlayerRecord[]
  const before = { ...START, players, party: [ann, cy, gone] }
  const away = { ...cy, online: false }
  expect(partyCame(before, { party: [away, bo], more: true }).party).toEqual([ann, bo, away])
})
