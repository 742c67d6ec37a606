import { useMemo, useState } from 'react'
import { firstPlace, follow, type Pair, pairUp, type Referring, startFollowing } from './inStep.ts'
import { keepSame } from './keepSame.ts'

export interface InStep<Shown, Stored> {
  rows: readonly (Pair<Shown, Stored> & {
    /** Stays with the row while others are removed. */
    id: number
  })[]
  /** For a moment the sheet doesn't belong to what is stored, and nothing of it may be changed. */
  held: boolean
  /** To be told of every removal: the row goes at once. */
  onRemoved(place: number): void
}

/** What the sheet shows of a list, each row with the stored one behind it. */
export function useInStep<Shown extends Referring, Stored extends Referring>(
  sheet: readonly Shown[],
  storedNow: readonly Stored[],
): InStep<Shown, Stored> {
  const [before, setBefore] = useState(storedNow)
  const stored = keepSame(before, storedNow)
  if (stored !== before) setBefore(stored)

  const [followed, setFollowed] = useState(() => startFollowing(sheet))
  const now = follow(followed, sheet, stored)
  if (now !== followed) setFollowed(now)

  return useMemo(() => {
    const { shown, removed, removedBefore } = now
    const pairs = pairUp(shown, stored, removed)
    const gone = [...removedBefore, ...removed]
    const rows = pairs ?? shown.map((row, place) => ({ shown: row, stored: undefined, place }))
    return {
      rows: rows.map((row) => ({ ...row, id: firstPlace(row.place, gone) })),
      held: !pairs,
      onRemoved: (place) =>
        setFollowed((latest) => ({ ...latest, removed: [...latest.removed, place] })),
    }
  }, [now, stored])
}
