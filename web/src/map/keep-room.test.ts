import { expect, test } from 'vitest'
import { keepList } from './keep-room.ts'

const token = (id: string, x: number) => ({ id, x, health: { name: 'Hurt' } })
const tokens = () => [token('ogre', 0.1), token('wolf', 0.2), token('rat', 0.3)]

test('one moved token is the only new value among its list, and a list without news is the old one', () => {
  const old = tokens()
  expect(keepList(old, tokens())).toBe(old)
  // The ogre went out of sight, and the wolf moved.
  const next = keepList(old, [token('wolf', 0.6), token('rat', 0.3)])
  expect(next).toHaveLength(2)
  expect(next[0]).not.toBe(old[1])
  expect(next[1]).toBe(old[2])
})
