import { expect, test } from 'vitest'
import type { Character } from '../../../engine/types.ts'
import { STORED } from '../character/fixtures/stored.ts'
import { type BuilderDraft, choose, finished, newDraft } from './draft.ts'
import { SMALL } from './fixtures/small-pack.ts'
import { missingIn } from './missing.ts'
import { stepsOf } from './steps.ts'

const STEPS = stepsOf(SMALL)
const BEFORE: Character = { ...STORED, name: 'New Character', fields: { gold: 10 } }
const DIVER: BuilderDraft = {
  ...newDraft(SMALL, BEFORE),
  name: ' Corin ',
  fields: { gold: 10, trade: 'diver', quest: 'Home' },
  standard: { arm: 14, wit: 12 },
  bonusPick: { arm: 2, wit: 1 },
  skills: ['climb'],
}

test('a finished character has all that was chosen, and all that came to it meanwhile', () => {
  const now: Character = {
    ...BEFORE,
    fields: { gold: 60 },
    skills: { sing: { proficient: true, rank: 3 } },
    lists: { gear: [{ ref: 'rope' }, { ref: 'gem' }], levels: [] },
  }
  expect(finished(SMALL, STEPS, DIVER, now)).toEqual({
    ...now,
    name: 'Corin',
    fields: { gold: 60, trade: 'diver', guild: '', armor: 'cork', quest: 'Home' },
    attributes: { arm: 15, wit: 13 },
    skills: {
      climb: { proficient: true, rank: 0 },
      swim: { proficient: true, rank: 0 },
      sing: { proficient: false, rank: 0 },
    },
  })
  expect(finished(SMALL, STEPS, { ...DIVER, name: ' ' }, now).name).toBe('Unnamed Hero')
})

test('another class leaves neither hit points of the old one’s dice nor its subclass, and the same one keeps both', () => {
  const rebuilt = (trade: string) => {
    const levels = [{ gained: 2, rolled: 6 }]
    const before = { ...BEFORE, fields: { trade, guild: 'Pearls' }, lists: { levels } }
    const { fields, lists } = finished(SMALL, STEPS, DIVER, before)
    return { guild: fields.guild, levels: lists.levels }
  }
  expect(rebuilt('hermit')).toEqual({ guild: '', levels: [] })
  expect(rebuilt('diver')).toEqual({ guild: 'Pearls', levels: [{ gained: 2, rolled: 6 }] })
})

test('whoever chooses anew chooses skills and bonuses anew, and keeps the scores', () => {
  const [choice] = STEPS
  const hermit = SMALL.catalogs?.trades?.[1]
  if (choice?.type !== 'choice' || !hermit) throw new Error('The fixture has no choice.')
  expect({ ...DIVER, ...choose(DIVER, choice, hermit) }).toMatchObject({
    fields: { trade: 'hermit', gold: 10 },
    skills: [],
    bonusPick: {},
    standard: { arm: 14, wit: 12 },
  })
})

const poor = { method: 'pointBuy' as const, pointBuy: { arm: 10, wit: 11 } }
test.each<[string, number, Partial<BuilderDraft>, string]>([
  ['a trade', 0, { fields: {} }, 'Choose one to go on.'],
  ['any score', 1, { standard: {} }, 'Give each of them a score.'],
  ['one score', 1, { standard: { arm: 14 } }, 'Still without a score: Wit.'],
  ['a roll', 1, { method: 'rolled' }, 'Roll for your scores.'],
  ['a point', 1, poor, 'Take back 1 point.'],
  [
    'a score that is sold',
    1,
    { ...poor, pointBuy: { arm: 8, wit: 9 } },
    'These scores can’t be bought: Arm.',
  ],
  ['a bonus', 1, { bonusPick: { arm: 2 } }, 'Still to place: +1.'],
  ['a skill', 2, { skills: [] }, 'Choose 1 more.'],
  [
    'anything to choose from',
    2,
    { skills: [], fields: { trade: 'hermit' } },
    'There are too few to choose from here. Go back and choose differently.',
  ],
  ['nothing', 0, {}, ''],
  ['nothing', 1, {}, ''],
  ['nothing', 1, { method: 'manual', manual: { arm: '' } }, ''],
  [
    'what no value is left for',
    1,
    { method: 'rolled', rolled: [{ total: 9, dice: [] }], rolledAssign: { arm: 0 } },
    '',
  ],
  ['nothing', 2, {}, ''],
  ['nothing', 3, { name: '' }, ''],
  ['nothing', 4, {}, ''],
])('a step that lacks %s says so (%i)', (_, place, changes, sentence) => {
  const step = STEPS[place]
  expect(step && missingIn(step, SMALL, { ...DIVER, ...changes })).toBe(sentence)
})
