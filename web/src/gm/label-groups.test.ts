import { expect, test } from 'vitest'
import { findWords, labelGroups } from './label-groups.ts'

const groups = labelGroups({
  id: 'small',
  name: 'Small',
  skills: [{ key: 'sneak', name: 'Stealth' }],
  attributes: [{ key: 'str', name: 'Strength' }, { key: 'luck' }],
})

test.each([
  ['', ['Strength', 'luck', 'Stealth']],
  [' STE ', ['Stealth']],
  ['sneak', ['Stealth']],
  ['brawn', ['Strength']],
  ['wits', []],
])('somebody who looks for “%s” finds %j', (query, found) => {
  const words = findWords(groups, { str: 'Brawn' }, query).flatMap((group) => group.words)
  expect(words.map(({ word }) => word)).toEqual(found)
})
