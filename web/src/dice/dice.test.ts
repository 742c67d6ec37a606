import { expect, test } from 'vitest'
import { rollCommand } from './command.ts'
import { notation, throwLabel } from './notation.ts'

test.each([
  [{ count: 1, modifier: 0, keep: 'all' }, 6, '1d6', ''],
  [{ count: 4, modifier: -2, keep: 'low' }, 6, '4d6kl1-2', 'keep lowest'],
  [{ count: 2, modifier: 3, keep: 'high' }, 20, '2d20kh1+3', 'keep highest'],
  [{ count: 1, modifier: 0, keep: 'high' }, 20, '1d20', ''],
] as const)('the tray throws %j with %i sides as %s', (thrown, sides, written, label) => {
  expect([notation(thrown, sides), throwLabel(thrown)]).toEqual([written, label])
})

test.each([
  ['/r 1d20+5 Stealth', { formula: '1d20+5', label: 'Stealth' }],
  ['/R 2d6', { formula: '2d6', label: '' }],
  ['/roll 1d20 + 5', { formula: '1d20', label: '+ 5' }],
  ['/r', null],
  ['/rolls 1d4', null],
  ['I roll 1d4', null],
])('"%s" is a roll, or words', (text, command) => {
  expect(rollCommand(text)).toEqual(command)
})
