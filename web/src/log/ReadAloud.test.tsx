import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { START } from '../table/state.ts'
import type { Entry, TableState } from '../table/types.ts'
import { ReadAloud } from './ReadAloud.tsx'

const roll = {
  id: 'a',
  at: 1,
  type: 'roll',
  from: 'Ann',
  fromId: 'ann',
  color: '',
  secret: false,
} as const

test('a spell that only asks for a save is read out with what became of it, and without a total', () => {
  const entry: Entry = {
    ...roll,
    label: 'Sacred Flame',
    formula: '0',
    total: 0,
    dice: [],
    target: { id: 'goblin', name: 'Goblin' },
    save: { ability: 'Dexterity', dc: 13, total: 8, success: false },
  }
  const use = <T,>(select: (state: TableState) => T) => select({ ...START, log: [entry] })
  const read = renderToStaticMarkup(<ReadAloud table={{ use }} />)
  expect(read).toContain('>Ann, Sacred Flame. Goblin: failed the save<')
})
