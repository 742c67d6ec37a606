import { expect, test } from 'vitest'
import { MOST_PASSING, makeMemory } from './memory.ts'

test('a file that one account has no room for waits, in its turn, and those of others don’t', () => {
  const memory = makeMemory()
  const came: string[] = []
  const take = (account: string, name: string, share: number) =>
    memory.take(account, MOST_PASSING * share, () => came.push(name))
  const map = take('ann', 'map', 0.6)
  const track = take('ann', 'track', 0.5)
  const face = take('ann', 'face', 0.1)
  const other = take('bo', 'another map', 1)
  expect(came).toEqual(['map', 'another map'])
  expect([map, track, face, other].map(({ waits }) => waits)).toEqual([false, true, true, false])
  // Whoever wanted it has gone.
  memory.leave(track)
  expect(came.splice(2)).toEqual(['face'])
  take('ann', 'banner', 0.5)
  expect(came.splice(2)).toEqual([])
  memory.shrink(map, MOST_PASSING * 0.4)
  expect(came.splice(2)).toEqual(['banner'])
  expect(memory.taken('ann')).toBe(MOST_PASSING)
})
