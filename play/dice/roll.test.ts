import { expect, test } from 'vitest'
import type { RollResult } from '../../protocol/index.ts'
import { rollFormula } from './roll.ts'

function rolled(formula: string): RollResult {
  const result = rollFormula(formula)
  if ('error' in result) throw new Error(result.error)
  return result
}

test('the total is the signed sum of what the dice show', () => {
  const { formula, dice, total } = rolled(' 01D06 + 5 -2d4 ')
  expect(formula).toBe('01d06+5-2d4')
  expect(dice.map((group) => group.notation)).toEqual(['1d6', 'modifier', '2d4'])
  const [six, flat, fours] = dice
  if (!six || !('rolls' in six) || !fours || !('rolls' in fours)) throw new Error('no dice')
  const faces = fours.rolls.reduce((sum, die) => sum + die.value, 0)
  expect(fours.subtotal).toBe(-faces)
  expect(flat).toEqual({ notation: 'modifier', flat: 5, subtotal: 5 })
  expect(total).toBe(six.subtotal + 5 - faces)
  expect(rolled('-3').total).toBe(-3)
})

test('every face comes up, and nothing else', () => {
  const seen = new Set<number>()
  for (let i = 0; i < 20; i++) {
    for (const group of rolled('100d6').dice) {
      if ('rolls' in group) for (const die of group.rolls) seen.add(die.value)
    }
  }
  expect([...seen].sort()).toEqual([1, 2, 3, 4, 5, 6])
})

test.each([
  ['4d6kh3', 3, true],
  ['4d2kl1', 1, false],
  ['2d20kh5', 2, true],
  ['3d6kh03', 3, true],
])('%s keeps the right dice, and among equal ones the earlier', (formula, keeps, highest) => {
  for (let i = 0; i < 50; i++) {
    const [group] = rolled(formula).dice
    if (!group || !('rolls' in group)) throw new Error('no dice')
    expect(group.notation).toBe(formula)
    const kept = group.rolls.filter((die) => !die.dropped)
    expect(kept).toHaveLength(keeps)
    expect(group.subtotal).toBe(kept.reduce((sum, die) => sum + die.value, 0))
    for (const [at, die] of group.rolls.entries()) {
      if (!die.dropped) continue
      const better = group.rolls.filter(
        (other, place) =>
          (highest ? other.value > die.value : other.value < die.value) ||
          (other.value === die.value && place < at),
      )
      expect(better.length).toBeGreaterThanOrEqual(keeps)
    }
  }
})

test.each<[unknown, string]>([
  ['  ', 'empty formula'],
  [undefined, 'empty formula'],
  [{ toString: 1 }, 'empty formula'],
  [`1${'+1'.repeat(50)}`, 'formula too long'],
  ['0d1', 'dice count must be 1-100'],
  ['1d6+101d6', 'dice count must be 1-100'],
  ['99999999999999999999999d6', 'dice count must be 1-100'],
  ['1d1', 'die must have 2-1000 sides'],
  ['1d1001', 'die must have 2-1000 sides'],
  ['1d20kh0', 'keep count must be at least 1'],
  ...['1d20+', '2D6 * 2', '(1d6)', '1d20kh', '1d20kh1kl1', '1d20+-5', '1d%'].map(
    (input): [unknown, string] => [input, `could not understand "${input}"`],
  ),
])('%j is refused: %s', (input, error) => {
  expect(rollFormula(input)).toEqual({ error })
})

test('white space does not count towards the length of a formula', () => {
  expect(rolled(` 1${' +  1'.repeat(49)}`).total).toBe(50)
})
