import { expect, test } from 'vitest'
import {
  bonusComplete,
  finalScores,
  placeBonus,
  rolledPlaces,
  type ScoreChoices,
  standardValues,
} from './scores.ts'
import type { AbilityRules } from './steps.ts'

const ATTRIBUTES = [
  { key: 'arm', default: 10 },
  { key: 'wit', default: 8 },
]
const CHOICES: ScoreChoices = {
  method: 'standard',
  standard: { arm: 15 },
  pointBuy: { arm: 12, wit: 9 },
  manual: { arm: '17', wit: '' },
  rolled: [
    { total: 6, dice: [] },
    { total: 13, dice: [] },
  ],
  rolledAssign: { wit: 1 },
  bonusPattern: 0,
  bonusPick: { arm: 2 },
}
const STEP: AbilityRules = {
  type: 'abilities',
  title: '',
  standardArray: null,
  pointBuy: null,
  roll: null,
  bonus: { from: 'home.bonus', patterns: [[2, 1]], text: undefined, max: 18 },
}

test.each<[ScoreChoices['method'], number, number]>([
  ['standard', 17, 8],
  ['pointBuy', 14, 9],
  ['manual', 18, 8],
  ['rolled', 12, 13],
])('scores by the method "%s" are %i and %i', (method, arm, wit) => {
  expect(finalScores({ ...CHOICES, method }, [STEP], ATTRIBUTES)).toEqual({ arm, wit })
})

test('one bonus too many moves the oldest, and pressing one again takes it back', () => {
  expect(placeBonus({ arm: 2, wit: 1 }, 'eye', 2, [2, 1])).toEqual({ wit: 1, eye: 2 })
  expect(placeBonus({ arm: 2 }, 'arm', 1, [2, 1])).toEqual({ arm: 1 })
  expect(placeBonus({ arm: 1, wit: 1, eye: 1 }, 'foot', 1, [1, 1, 1])).toEqual({
    wit: 1,
    eye: 1,
    foot: 1,
  })
  expect(placeBonus({ arm: 2, wit: 1 }, 'arm', 2, [2, 1])).toEqual({ wit: 1 })
  expect(placeBonus({ arm: 2 }, 'wit', 3, [2, 1])).toEqual({ arm: 2 })
})

test.each([
  ['all placed', { arm: 2, wit: 1 }, ['arm', 'wit'], true],
  ['one missing', { arm: 2 }, ['arm', 'wit'], false],
  ['one where none may be', { arm: 2, eye: 1 }, ['arm', 'wit'], false],
  ['nowhere to place any', {}, [], true],
])('the step with %s may be left: %j', (_case, bonusPick, allowed, complete) => {
  const lookup = (path: unknown) => (path === 'home.bonus' ? allowed : undefined)
  expect(bonusComplete(STEP, { bonusPick, bonusPattern: 0 }, lookup)).toBe(complete)
})

test('a score that is there twice goes to two attributes, and each goes on seeing its own', () => {
  const array = [4, 3, 3, 2]
  expect(standardValues(array, { arm: 3 }, 'wit')).toEqual([4, 3, 2])
  expect(standardValues(array, { arm: 3, eye: 3 }, 'wit')).toEqual([4, 2])
  expect(standardValues(array, { arm: 3, eye: 3 }, 'arm')).toEqual([4, 3, 2])
  expect(rolledPlaces([9, 9, 12], { arm: 0, eye: 2 }, 'eye')).toEqual([1, 2])
})
