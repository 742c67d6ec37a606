import { expect, test } from 'vitest'
import { feetToFraction, sensesFrom, viewerFrom } from './senses.ts'

const GRID = { squares: 20, feet: 5, show: true }

const eyesWith = (...blocks: unknown[]) =>
  viewerFrom(sensesFrom(blocks.map((vision) => ({ vision }))), GRID)

test('senses add up, and what isn’t a sense gives none', () => {
  const plain = { sight: null, darkvision: 0, seeInvisible: false, blind: false }
  expect(eyesWith(undefined, true, 60, { darkvision: -60, seeInvisible: 'true' })).toEqual(plain)
  expect(eyesWith({ darkvision: '60' }, { darkvision: 20 })).toEqual({ ...plain, darkvision: 0.6 })
  expect(eyesWith({ truesight: 30 }, { darkvision: 60 })).toEqual({
    ...plain,
    darkvision: 0.6,
    seeInvisible: true,
  })
  expect(eyesWith({ truesight: 30 }, { blind: true })).toMatchObject({ sight: 0, blind: true })
})

test('feet are measured on the table’s grid, or on the usual one where it has no numbers', () => {
  expect(feetToFraction(60, { ...GRID, squares: 40 })).toBe(0.3)
  expect(feetToFraction(60, { ...GRID, feet: 0 })).toBe(0.6)
  expect(feetToFraction(100, null)).toBe(1)
})
