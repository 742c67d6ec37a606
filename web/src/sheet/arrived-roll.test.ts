import { expect, test } from 'vitest'
import type { Entry } from '../table/types.ts'
import { arrivedRefusal, arrivedRoll } from './arrived-roll.ts'

const roll = (id: string, fromId: string): Entry => ({
  type: 'roll',
  id,
  at: 0,
  from: fromId,
  fromId,
  color: '#ffffff',
  label: '',
  secret: false,
  formula: '1d20',
  total: 7,
  dice: [],
})
const me = { id: 'ada' }
const old = [roll('1', 'ada'), roll('2', 'bram')]

test('only the own roll that just came is new, not one from the history', () => {
  const joined = { me, log: [], history: old }
  const shown = { me, log: old, history: [] }
  const rolled = { me, log: [...old, roll('3', 'ada')], history: [] }
  const answered = { me, log: [...rolled.log, roll('4', 'bram')], history: [] }
  expect(arrivedRoll(shown, joined)).toBeNull()
  expect(arrivedRoll(rolled, shown)?.id).toBe('3')
  expect(arrivedRoll(answered, rolled)).toBeNull()
})

test('a notice says why there is no roll only to whoever waits for one', () => {
  const line = { id: '1', at: 0, type: 'system', text: 'That attack missed.' } as const
  const refusal = { ...line, isNotice: true } as const
  const answer = (entry: Entry, ownRoll: 'on its way' | null) =>
    arrivedRefusal({ log: [...old, entry], ownRoll }, { log: old })?.text
  expect(answer(refusal, 'on its way')).toBe('That attack missed.')
  expect(answer(refusal, null)).toBeUndefined()
  expect(answer(line, 'on its way')).toBeUndefined()
})
