import { expect, test } from 'vitest'
import { problemsOf, tinyPack } from '../fixtures/tiny-pack.ts'

const WEAPONS = {
  key: 'weapons',
  name: 'Weapons',
  catalog: 'arms',
  catalogProps: ['image'],
  columns: [
    { key: 'title', name: 'Title' },
    { key: 'weight', name: 'Weight', type: 'number' },
  ],
  tags: { catalog: 'traits', bonusTargets: ['Armour'] },
}

function withArms(...arms: unknown[]) {
  return { lists: [WEAPONS], catalogs: { arms, traits: [{ key: 'finesse' }] } }
}

function withTrait(trait: Record<string, unknown>) {
  return { lists: [WEAPONS], catalogs: { arms: [], traits: [{ key: 'keen', ...trait }] } }
}

test('an entry is kept whole and answers only for its own members', () => {
  const sword = { key: 'sword', group: 'Blades', title: 'Sword', image: 'x', tags: ['finesse'] }
  const { catalogs } = tinyPack(withArms(sword))
  expect(catalogs.arms).toEqual([sword])
  expect(catalogs.constructor).toBeUndefined()
  expect(catalogs.arms?.[0]?.toString).toBeUndefined()
})

test('a catalog that anything picks from is used; any other is a warning', () => {
  const fields = [{ key: 'kin', name: 'Kin', type: 'choice', catalog: 'kins', default: 'elf' }]
  const featureSets = [{ key: 'gifts', catalog: 'gifts' }]
  const combat = { conditions: 'conditions', effects: 'effects' }
  const catalogs = { kins: [{ key: 'elf' }], gifts: [], conditions: [], effects: [], lost: [] }
  expect(problemsOf({ fields, featureSets, combat, catalogs })).toEqual([
    'catalogs.lost: catalog "lost" isn\'t used by any list, so nobody can pick from it',
  ])
})

test.each([
  [{ lists: [{ ...WEAPONS, tags: undefined }] }, /^lists\.0\.catalog: .*uses catalog "arms"/],
  [{ catalogs: [] }, /^catalogs: "catalogs" must be an object of named lists/],
  [{ catalogs: { arms: {} } }, /^catalogs\.arms: catalog "arms" must be a list/],
  [withArms({ key: 'a b' }), /^catalogs\.arms\.0: catalog "arms" entry 0 needs a usable "key"/],
  [withArms({ key: 'axe' }, { key: 'axe' }), /^catalogs\.arms\.1\.key: .*two entries called "axe"/],
  [
    withArms({ key: 'axe', wieght: 3 }),
    /^catalogs\.arms\.0\.wieght: "axe" sets "wieght", .*\ndid you mean "weight"\?$/,
  ],
  [withArms({ key: 'axe', weight: '3' }), /^catalogs\.arms\.0\.weight: "axe"\.weight: expected a/],
  [withArms({ key: 'axe', tags: 'finesse' }), /^catalogs\.arms\.0\.tags: .*must be a list of tag/],
  [
    withArms(7, { key: 'axe', tags: ['finesse', { ref: 'finese' }] }),
    /^catalogs\.arms\.1\.tags\.1: "axe" has tag "finese", .*\ndid you mean "finesse"\?$/,
  ],
  [
    { lists: [WEAPONS], catalogs: { arms: [] } },
    /^lists\.0\.tags\.catalog: .*takes its tags from catalog "traits"/,
  ],
  [withTrait({ dcie: '1d6' }), /^catalogs\.traits\.0\.dcie: .*\ndid you mean "dice"\?$/],
  [withTrait({ dice: 'd' }), /^catalogs\.traits\.0\.dice: tag "keen": "d" isn't dice notation/],
  [withTrait({ attack: '1' }), /^catalogs\.traits\.0\.attack: .*attack must be a number/],
  [
    withTrait({ bonusTarget: 'Speed' }),
    /bonusTarget "Speed" is not one of the list's bonusTargets/,
  ],
  [withTrait({ set: [] }), /^catalogs\.traits\.0\.set: .*set must be an object of column: value/],
  [withTrait({ set: { nope: 1 } }), /set\.nope: .*sets nope: list "weapons" has no column "nope"/],
])('catalog fault %#', (blocks, problem) => {
  expect(problemsOf(blocks).at(-1)).toMatch(problem)
})

test('lists that share a catalog report its unknown tags once', () => {
  const blocks = withArms({ key: 'axe', tags: ['heavy'] })
  const lists = [WEAPONS, { ...WEAPONS, key: 'loot' }]
  expect(problemsOf({ ...blocks, lists })).toHaveLength(1)
})
