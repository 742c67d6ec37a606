import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Character } from '../../../engine/types.ts'
import { ANSWER_LOST } from '../table/errands.ts'
import { createDraft, type Save } from './draft.ts'
import { answered, STORED } from './fixtures/stored.ts'
import type { Side } from './merge.ts'

/** A draft whose saves stay open until the test answers them. */
function opened(wins?: Side) {
  const sent: {
    character: Character
    fresh: boolean
    answer: (a: Awaited<ReturnType<Save>>) => void
  }[] = []
  const draft = createDraft(
    (character, fresh) => new Promise((answer) => sent.push({ character, fresh, answer })),
    wins,
  )
  draft.came(answered(STORED))
  const notes = (text: string) =>
    draft.update(({ fields }) => Object.assign(fields, { notes: text }))
  const shown = () => draft.state.getState().character
  const accept = async (place: number, cleaned: Partial<Character> = {}) => {
    const save = sent[place]
    save?.answer(answered({ ...structuredClone(save.character), ...cleaned }))
    await vi.advanceTimersByTimeAsync(0)
  }
  return { draft, sent, notes, shown, accept }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a burst of changes is saved once, and what is typed during a save goes with the next', async () => {
  const { sent, notes, shown, accept } = opened()
  notes('T')
  notes('To')
  await vi.advanceTimersByTimeAsync(250)
  notes('Tor')
  await vi.advanceTimersByTimeAsync(1000)
  expect(sent.map(({ character }) => character.fields.notes)).toEqual(['To'])
  await accept(0)
  expect(shown()?.fields.notes).toBe('Tor')
  await vi.advanceTimersByTimeAsync(250)
  expect(sent.map(({ character }) => character.fields.notes)).toEqual(['To', 'Tor'])
  await accept(1)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(sent).toHaveLength(2)
})

test('of refused saves nothing is kept but what is typed, and going back on that says nothing more', async () => {
  const { draft, sent, notes } = opened()
  for (const text of ['T', 'To', 'Tor']) {
    notes(text)
    await vi.advanceTimersByTimeAsync(250)
    sent.at(-1)?.answer({ error: 'Not that name.' })
    await vi.advanceTimersByTimeAsync(0)
  }
  expect(draft.unsaved()).toMatchObject({ typed: { fields: { notes: 'Tor' } }, known: [STORED] })
  notes('')
  await vi.advanceTimersByTimeAsync(60_000)
  expect([sent.length, draft.state.getState().error]).toEqual([3, ''])
})

test('a GM’s change that the table had heard isn’t made again over what others did since', async () => {
  const { draft, sent, shown } = opened('mine')
  const withHp = (value: number) => ({ ...structuredClone(STORED), resources: { hp: { value } } })
  draft.replace(withHp(25))
  sent[0]?.answer(ANSWER_LOST)
  await vi.advanceTimersByTimeAsync(0)
  expect(draft.state.getState().error).toBe('')
  draft.came(answered(withHp(23)))
  await vi.advanceTimersByTimeAsync(250)
  expect([shown(), sent.at(-1)?.character]).toEqual([withHp(23), withHp(23)])
})

test('whoever keeps what is unsaved hears of all that the server may have by then', async () => {
  const { draft, notes } = opened()
  const known = () => draft.unsaved()?.known.map(({ fields }) => fields.notes)
  let kept: unknown
  draft.state.subscribe(() => {
    kept = known()
  })
  notes('T')
  await vi.advanceTimersByTimeAsync(250)
  expect(kept).toEqual([STORED.fields.notes, 'T'])
  notes('To')
  draft.flush()
  expect(kept).toEqual([STORED.fields.notes, 'T', 'To'])
})

test('what the server cleaned shows, but not over what was typed since', async () => {
  const { draft, shown, accept } = opened()
  const rename = (name: string) => draft.update((next) => void Object.assign(next, { name }))
  rename('')
  await vi.advanceTimersByTimeAsync(250)
  rename('B')
  await accept(0, { name: 'New Character', resources: { hp: { value: 9 } } })
  expect(shown()).toMatchObject({ name: 'B', resources: { hp: { value: 9 } } })
  await vi.advanceTimersByTimeAsync(250)
  await accept(1, { name: 'Bram' })
  expect(shown()?.name).toBe('Bram')
})

