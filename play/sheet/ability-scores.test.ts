import { expect, test } from 'vitest'
import type { Pack } from '../../engine/types.ts'
import { play } from '../encounter/fixtures/play.ts'
import { rollAbilityScores } from './ability-scores.ts'

function rolls(roll: unknown) {
  const { core, room, sit, pack } = play()
  const seat = sit('Ann')
  const steps = [{ type: 'choice' }, { type: 'abilities', roll }]
  const game: Pack = { ...pack, builder: { steps } }
  core.packFor = () => game
  return { answer: rollAbilityScores(core, { room, by: seat }), log: room.log }
}

test.each([
  [undefined, 6],
  [0, 6],
  [2.5, 3],
  [20, 12],
])('a count of %s rolls %i sets, for the whole table to see', (count, sets) => {
  const { answer, log } = rolls({ formula: '4d6kh3', count })
  expect(answer).toHaveProperty('results.length', sets)
  expect(log).toMatchObject([
    { type: 'roll-set', character: null, label: 'Ability scores', formula: `4d6kh3 ×${sets}` },
  ])
})

test('a game without a roll for them, or with one that nobody can roll, says so', () => {
  expect(rolls(undefined).answer).toEqual({
    error: 'This game system has no rolled ability scores.',
  })
  const { answer, log } = rolls({ formula: '4d6 drop 1' })
  expect(answer).toEqual({
    error: 'The pack\'s ability roll doesn\'t work: could not understand "4d6 drop 1"',
  })
  expect(log).toEqual([])
})
