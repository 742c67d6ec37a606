/*
 * Checks how whole lists are compiled and how their faults are worded and placed. `weapons` builds
 * a pack with one list from `COLUMNS`, and `oneColumn` narrows that to a title and the column
 * under test. `tinyPack` gives the compiled lists for valid input, and `problemsOf` gives each
 * problem as one string: the path, the message and, after a line break, the hint. Error cases
 * expect exactly one problem, so a fault that sets off others fails too.
 */
import { expect, test } from 'vitest'
import { problemsOf, tinyPack } from '../fixtures/tiny-pack.ts'
import { listRowVariables } from './lists.ts'

/**
 * One or more columns for each type that a list allows. The order matters, because the expected
 * defaults and row names below follow it.
 */
const COLUMNS = [
  { key: 'title', name: 'Title' },
  { key: 'bonus', name: 'Bonus', type: 'number' },
  { key: 'most', name: 'Most', type: 'number' },
  { key: 'ability', name: 'Ability', type: 'attribute' },
  { key: 'finesse', name: 'Finesse', type: 'boolean' },
  { key: 'damage', name: 'Damage', type: 'dice' },
  { key: 'state', name: 'State', type: 'select', options: ['Carried', 'Worn'] },
]

/** One list with the columns above, and whatever else it is given. */
function weapons(members: Record<string, unknown>) {
  // `members` comes last so that a test can also replace the columns, as `oneColumn` does.
  return { lists: [{ key: 'weapons', name: 'Weapons', columns: COLUMNS, ...members }] }
}

function oneColumn(column: Record<string, unknown>) {
  // The title takes index 0, so the column under test is `columns.1` in the expected paths.
  return weapons({ columns: [{ key: 'title', name: 'Title' }, column] })
}

test('a list is compiled with the defaults of what it leaves out', () => {
  // A `maxRows` of 0 is raised to 1, and a `tags` of undefined counts as not given.
  const [list] = tinyPack(weapons({ maxRows: 0, tags: undefined })).lists
  expect(list).toMatchObject({ maxRows: 1, catalog: null, rolls: [], tags: null, casting: null })
  // In the order of `COLUMNS`: both numbers start at 0, the attribute column at `str`, and the
  // select column at its first option.
  expect(list?.columns.map((column) => column.default)).toEqual([
    '',
    0,
    0,
    'str',
    false,
    '',
    'Carried',
  ])
  expect(tinyPack(weapons({})).lists[0]?.maxRows).toBe(50)
  // The upper bound is 200 however much the pack asks for, while 50 applies if it asks for
  // nothing.
  expect(tinyPack(weapons({ maxRows: 500 })).lists[0]?.maxRows).toBe(200)
})

test('a roll sees the numbers, ticks and attributes of its row, in order', () => {
  const [list] = tinyPack(
    weapons({
      rowDerived: [{ key: 'attackMod', formula: 'abilityMod + bonus' }],
      casting: { levelColumn: 'bonus' },
    }),
  ).lists
  // The text, dice and select columns are absent. The attribute column gives two names in its
  // place, row values follow all columns, and `castLevel` comes last because the list has
  // `casting`.
  expect(list && listRowVariables(list)).toEqual([
    'bonus',
    'most',
    'abilityMod',
    'abilityValue',
    'finesse',
    'attackMod',
    'castLevel',
  ])
})

// These are full strings, so a change in the wording of a message or hint has to be made here as
// well. `__proto__` has only letters and underscores and is still refused as a key.
test.each([
  [
    { key: '2nd', type: 'number' },
    'lists.0.columns.1: column 1 of list "weapons" needs a usable "key"\nletters, numbers and underscore, not starting with a number',
  ],
  [
    { key: '__proto__', type: 'number' },
    'lists.0.columns.1: column 1 of list "weapons" needs a usable "key"\nletters, numbers and underscore, not starting with a number',
  ],
  [{ key: 'title' }, 'lists.0.columns.1.key: list "weapons" has two columns called "title"'],
  [{ key: 'ref' }, 'lists.0.columns.1.key: "ref" is reserved inside a list\ntry "refName"'],
  [
    { key: 'when', type: 'date' },
    'lists.0.columns.1.type: column "when" has type "date"\nallowed: text, number, boolean, select, attribute, dice',
  ],
  [
    { key: 'kind', type: 'select', options: [] },
    'lists.0.columns.1: select column "kind" needs an "options" list',
  ],
  [
    { key: 'damage', type: 'dice', default: '1d8-1' },
    'lists.0.columns.1.default: column "damage" default: "1d8-1" isn\'t dice notation (like "1d8", "2d6", or "1d8+1d6")',
  ],
])('a column %j is refused', (column, problem) => {
  expect(problemsOf(oneColumn(column))).toEqual([problem])
})

