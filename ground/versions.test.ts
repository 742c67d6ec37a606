import { expect, test } from 'vitest'
import { isNewer } from './versions.ts'

test.each([
  ['0.4.10', '0.4.9', true],
  ['0.10', '0.9', true],
  ['1.0.1', '1.0', true],
  ['1.0', '1.0.0', false],
  ['1.a', '1.0', false],
  ['0.9', '1', false],
])('%s newer than %s: %s', (version, than, answer) => {
  expect(isNewer(version, than)).toBe(answer)
})
