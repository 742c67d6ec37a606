import { expect, test } from 'vitest'
import type { LevelChoice } from '../../../engine/types.ts'
import type { PackEntry, PackFile } from '../sheet/pack-file.ts'
import { increaseOf, isMade, type Pick, raisedBy } from './picks.ts'

const CHOICE: LevelChoice = {
  key: 'gift',
  name: 'Gift',
  kind: 'feat',
  catalog: 'gifts',
  options: ['tough', 'strong'],
  custom: false,
  optional: false,
}
const PATH: LevelChoice = { ...CHOICE, kind: 'field', custom: true }
const TOUGH: PackEntry = { key: 'tough' }
const STRONG: PackEntry = {
  key: 'strong',
  increase: { choose: ['arm', 'wit'], amount: 2, split: true, max: 20 },
}

test.each<[string, LevelChoice, Pick | undefined, PackEntry | undefined, boolean]>([
  ['none where one is needed', CHOICE, undefined, undefined, false],
  ['none where none is needed', { ...CHOICE, optional: true }, undefined, undefined, true],
  ['a typed name', PATH, { name: 'Tidecaller' }, undefined, true],
  ['a typed blank', PATH, { name: '  ' }, undefined, false],
  ['a feat', CHOICE, { ref: 'tough' }, TOUGH, true],
  ['a feat that the game lacks', CHOICE, { ref: 'lost' }, undefined, false],
  ['a feat whose points are not placed', CHOICE, { ref: 'strong' }, STRONG, false],
  ['half of them', CHOICE, { ref: 'strong', increases: { arm: 1 } }, STRONG, false],
  ['all of them', CHOICE, { ref: 'strong', increases: { arm: 1, wit: 1 } }, STRONG, true],
])('a choice with %s is made: %#', (_, choice, pick, entry, made) => {
  expect(isMade(choice, pick, entry)).toBe(made)
})

test('a score takes no more points than fit under the lower of both limits', () => {
  const pack: PackFile = {
    id: 'small',
    name: 'Small',
    attributes: [{ key: 'arm' }, { key: 'wit', name: 'Wit', max: 18 }, { key: 'eye' }],
  }
  const increase = increaseOf(STRONG)
  expect(increase && raisedBy(2, increase, pack, { arm: 18, wit: 17 })).toEqual([
    { key: 'arm', name: 'arm', from: 18, to: 20, fits: true },
    { key: 'wit', name: 'Wit', from: 17, to: 18, fits: false },
  ])
})