test('a column that would overwrite the tags of its rows is refused', () => {
  const column = { key: 'tags', name: 'Tags' }
  // Without `tags` on the list the same key is allowed. It is reserved only when the rows carry
  // tags.
  expect(problemsOf(oneColumn(column))).toEqual([])
  const tagged = { ...oneColumn(column).lists[0], tags: { catalog: 'traits' } }
  expect(problemsOf({ lists: [tagged], catalogs: { traits: [] } })).toEqual([
    'lists.0.columns.1.key: "tags" is reserved inside a list\ntry "tagsName"',
  ])
})

// The patterns start at the path, so they fix which member is blamed. In the last one the star has
// index 4 in `1 + * 2`, and with the 15 characters of indent the caret follows 19 spaces.
test.each([
  [{ groupBy: 'title' }, /^lists\.0\.groupBy: .*must name a select column/],
  [{ groupBy: 'bonus' }, /^lists\.0\.groupLabels: .*number column "bonus" needs "groupLabels"/],
  [{ quickToggle: 'title' }, /^lists\.0\.quickToggle: .*boolean or select column/],
  [{ recharge: { column: 'bonus' } }, /^lists\.0\.recharge: .*both number columns/],
  [
    { recharge: { column: 'bonus', max: 'most', when: 'title' } },
    /^lists\.0\.recharge\.when: .*must be a select column/,
  ],
  [{ counter: null }, /^lists\.0\.counter: .*counter\.column must be a number column/],
  [
    { counter: { column: 'bonus', when: 'most' } },
    /^lists\.0\.counter\.when: .*counter\.when must be a boolean column/,
  ],
  [{ tags: {} }, /^lists\.0\.tags: .*tags needs a "catalog"/],
  [
    {
      rowDerived: [
        { key: 'a', formula: 'b + 1' },
        { key: 'b', formula: '1' },
      ],
    },
    /^lists\.0\.rowDerived\.0\.formula: .*rowDerived "a" refers to "b", which is neither/,
  ],
  [
    { rowDerived: [{ key: 'a', formula: '1 + * 2' }] },
    /^lists\.0\.rowDerived\.0\.formula: list "weapons" rowDerived "a": unexpected "\*"\n1 \+ \* 2\n {19}\^$/,
  ],
])('a list with %j is reported once, where the fault is', (members, problem) => {
  const problems = problemsOf(weapons(members))
  expect(problems).toEqual([expect.stringMatching(problem)])
})

test('a column that hides a value of the character is a warning, and the pack loads', () => {
  const blocks = oneColumn({ key: 'level', name: 'Level', type: 'number' })
  expect(problemsOf(blocks)).toEqual([
    'lists.0.columns.1.key: column "level" hides the character\'s own "level" inside this list\'s rolls\nrename the column, e.g. "levelRow"',
  ])
  // Shows that the problem above is only a warning: the list is still there after loading.
  expect(tinyPack(blocks).lists).toHaveLength(1)
})

test('a later fault is shown at its place in the file, also when earlier entries were dropped', () => {
  const [list] = weapons({}).lists
  // `attack` has no formula and is dropped, which leaves `damage` as the first compiled roll. Its
  // path must still say `rolls.1`, just as its list must remain `lists.1` after the first list is
  // dropped.
  const rolls = [{ key: 'attack' }, { key: 'damage', formula: '{damage} + nowhere' }]
  expect(
    problemsOf({
      lists: [
        { ...list, columns: [] },
        { ...list, key: 'bows', rolls },
      ],
    }),
  ).toEqual([
    'lists.0: list "weapons" needs a "columns" list',
    'lists.1.rolls.0: roll "attack" of list "bows" has no "formula"',
    expect.stringContaining(
      'lists.1.rolls.1.formula: list "bows" roll "damage" refers to "nowhere"',
    ),
  ])
})
