import { expect, test } from 'vitest'
import { firstPlace, follow, pairUp, startFollowing } from './in-step.ts'

const rows = (...refs: string[]) => refs.map((ref) => ({ ref }))
const places = (pairs: ReturnType<typeof pairUp>) =>
  pairs?.map(({ shown, place }) => [shown.ref, place])

test('after a removal the rows behind it lead to their new places, also before the sheet knows', () => {
  const sheet = rows('axe', 'bow', 'club', 'dagger')
  expect(places(pairUp(sheet, rows('axe', 'club', 'dagger'), [1]))).toEqual([
    ['axe', 0],
    ['club', 1],
    ['dagger', 2],
  ])
  // The second removal counts from what the first one left.
  expect(places(pairUp(sheet, rows('axe', 'dagger'), [1, 1]))).toEqual([
    ['axe', 0],
    ['dagger', 1],
  ])
})

test('rows that were added meanwhile don’t part a sheet from what is stored, another removal does', () => {
  expect(pairUp(rows('axe'), rows('axe', 'bow'), [])).not.toBeNull()
  expect(pairUp(rows('axe', 'bow'), rows('bow'), [])).toBeNull()
  expect(pairUp([{ ref: null }, { ref: null }], [{}], [])).toBeNull()
})

test('a sheet that an older save brings doesn’t put back what was removed since', () => {
  const first = startFollowing(rows('axe', 'bow', 'club'))
  const removed = { ...first, removed: [0, 0] }
  const stored = rows('club')
  expect(follow(removed, rows('bow', 'club'), stored)).toBe(removed)

  const newest = rows('club')
  expect(follow(removed, newest, stored)).toMatchObject({ sheet: newest, removed: [] })
})

test('a row is known by the same number while others are removed around it', () => {
  // Of six rows the third goes, then the first, then the fourth of those left.
  const removed = [2, 0, 3]
  expect([0, 1, 2].map((place) => firstPlace(place, removed))).toEqual([1, 3, 4])
})
