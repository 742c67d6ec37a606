import { beforeEach, expect, test, vi } from 'vitest'
import { createStore } from 'zustand/vanilla'
import { press } from '../ui/in-motion.ts'
import { createConnection } from './connection.ts'
import { START } from './state.ts'
import type { TableState } from './types.ts'

/** What the page has sent, and the way to its answer. */
const sent: { event: string; behind: unknown[]; answer: (answer: object) => void }[] = []
const socket = {
  on(event: string, hear: () => void) {
    if (event === 'connect') hear()
  },
  emit(event: string, _payload: unknown, ...behind: unknown[]) {
    const last = behind.pop()
    sent.push({ event, behind, answer: last as (answer: object) => void })
  },
}
vi.mock('./line.ts', () => ({
  createLine: ({ onLine }: { onLine: (line: typeof socket) => void }) => ({
    open: () => onLine(socket),
    socket: () => socket,
    check() {},
  }),
}))

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('window', { location: { pathname: '/' } })
  sent.length = 0
  return () => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  }
})

const answer = (event: string, reply: object) =>
  sent.findLast((each) => each.event === event)?.answer(reply)

/** At a table whose host reads marks, or doesn't; what somebody buys there, and whether its button still waits. */
function buying(heard?: string) {
  const table = createConnection(
    createStore<TableState>(() => START),
    { seatToken: () => 'seat' },
  )
  table.join({ name: 'Ann', room: 'salt', color: '#d4a932' })
  answer('join', { you: {}, players: [], ...(heard !== undefined && { heard }) })
  const { done, end } = press(() => table.answerTo('shop:buy', { id: 'potion' }))
  const button = { waits: true }
  end?.then(() => {
    button.waits = false
  })
  return { done, button }
}

test.each([
  ['', 'room:heard', 1],
  [undefined, 'games:list', 0],
])(
  'an overdue request is over, and its button waits until no answer can follow',
  async (heard, last, marks) => {
    const { done, button } = buying(heard)
    expect(sent.at(-1)).toMatchObject({ event: 'shop:buy', behind: { length: marks } })
    await vi.advanceTimersByTimeAsync(8000)
    expect(await done).toEqual({ error: 'The table didn’t answer. Check your connection.' })
    await vi.advanceTimersByTimeAsync(60_000)
    expect(button.waits).toBe(true)
    answer(last, {})
    await vi.advanceTimersByTimeAsync(0)
    expect(button.waits).toBe(false)
  },
)

test('a friend’s page sits down once it knows whose game it is at, and says nothing else before, whatever its line delays or loses', async () => {
  vi.stubGlobal('window', { location: { pathname: '/g/K7PQ2M' } })
  const table = createConnection(
    createStore<TableState>(() => START),
    { seatToken: () => 'seat' },
  )
  table.join({ name: 'Ann', room: 'salt', color: '#d4a932' })
  void table.answerTo('shop:buy', { id: 'potion' })
  await vi.advanceTimersByTimeAsync(60_000)
  const questions = ['relay:host', 'games:list']
  expect(sent.map(({ event }) => event)).toEqual(questions)
  answer('games:list', {})
  expect(sent.map(({ event }) => event)).toEqual([...questions, ...questions])
  answer('games:list', {})
  expect(sent.at(-1)?.event).toBe('join')
})
