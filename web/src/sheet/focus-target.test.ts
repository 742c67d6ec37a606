import { expect, test } from 'vitest'
import { tabWithTarget } from './focus-target.ts'
import type { FocusTarget } from './types.ts'

const TABS = [
  { sections: [{ type: 'list', list: 'spells', only: { prepared: [true] } }] },
  {
    sections: [
      { type: 'columns', of: [{ type: 'stack', of: [{ type: 'list', list: 'spells' }] }] },
      { type: 'features', set: 'class', only: { level: [1] } },
    ],
  },
  { sections: [{ type: 'browse', list: 'gear' }] },
]
const spell: FocusTarget = { kind: 'row', list: 'spells', index: 0 }

test('a link to a feature leaves the tab that shows other features of its set', () => {
  const features = (cost: string) => ({
    sections: [{ type: 'features', set: 'class', only: { cost: [cost] } }],
  })
  const tabs = [features('Action'), features('Always on')]
  const evasion: FocusTarget = { kind: 'feature', set: 'class', key: 'evasion' }
  expect(tabWithTarget(tabs, 0, evasion, { key: 'evasion', cost: 'Always on' })).toBe(1)
})

test.each<[string, number, FocusTarget, number]>([
  ['the first tab that shows all of the list', 0, spell, 1],
  ['the open one when it shows all of it', 1, spell, 1],
  ['one that shows a part when none shows all', 0, { kind: 'feature', set: 'class', key: 'x' }, 1],
  ['the open one when nothing shows it', 2, { kind: 'row', list: 'gear', index: 0 }, 2],
])('a link in the chat turns the sheet to %s', (_tab, open, target, found) => {
  expect(tabWithTarget(TABS, open, target)).toBe(found)
})
