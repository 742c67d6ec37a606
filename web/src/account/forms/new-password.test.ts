import { expect, test } from 'vitest'
import { matchOf, passwordLength } from './new-password.ts'

test('a password is as long as a person would say', () => {
  expect([passwordLength('🦉'.repeat(12)), passwordLength('e\u0301')]).toEqual([12, 1])
})

test.each([
  ['', null],
  ['nine lan', 'so far'],
  ['nine lanterns', 'same'],
  ['nine lanterns!', 'different'],
  ['mine', 'different'],
])('“nine lanterns” typed again as “%s”', (again, match) => {
  expect(matchOf('nine lanterns', again)).toBe(match)
})
