import { expect, test } from 'vitest'
import { sizesAround } from './sizes-around.ts'

test('a player grows only into sizes that a spell allows, a GM makes anybody one to eight squares', () => {
  expect(sizesAround(2, [1, 2])).toEqual({ smaller: 1, bigger: null })
  expect(sizesAround(1, [1, 4])).toEqual({ smaller: null, bigger: 4 })
  expect(sizesAround(1, null)).toEqual({ smaller: null, bigger: 2 })
  expect(sizesAround(8, null)).toEqual({ smaller: 7, bigger: null })
})
