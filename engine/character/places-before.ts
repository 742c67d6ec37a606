import { same } from '../same.ts'
import type { StoredRow } from '../types.ts'

/** Where each row stood before a change; none for a new one. Rows have no names: they are told by what stayed. */
export function placesBefore(
  before: readonly StoredRow[],
  now: readonly StoredRow[],
): (number | undefined)[] {
  const places: (number | undefined)[] = now.map(() => undefined)
  const free = new Set(before.keys())
  const pair = (at: number, place: number) => {
    places[at] = place
    free.delete(place)
  }
  const most = Math.min(before.length, now.length)
  let first = 0
  for (; first < most && same(before[first], now[first]); first++) pair(first, first)
  for (let last = 1; last <= most - first && same(before.at(-last), now.at(-last)); last++) {
    pair(now.length - last, before.length - last)
  }
  const isLike = (one: StoredRow | undefined, other: StoredRow) =>
    one?.ref === other.ref && one?.name === other.name
  for (const isIt of [same, isLike]) {
    now.forEach((row, at) => {
      const place = places[at] ?? [...free].find((each) => isIt(before[each], row))
      if (place !== undefined) pair(at, place)
    })
  }
  // One that stands behind the same row as before was renamed, unless some were taken away.
  now.forEach((_row, at) => {
    const place = at === 0 ? 0 : (places[at - 1] ?? before.length) + 1
    if (places[at] === undefined && free.has(place) && now.length >= before.length) pair(at, place)
  })
  return places
}
