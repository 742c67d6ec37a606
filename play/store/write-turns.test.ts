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
  const large = ['a', 'b', 'c', 'd', 'e'].map(emptyRoom)
  const small = emptyRoom('small')
  // From now on it is known how long each takes.
  for (const room of [...large, small]) comeDue(room)
  await vi.waitUntil(() => written.length === 6)
  written.length = 0
  await new Promise((settled) => setTimeout(settled, 5))

  for (const room of large) comeDue(room)
  setImmediate(() => written.push('somebody'))
  await new Promise((later) => setTimeout(later, 30))
  comeDue(small)
  await vi.waitUntil(() => written.length === 7)
  expect(written.slice(0, 2)).toEqual(['a', 'somebody'])
  expect(written.indexOf('small')).toBeLessThan(5)
  expect(written.toSorted()).toEqual(['a', 'b', 'c', 'd', 'e', 'small', 'somebody'])
})
