import { expect, test } from 'vitest'
import { nextFree, placement } from './placement.ts'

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

test('a tray that is opened again puts nothing on whoever still stands in the middle', () => {
  const party = [placement(0), placement(1), { x: 0.9, y: 0.1 }]
  expect(nextFree(0, party)).toBe(2)
  expect(nextFree(0, party.slice(1))).toBe(0)
  const atTheBorder = [placement(196), placement(197), placement(198), placement(199)]
  expect(nextFree(196, atTheBorder)).toBe(200)
})
