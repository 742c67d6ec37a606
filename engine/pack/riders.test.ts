/*
 * Pins how a pack's riders are read and which problem each faulty rider leads to. The two helpers
 * build blocks with one list, weapons, that has a column, a rowDerived value and two rolls, so a
 * rider can name each kind of thing. One test compares the riders that come out, and the table
 * pairs a single fault with a pattern for its message.
 */
import { expect, test } from 'vitest'
import { problemsOf, tinyPack } from '../fixtures/tiny-pack.ts'

/**
 * The given members are spread last, so a case can replace even lists, as the one that adds "bows"
 * does.
 */
function withRider(rider: Record<string, unknown>) {
  const columns = [{ key: 'light', name: 'Light', type: 'boolean' }]
  const rowDerived = [{ key: 'attackMod', formula: 'str' }]
  const rolls = [
    { key: 'hit', formula: '1d20 + attackMod' },
    { key: 'damage', formula: '1d8' },
  ]
  return {
    lists: [{ key: 'weapons', name: 'Weapons', columns, rowDerived, rolls }],
    riders: [{ key: 'ambush', name: 'Ambush', lists: ['weapons'], ...rider }],
  }
}

function withEffect(effect: Record<string, unknown>) {
  return withRider({ effects: [{ rolls: ['damage'], ...effect }] })
}

test('a rider reads values of the character and of the rows it works with', () => {
  const effects = [
    { rolls: ['hit'], set: { attackMod: 'str * 2' }, addDice: { sides: '6' }, add: 2 },
  ]
  // The text "6" comes back as the number 6, the missing count as the formula 1, and the missing
  // clearsAfter as "damage".
  expect(tinyPack(withRider({ appliesIf: 'light && level > 1', effects })).riders).toMatchObject([
    {
      clearsAfter: 'damage',
      available: null,
      appliesIf: { formula: 'light && level > 1', variables: ['light', 'level'] },
      effects: [
        {
          set: { attackMod: { formula: 'str * 2' } },
          addDice: { count: { formula: '1' }, sides: 6 },
          add: { formula: '2' },
        },
      ],
    },
  ])
})

test.each([
  [withRider({ lists: ['weapons', 'bows'] }), /riders\.0\.lists: .*works with list "bows"/],
  [withRider({ available: 'lght' }), /available: .*refers to "lght".*\ndid you mean "light"\?$/],
  [withRider({ available: '1 +' }), /available: rider "ambush": unexpected .*\n1 \+\n {18}\^$/],
  [withRider({ effects: [{ rolls: [] }] }), /effects\.0: rider "ambush" effect 0 needs "rolls"/],
  [withEffect({ set: { reach: 1 } }), /set\.reach: .*sets "reach", which isn't a row value/],
  [withEffect({ addDice: { sides: 6.5 } }), /addDice\.sides: .*needs whole-number "sides"/],
  [withEffect({ addDice: { count: 'x', sides: 6 } }), /effects\.0\.addDice: .*refers to "x"/],
  [
    withEffect({ rolls: ['damage', 'hti'] }),
    /rolls\.1: .*"hti", which none.*\ndid you mean "hit"\?$/,
  ],
  [withEffect({ add: 'x' }), /effects\.0\.add: rider "ambush" refers to "x"/],
])('rider fault %#', (blocks, problem) => {
  // An array of exactly one pattern also fails when a case gives a second problem, so no fault may
  // be reported twice.
  expect(problemsOf(blocks)).toEqual([expect.stringMatching(problem)])
})
