/*
 * Drives single rolls through the pack loader and compares either the compiled roll or the
 * reported problems. Each case is a partial roll that `withRoll` lays over a working default and
 * puts into the list `bows`, followed by the list `bag`. Valid cases go through `compiled`, faulty
 * ones through `problemsOf`, whose strings begin with the path of the fault.
 */
import { expect, test } from 'vitest'
import { problemsOf, tinyPack } from '../fixtures/tiny-pack.ts'

const BAG = {
  key: 'bag',
  name: 'Bag',
  columns: [
    { key: 'kind', name: 'Kind' },
    { key: 'count', name: 'Count', type: 'number' },
  ],
}

/** A list with one roll, and after it in the file the bag that the roll may draw from. */
function withRoll(roll: Record<string, unknown>) {
  // The column types matter: `ammo`, `shoots` and the two dice columns are valid targets, while
  // the error cases below name a column of the wrong type on purpose.
  const columns = [
    { key: 'title', name: 'Title' },
    { key: 'ammo', name: 'Ammo', type: 'number' },
    { key: 'shoots', name: 'Shoots', type: 'boolean' },
    { key: 'damage', name: 'Damage', type: 'dice' },
    { key: 'fire', name: 'Fire', type: 'dice' },
  ]
  // The case is spread last, so it can replace the default formula, while a case without a
  // `formula` still has one that loads.
  const rolls = [{ key: 'hit', formula: '1d20', ...roll }]
  return { lists: [{ key: 'bows', name: 'Bows', columns, rolls }, BAG] }
}

function compiled(roll: Record<string, unknown>) {
  return tinyPack(withRoll(roll)).lists[0]?.rolls[0]
}

test('a roll is checked as arithmetic, its dice and placeholders left out', () => {
  // Placeholders come back without braces or question mark. `kh1` belongs to the dice term, so
  // `str` is the only variable left for the later name check.
  expect(compiled({ formula: '{damage} + {fire?} + 2d6kh1 + str' })).toMatchObject({
    placeholders: ['damage', 'fire'],
    variables: ['str'],
    usesModes: true,
    consumes: null,
  })
})

test('the caret stands under the fault as the author wrote it', () => {
  const [problem = ''] = problemsOf(withRoll({ formula: '{damage} + 2d6kh1 + * 2' }))
  const [message, formula = '', caret = ''] = problem.split('\n')
  expect(message).toBe('lists.0.rolls.0.formula: list "bows" roll "hit": unexpected "*"')
  // The caret line is 15 characters further right than the formula line, the width of the indented
  // "hint: " in the printed form. Here the star has index 20, so the caret has index 35.
  expect(caret.indexOf('^') - 15).toBe(formula.indexOf('*'))
})

test('a roll uses up a count of its own row, or of a list further down the file', () => {
  // Amounts are rounded down, so 2.7 becomes 2, and then raised to at least 1, so the 0 further
  // below becomes 1.
  expect(compiled({ consumes: { column: 'ammo', amount: 2.7, when: 'shoots' } })?.consumes).toEqual(
    {
      column: 'ammo',
      amount: 2,
      when: 'shoots',
      from: null,
    },
  )
  // A single value in `where` is compiled to a list of values, hence `['Arrows']` in the result.
  const from = { list: 'bag', where: { kind: 'Arrows' } }
  expect(compiled({ consumes: { column: 'count', amount: 0, from } })?.consumes).toEqual({
    column: 'count',
    amount: 1,
    when: null,
    from: { list: 'bag', where: [{ column: 'kind', values: ['Arrows'] }] },
  })
})

test.each([
  [{ formula: '{title} + 1' }, /rolls\.0\.formula: roll "hit" uses \{title\}, but only "dice"/],
  [{ when: 'ammo' }, /rolls\.0\.when: .*only offered "when" "ammo", which must be a boolean/],
  [
    { consumes: null },
    /rolls\.0\.consumes: roll "hit" consumes "\(none\)", which must be a number/,
  ],
  [
    { consumes: { column: 'kind', from: { list: 'bag' } } },
    /rolls\.0\.consumes: .*consumes "kind", which must be a number column .* on list "bag"$/,
  ],
  [
    { consumes: { column: 'count', from: { list: 'quiver' } } },
    /rolls\.0\.consumes\.from\.list: .*from list "quiver", which this pack doesn't define/,
  ],
  [
    { consumes: { column: 'count', from: { list: 'bag', where: { size: 1 } } } },
    /rolls\.0\.consumes\.from\.where\.size: roll "hit": list "bag" has no column "size"/,
  ],
  [{ scaleDice: { column: 'ammo' } }, /rolls\.0\.scaleDice: .*must be a dice column/],
  [
    { scaleDice: { column: 'damage', times: 'castLevel' } },
    /rolls\.0\.scaleDice: list "bows" roll "hit" refers to "castLevel"/,
  ],
  [{ also: { dice: 'fire', type: 'ammo' } }, /rolls\.0\.also: roll "hit": also needs "dice"/],
  [
    { also: { dice: 'fire', type: 'title', more: 'ammo' } },
    /rolls\.0\.also\.more: roll "hit": also\.more must be a dice column/,
  ],
  [{ leastDice: { sides: '1 +' } }, /rolls\.0\.leastDice\.sides: roll "hit" leastDice: unexpected/],
  [{ leastDice: { sides: 'amo' } }, /rolls\.0\.leastDice: .*refers to "amo"/],
  [{ diceMultiplier: '1 +' }, /rolls\.0\.diceMultiplier: roll "hit" diceMultiplier: unexpected/],
  [{ formula: '1d20 + amo' }, /refers to "amo", which is neither .*\ndid you mean "ammo"\?$/],
])('a roll with %j is reported once, where the fault is', (roll, problem) => {
  // Comparing with an array of one element also fails when a second problem follows from the
  // first, which is why the reader stops or goes on so carefully after each fault.
  expect(problemsOf(withRoll(roll))).toEqual([expect.stringMatching(problem)])
})
