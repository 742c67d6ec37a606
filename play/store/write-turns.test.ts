import { expect, test, vi } from 'vitest'
import { emptyRoom, type Room } from '../tables/room.ts'
import { writeInTurns } from './write-turns.ts'

test('a small table passes the large ones that wait, everybody is heard in between, and each is written', async () => {
  const written: string[] = []
  const write = ({ id }: Room) => {
    const until = performance.now() + (id === 'small' ? 1 : 20)
    while (performance.now() < until);
    written.push(id)
  }
  const comeDue = writeInTurns(write)
  const large = Array.from({ length: 20 }, (_, place) => emptyRoom(`large ${place}`))
  const small = emptyRoom('small')
  // From now on it is known how long each takes.
  for (const room of [...large, small]) comeDue(room)
  await vi.waitUntil(() => written.length === 21)
  written.length = 0
  await new Promise((settled) => setTimeout(settled, 5))

  for (const room of large) comeDue(room)
  setImmediate(() => {
    written.push('somebody')
    comeDue(small)
  })
  await vi.waitUntil(() => written.length === 22)
  expect(written.slice(0, 2)).toEqual(['large 0', 'somebody'])
  expect(written.indexOf('small')).toBeLessThan(10)
  expect(new Set(written).size).toBe(22)
})
