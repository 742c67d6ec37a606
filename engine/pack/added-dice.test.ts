import { expect, test } from 'vitest'
import { loadTiny, problemsOf } from '../fixtures/tiny-pack.ts'

function withFormula(formula: string) {
  const rolls = [{ key: 'hit', name: 'Hit', formula }]
  const columns = [{ key: 'dice', name: 'Dice', type: 'dice' }]
  return { lists: [{ key: 'arms', name: 'Arms', columns, rolls }] }
}

test.each([
  ['1d20 - 1d4', '"1d4"'],
  ['level >= 5 ? 2d8 : 1d8', '"2d8" and "1d8"'],
  ['2 * (1d6 + 1)', '"1d6"'],
  ['1d4 + max({dice?}, 2)', '"{dice?}"'],
  ['-D6', '"D6"'],
])('%s rolls something else than it says, so the author is warned', (formula, dice) => {
  const { ok, problems } = loadTiny(withFormula(formula))
  expect(problems).toEqual([
    expect.objectContaining({
      severity: 'warning',
      path: 'lists.0.rolls.0.formula',
      message: `list "arms" roll "hit" always adds ${dice}, whatever the formula does with it`,
    }),
  ])
  expect(ok).toBe(true)
})

test.each([
  '1d20 - level',
  '(1d8 + {dice}) + (level > 4 ? 2 : 1) - 2 * str',
  '+2d20kh1 - 1 + 1d4',
  '2{dice}',
])('%s adds its dice, so nothing is said', (formula) => {
  expect(problemsOf(withFormula(formula))).toEqual([])
})

test('a number in braces may say how many dice a template rolls', () => {
  const template = (formula: string) => ({
    rollTemplates: [{ key: 'pool', name: 'Pool', formula }],
  })
  expect(problemsOf(template('{attributeMod}d6 - {value}'))).toEqual([])
  expect(problemsOf(template('10 - {rank}d6'))).toEqual([
    expect.stringMatching(
      /^rollTemplates\.0\.formula: roll template "pool" always adds "\{rank\}d6"/,
    ),
  ])
})
