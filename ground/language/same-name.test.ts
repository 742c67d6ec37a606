import { expect, test } from 'vitest'
import { likeTo } from './same-name.ts'

test.each([
  ['Bob', ' bob ', true],
  ['Bob', 'B\u043eb', true], // Cyrillic o
  ['Bob', '\u0412\u03bfb', true], // Cyrillic Ve, Greek omicron
  ['MONA', '\u039c\u039f\u039d\u0391', true], // all Greek
  ['Bob', 'B\u200bo\u00adb\u2060', true], // nothing to see between them
  ['Bob', '\uff22\uff4f\uff42', true], // full width
  ['Ann Lee', 'Ann\u2003 Lee', true],
  ['Bill', 'BiII', true],
  ['Jos\u00e9', 'Jose\u0301', true],
  ['Ian', 'Lan', false],
  ['Jos\u00e9', 'Jose', false],
  ['Bob', 'B0b', false],
  ['Agent 7', 'Agent 1', false],
  ['小明', '小红', false],
  ['🐉', '🐍', false],
])('%s and %s are taken for one another: %s', (one, other, same) => {
  expect(likeTo(one)(other)).toBe(same)
  expect(likeTo(other)(one)).toBe(same)
})
