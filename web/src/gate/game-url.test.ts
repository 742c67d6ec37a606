import { expect, test } from 'vitest'
import { gameIdFromUrl } from './game-url.ts'

test.each([
  ['/game/Table-One/', 'table-one'],
  ['/?game=ABC', 'abc'],
  ['/game/salt?game=duel', 'salt'],
  ['/game/-x', null],
  ['/game/a/b', null],
  ['/game/%E0%A4%A', null],
  [`/game/${'x'.repeat(65)}`, null],
])('%s asks for the game %s', (url, id) => {
  expect(gameIdFromUrl(new URL(url, 'http://localhost'))).toBe(id)
})
