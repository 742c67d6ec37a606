/*
 * Runs small packs with one feature set through the fixture and compares either the compiled sets
 * or the full list of problems.
 */
import { expect, test } from 'vitest'
import { problemsOf, tinyPack } from '../fixtures/tiny-pack.ts'

/**
 * The given members are spread last, so a case can replace even the key, as { key: 1 } does.
 */
function withSet(set: Record<string, unknown>) {
  return {
    catalogs: { gifts: [{ key: 'sight' }] },
    featureSets: [{ key: 'gifts', catalog: 'gifts', ...set }],
  }
}

test('a feature set without conditions gives every entry of its catalog', () => {
  expect(tinyPack(withSet({})).featureSets).toEqual([
    { key: 'gifts', name: 'gifts', catalog: 'gifts', match: {}, upTo: null, carry: [], hint: '' },
  ])
})

test.each([
  [{ key: 1 }, 'featureSets.0: each feature set needs a usable "key"'],
  [
    { match: { kin: 'kin' } },
    'featureSets.0.match.kin: feature set "gifts": no field called "kin"',
  ],
  [
    { upTo: { field: 'str', prop: 'level' } },
    'featureSets.0.upTo.field: feature set "gifts": upTo.field must name a number field',
  ],
])('a feature set with %j is reported', (set, problem) => {
  expect(problemsOf(withSet(set))).toEqual([problem])
})

// No catalog is named here, so the message says "(none)".
test('a feature set needs a catalog of the pack', () => {
  expect(problemsOf({ featureSets: [{ key: 'gifts' }] })).toEqual([
    'featureSets.0.catalog: feature set "gifts" uses catalog "(none)", which this pack doesn\'t define',
  ])
})