test('a push keeps what was typed and takes what the server changed, then saves both', async () => {
  const { draft, sent, notes, shown } = opened()
  notes('Ask the miller')
  draft.update(({ lists }) => void lists.gear?.push({ ref: 'torch' }))
  draft.update(({ fields }) => void Object.assign(fields, { gold: 8 }))
  draft.came(
    answered({
      ...STORED,
      fields: { notes: '', gold: 60 },
      resources: { hp: { value: 12 } },
      lists: { gear: [{ ref: 'rope' }, { ref: 'gem' }] },
    }),
  )
  const merged = {
    fields: { notes: 'Ask the miller', gold: 60 },
    resources: { hp: { value: 12 } },
    lists: { gear: [{ ref: 'rope' }, { ref: 'torch' }, { ref: 'gem' }] },
  }
  expect(shown()).toMatchObject(merged)
  await vi.advanceTimersByTimeAsync(250)
  expect(sent.map(({ character }) => character)).toMatchObject([merged])
})

test('a hit that lands while a save is on its way isn’t undone by it', async () => {
  const { draft, sent, notes, accept } = opened()
  notes('x')
  await vi.advanceTimersByTimeAsync(250)
  draft.came(answered({ ...STORED, resources: { hp: { value: 3 } } }))
  await accept(0)
  await vi.advanceTimersByTimeAsync(250)
  expect(sent[1]?.character).toMatchObject({
    fields: { notes: 'x' },
    resources: { hp: { value: 3 } },
  })
})

test('while the connection is down nothing is sent; after it, only what the server lacks', async () => {
  const { draft, sent, notes, shown } = opened()
  notes('Before')
  draft.update(({ lists }) => void lists.gear?.push({ ref: 'torch' }))
  await vi.advanceTimersByTimeAsync(250)
  // It arrived, but its answer never did.
  const taken = structuredClone(sent[0]?.character ?? STORED)
  sent[0]?.answer({ error: 'The table didn’t answer. Check your connection.' })
  draft.hold('Not connected to the table.')
  notes('Before and after')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(sent).toHaveLength(1)
  expect(draft.state.getState().error).toBe('Not connected to the table.')

  draft.came(answered(taken))
  expect(shown()).toMatchObject({
    fields: { notes: 'Before and after' },
    lists: { gear: [{ ref: 'rope' }, { ref: 'torch' }] },
  })
  await vi.advanceTimersByTimeAsync(250)
  expect(sent).toHaveLength(2)
})

test('a refused save is tried again, and a new character stays new until it is taken', async () => {
  const { draft, sent, accept } = opened()
  draft.replace({ ...STORED, name: 'Bram' })
  sent[0]?.answer({ error: 'Saving too fast.' })
  await vi.advanceTimersByTimeAsync(2000)
  await accept(1)
  draft.update((next) => void Object.assign(next, { name: 'Bram Alder' }))
  await vi.advanceTimersByTimeAsync(250)
  expect(sent.map(({ fresh }) => fresh)).toEqual([true, true, false])
})

test('a change that is taken back after its save failed is taken back on the server too', async () => {
  const { draft, sent, notes, accept } = opened()
  notes('Ask the miller')
  await vi.advanceTimersByTimeAsync(250)
  notes('')
  // The server may have taken it all the same.
  sent[0]?.answer({ error: 'The table didn’t answer. Check your connection.' })
  await vi.advanceTimersByTimeAsync(2000)
  expect(sent.map(({ character }) => character.fields.notes)).toEqual(['Ask the miller', ''])
  await accept(1)
  expect(draft.state.getState().error).toBe('')
})

test('what is waiting is sent at once when the view closes', async () => {
  const { draft, sent, notes } = opened()
  notes('Last words')
  draft.flush()
  expect(sent.map(({ character }) => character.fields.notes)).toEqual(['Last words'])
})

test('rows that nobody touched stay the same objects, so that they aren’t drawn again', async () => {
  const { draft, notes, shown, accept } = opened()
  const row = shown()?.lists.gear?.[0]
  notes('x')
  await vi.advanceTimersByTimeAsync(250)
  await accept(0)
  draft.came(answered(structuredClone({ ...STORED, fields: { notes: 'x', gold: 11 } })))
  expect(shown()?.lists.gear?.[0]).toBe(row)
})
