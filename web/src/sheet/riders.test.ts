import { expect, test } from 'vitest'
import type { RollTarget } from '../../../protocol/index.ts'
import { afterMiss, afterRoll, ridersFor } from './riders.ts'

const rider = (key: string, clearsAfter: string) => ({
  key,
  name: key,
  description: '',
  lists: ['weapons'],
  clearsAfter,
  available: true,
})
const KNOWN = [rider('sneak', 'damage'), rider('aim', 'attack'), rider('rage', 'never')]
const ACTIVE = ['rage', 'sneak', 'aim']
const PACK = {
  id: 'small',
  name: 'Small',
  lists: [
    {
      key: 'weapons',
      columns: [],
      rolls: [
        { key: 'hit', attack: true },
        { key: 'harm', damage: true },
        { key: 'both', attack: true, damage: true },
      ],
    },
  ],
}
const weapon = (roll: string, list = 'weapons'): RollTarget => ({
  kind: 'list',
  list,
  row: 0,
  roll,
})

test('riders go with rolls of their lists only, in the order in which they were switched on', () => {
  expect(ridersFor(weapon('hit'), ACTIVE, KNOWN)).toEqual(ACTIVE)
  expect(ridersFor(weapon('hit', 'spells'), ACTIVE, KNOWN)).toEqual([])
  expect(ridersFor({ kind: 'skill', key: 'wits', template: 'check' }, ACTIVE, KNOWN)).toEqual([])
})

test.each([
  ['hit', ['rage', 'sneak']],
  ['harm', ['rage', 'aim']],
  ['both', ['rage']],
])('after the roll "%s" these stay on: %j', (roll, left) => {
  expect(afterRoll(PACK, weapon(roll), ACTIVE, ACTIVE, KNOWN)).toEqual(left)
})

test('a miss switches off what waited for the damage', () => {
  expect(afterMiss(ACTIVE, KNOWN)).toEqual(['rage', 'aim'])
})
