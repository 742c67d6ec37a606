/*
 * Compiles a small pack that levels up, changes one part of it at a time, and looks at the
 * resulting leveling block or at the problems reported. The helpers build a block without faults,
 * so what a case replaces is the sole source of its problem. `withChoice` goes through
 * `withLeveling`, so choices are tested against the same lists and catalogs.
 */
import { expect, test } from 'vitest'
import { problemsOf, tinyPack } from '../fixtures/tiny-pack.ts'

/** A pack that levels up, with some members of its leveling block replaced. */
function withLeveling(members: Record<string, unknown>) {
  // Two number columns for the level and the points, and a select column that can serve as
  // `methodColumn`.
  const columns = [
    { key: 'number', name: 'Level', type: 'number' },
    { key: 'points', name: 'Hit points', type: 'number' },
    { key: 'way', name: 'Gained by', type: 'select', options: ['rolled', 'average'] },
  ]
  // "feats" has a catalog and "levels" has none; the case of a choice whose catalog is "(none)"
  // rests on that difference. The replaced members come last in the block and win over the
  // defaults.
  return {
    resources: [{ key: 'hp', name: 'Hit Points', max: 10 }],
    lists: [
      { key: 'levels', name: 'Levels', columns },
      { key: 'feats', name: 'Feats', catalog: 'feats', columns: [{ key: 'title', name: 'Title' }] },
    ],
    catalogs: { feats: [{ key: 'tough' }] },
    leveling: {
      field: 'level',
      hitDie: 10,
      average: 'hitDie / 2 + 1',
      list: 'levels',
      levelColumn: 'number',
      rollColumn: 'points',
      ...members,
    },
  }
}

function withChoice(choice: Record<string, unknown>) {
  return withLeveling({ choices: [{ key: 'feat', kind: 'feat', list: 'feats', ...choice }] })
}

// No `max` is written, so the 10 comes from the level field and not from the fallback of 20. A
// written 12.7 is rounded down to 12 and isn't held to the field's 10.
test('leveling is compiled with the defaults of what it leaves out', () => {
  expect(tinyPack(withLeveling({})).leveling).toMatchObject({
    max: 10,
    hitDie: { formula: '10' },
    grow: [],
    methodColumn: null,
    perLevel: null,
    minimumPerLevel: 1,
    choices: [],
  })
  expect(tinyPack(withLeveling({ max: 12.7 })).leveling?.max).toBe(12)
})

test('a choice that does not say when is kept and never comes due', () => {
  expect(tinyPack(withChoice({})).leveling?.choices).toMatchObject([
    { name: 'feat', catalog: 'feats', at: { type: 'variable', name: 'false' }, optional: false },
  ])
})

// Expected texts leave out the "leveling." that the test puts in front. The whole list of problems
// is compared, so a second message caused by the same fault would fail the case: an unknown list,
// for one, must not bring complaints about its columns as well.
test.each([
  [withLeveling({ field: 'hp' }), 'field: leveling.field must name a number field (the level)'],
  [withLeveling({ hitDie: null }), 'hitDie: leveling.hitDie: unexpected the end of the formula'],
  [
    withLeveling({ rollColumn: 'way' }),
    'rollColumn: leveling.rollColumn must be a number column of list "levels"',
  ],
  [withLeveling({ methodColumn: 'how' }), 'methodColumn: list "levels" has no column "how"'],
  [withLeveling({ grow: ['hp', 'mp'] }), 'grow: leveling.grow: no resource called "mp"'],
  [
    withLeveling({ methodColumn: 'way', methodValues: { roll: 'dice' } }),
    'methodValues.roll: leveling.methodValues.roll: "dice" is not one of: rolled, average',
  ],
  [
    withLeveling({ list: 'ranks' }),
    "list: leveling.list must name a list (each level's hit points are kept there)",
  ],
  [
    withChoice({ kind: 'skill' }),
    'choices.0: each leveling choice needs a "key" and a "kind" of "field" or "feat"',
  ],
  [
    withChoice({ at: '(' }),
    'choices.0.at: leveling choice "feat".at: unexpected the end of the formula',
  ],
  [withChoice({ list: 'gifts' }), 'choices.0.list: leveling choice "feat": no list called "gifts"'],
  [
    withChoice({ list: 'levels' }),
    'choices.0.catalog: leveling choice "feat": catalog "(none)" doesn\'t exist',
  ],
  [
    withChoice({ kind: 'field' }),
    'choices.0.field: leveling choice "feat": no field called "(none)"',
  ],
])('leveling fault %#', (blocks, problem) => {
  expect(problemsOf(blocks)).toEqual([`leveling.${problem}`])
})
