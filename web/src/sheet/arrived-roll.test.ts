import { expect, test } from 'vitest'
import type { Entry } from '../table/types.ts'
import { arrivedRoll } from './arrived-roll.ts'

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
