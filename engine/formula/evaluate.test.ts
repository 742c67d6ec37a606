/*
 * Runs formulas through parsing and evaluation against one fixed scope and compares either the
 * value or the pair of message and position. The cases cover binding and grouping,
 * short-circuiting, function calls, faults in the text, faults while evaluating, names that must
 * stay unreadable, and the exact edges of the length and nesting limits. The last test parses a
 * formula without evaluating it, to look at the names it reads.
 */
import { expect, test } from 'vitest'
import { collectVariables, compute } from './evaluate.ts'
import { FormulaError, parse } from './parse.ts'

const SCOPE = {
  yes: true,
  no: false,
  x: 0,
  prof: 2,
  race: 'elf',
  blank: null,
  skills: { stealth: { mod: 5 } },
  rows: [1, 2],
}

/**
 * Errors of other kinds are thrown again, so a stray TypeError breaks the test instead of passing
 * for a formula's fault.
 */
function failure(formula: unknown, options = {}): [string, number | null] {
  try {
    compute(formula, SCOPE, options)
  } catch (error) {
    if (error instanceof FormulaError) return [error.message, error.position]
    throw error
  }
  throw new Error(`"${formula}" did not fail`)
}

// `toBe` tells true from 1, so `prof || x` has to give true and not 2. Halves round upwards: 3 +
// -2 makes 1 in the `round` case.
test.each([
  ['1 + 2 * 3', 7],
  ['(1 + 2) * 3', 9],
  ['1-2-3', -4],
  ['2 * -3', -6],
  ['.5 + 1.25', 1.75],
  ['!0', true],
  ['-yes', -1],
  ['10 + yes * prof', 12],
  ['yes == 1 && 3 > 2', true],
  ['prof || x', true],
  ['no ? 1 : yes ? 2 : 3', 2],
  ['x > 0 ? 10 / x : 0', 0],
  ['no && 1 / 0', false],
  ['skills.stealth.mod + 1', 6],
  ['round(2.5) + round(-2.5)', 1],
  ['-7 % 3', -1],
  ['clamp(5, 8, 3)', 3],
  ['if(yes, yes, 7)', 1],
  ['max(1, 2, 3) - min(4, 5)', -1],
])('%s is %s', (formula, value) => {
  expect(compute(formula, SCOPE)).toBe(value)
})

// A null position belongs to faults found while working with values, such as a division, where no
// place in the text is at hand.
test.each([
  ['', 'unexpected the end of the formula', 0],
  ['5.', '"5." is not a valid number', 0],
  ['1.2.3', 'unexpected "0.3" after the end of the expression', 3],
  ['1d20 + 5', 'unexpected "d20" after the end of the expression', 1],
  ['a = 1', 'unexpected character "="', 2],
  ['(1 + 2', 'expected ")" but found the end of the formula', 6],
  ['max(1,)', 'unexpected ")"', 6],
  ['1 ? 2', 'expected ":" but found the end of the formula', 5],
  ['1 + dexMd', 'unknown value "dexMd"', 4],
  ['race', '"race" holds "elf", which is not a number', 0],
  ['if(x > 0, 10 / x, 0)', 'division by zero', null],
  ['1 % x', 'remainder by zero', null],
  ['1 + sqrt(-1)', "sqrt() produced a number that isn't usable", 4],
  ['pow(10, 300) * pow(10, 300) + 1', 'left side of + is not a number (got null)', null],
  ['min()', 'min() expects at least 1 argument(s), got 0', 0],
  ['clamp(1, 2)', 'clamp() expects 3 argument(s), got 2', 0],
  [
    'toString(1)',
    'unknown function "toString" (available: floor, ceil, round, abs, sign, sqrt, min, max, pow, clamp, if)',
    0,
  ],
])('"%s" fails with %s', (formula, message, position) => {
  expect(failure(formula)).toEqual([message, position])
})

test('a name the scope lacks counts as 0 on a sheet, and text never counts', () => {
  const zero = { onMissing: 'zero' } as const
  expect(compute('nope + blank + skills.nope.mod + 1', SCOPE, zero)).toBe(1)
  expect(failure('race', zero)[0]).toBe('"race" holds "elf", which is not a number')
})

test.each(['constructor.name.length', 'x.prototype', '__proto__', 'toString', 'rows.length'])(
  '%s reaches nothing outside the scope',
  (name) => {
    expect(failure(name)[0]).toBe(`unknown value "${name}"`)
  },
)

test('length and nesting are limited', () => {
  // The whole expression takes one level itself, so 63 brackets reach the limit of 64 and the 64th
  // exceeds it, reported at index 64, where the 1 stands.
  const nested = (depth: number) => `${'('.repeat(depth)}1${')'.repeat(depth)}`
  expect(compute(nested(63))).toBe(1)
  expect(failure(nested(64))).toEqual(['formula is nested too deeply (max 64 levels)', 64])
  expect(compute(`${'-'.repeat(63)}1`)).toBe(-1)
  expect(failure(`${'-'.repeat(64)}1`)[0]).toMatch('nested too deeply')
  // The text is 999 * 2 + 2 = 2000 characters, just within the limit. A long chain doesn't count
  // as nesting, because each right side gives its level back before the next `+`.
  expect(compute(`${'1+'.repeat(999)}10`)).toBe(1009)
  expect(failure('1'.padEnd(2001))).toEqual(['formula is too long (max 2000 characters)', null])
  expect(failure(5)).toEqual(['formula must be a string, got number', null])
})

test('the names a formula reads come once each, in order of first appearance', () => {
  expect([...collectVariables(parse('a + b.c * max(a, d) ? e : -f'))]).toEqual([
    'a',
    'b.c',
    'd',
    'e',
    'f',
  ])
})
