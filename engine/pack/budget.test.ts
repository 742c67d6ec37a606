import { expect, test } from 'vitest'
import { loadTiny } from '../fixtures/tiny-pack.ts'

const times = <T>(count: number, make: (index: number) => T) =>
  Array.from({ length: count }, (_, index) => make(index))
const named = (key: string, more: object = {}) => ({ key, name: key, ...more })

const GIFTS = { gifts: times(5000, (i) => ({ key: `gift${i}` })) }
const LEVELS = named('levels', {
  columns: [named('number', { type: 'number' })],
  rolls: [named('hit', { formula: '1d20' })],
})

/** One list with the most rows, and whatever else it is given. */
const arms = (members: object) => ({
  lists: [{ ...LEVELS, key: 'arms', maxRows: 200, ...members }],
})

/** Small files without any other fault. Each kept a server busy for seconds, some for one blank character. */
test.each<[string, Record<string, unknown>, RegExp]>([
  [
    'feature sets on a large catalog',
    { catalogs: GIFTS, featureSets: times(2000, (i) => ({ key: `set${i}`, catalog: 'gifts' })) },
    /^featureSets\.\d+: with feature set "set\d+"/,
  ],
  [
    'level choices on a large catalog',
    {
      lists: [LEVELS],
      catalogs: GIFTS,
      leveling: {
        field: 'level',
        hitDie: 1,
        average: 1,
        list: 'levels',
        levelColumn: 'number',
        rollColumn: 'number',
        choices: times(2000, (i) =>
          named(`pick${i}`, { kind: 'field', field: 'level', catalog: 'gifts', at: 1 }),
        ),
      },
    },
    /^leveling\.choices\.\d+: with leveling choice "pick\d+"/,
  ],
  [
    'choice fields on an entry of thousands of members',
    {
      fields: times(2000, (i) =>
        named(`kin${i}`, { type: 'choice', catalog: 'kins', default: 'elf' }),
      ),
      catalogs: { kins: [{ key: 'elf', ...Object.fromEntries(times(2000, (i) => [`m${i}`, 1])) }] },
    },
    /^fields\.\d+: with choice field "kin\d+"/,
  ],
  [
    'dice of ten thousand terms',
    arms({
      columns: [named('dice', { type: 'dice', default: times(10_000, () => '1d6').join('+') })],
      rolls: [named('hit', { formula: '{dice}' })],
    }),
    /^lists\.0: with list "arms"/,
  ],
  [
    'long row formulas',
    arms({
      rowDerived: times(1000, (i) => named(`sum${i}`, { formula: '1+1'.padEnd(1501, '+1') })),
    }),
    /^lists\.0: with list "arms"/,
  ],
  [
    'riders that work with thousands of lists',
    {
      lists: times(2000, (i) => ({ ...LEVELS, key: `list${i}` })),
      riders: times(20, (i) =>
        named(`rider${i}`, {
          lists: times(2000, (list) => `list${list}`),
          effects: times(100, () => ({ rolls: ['hit'], add: 'level' })),
        }),
      ),
    },
    /^riders\.\d+\.lists: with rider "rider\d+"/,
  ],
])('%s are refused once, where they become too much', (_, blocks, expected) => {
  const { ok, problems } = loadTiny(blocks)
  expect(problems.map(({ path, message }) => `${path}: ${message}`)).toEqual([
    expect.stringMatching(expected),
  ])
  expect(ok).toBe(false)
})
