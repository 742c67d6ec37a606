/*
 * Checks how installers are numbered, with invented file names and a fixed count of commits, so
 * that neither git nor a folder is needed.
 */
import { expect, test } from 'vitest'
import { numberAfter } from './number.ts'

test.each([
  [[], '0.0.0.569'],
  [['Quorvell-0.0.0.12.deb', 'Quorvell-1.2.deb'], '0.0.0.569'],
  [['Quorvell-0.0.0.569.deb', 'Quorvell-Setup-0.0.0.571.exe'], '0.0.0.572'],
])('after %j, at 569 commits, comes %s', (offered, next) => {
  // In the last case 571 is taken, and 572 is more than 569. In the second, 12 only leads to 13,
  // and “1.2” doesn't fit the pattern.
  expect(numberAfter(offered, 569)).toBe(next)
})
