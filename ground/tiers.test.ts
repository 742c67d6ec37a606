import { expect, it } from 'vitest'
import {
  allowanceFor,
  mayAddGM,
  mayAdmitAnother,
  mayHostAnother,
  TIERS,
  tierKey,
  tierRank,
} from './tiers.ts'

it.each(['Pro', '', undefined, null, 'admin', { toString: 1 }])(
  'a tier from outside that is none is a guest: %j',
  (key) => {
    expect(tierKey(key)).toBe('guest')
    expect(allowanceFor(key)).toEqual(allowanceFor('guest'))
  },
)

it('an allowance can be changed without changing the membership', () => {
  allowanceFor('free').maxGames = 99
  expect(allowanceFor('free')).toMatchObject({ maxGames: 3, shareContent: true })
  expect(TIERS.map((tier) => tierRank(tier.key))).toEqual([0, 1, 2, 3, 4, 5])
})

it.each([
  [mayHostAnother('guest', 0), /^Sign in to host a new table\./],
  [mayHostAnother('free', 2), null],
  [mayHostAnother('free', 3), /^Free Member can keep 3 saved games, and you have 3\./],
  [mayAdmitAnother('guest', 500), null],
  [mayAdmitAnother('free', 3), null],
  [mayAdmitAnother('free', 4), /^This table is full: Free Member allows 4 players\./],
  [mayAddGM('free', 1), /^Free Member runs a table with one GM\./],
  [mayAddGM('pro', 2), /^Pro allows 2 GMs at a table, and this one has 2\.$/],
  [mayAddGM('ultimate', 5), null],
])('a count that reaches the limit is refused with what to do: %j', (gate, refusal) => {
  expect(gate).toEqual(
    refusal ? { ok: false, error: expect.stringMatching(refusal) } : { ok: true },
  )
})
