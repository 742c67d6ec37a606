import { expect, test } from 'vitest'
import { placement } from './placement.ts'

test('new tokens lie round the middle of the map, never on each other and never off it', () => {
  const places = [0, 1, 2, 3, 4, 196].map((n) => {
    const { x, y } = placement(n)
    return `${x.toFixed(3)} ${y.toFixed(3)}`
  })
  expect(places).toEqual([
    '0.500 0.500',
    '0.500 0.535',
    '0.465 0.500',
    '0.500 0.465',
    '0.570 0.500',
    '0.970 0.500',
  ])
})
