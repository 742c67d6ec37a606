import { useCallback, useMemo, useState } from 'react'
import { firstPlace, follow, type Pair, pairUp, type Referring, startFollowing } from './in-step.ts'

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
  newest: readonly Shown[],
  stored: readonly Stored[],
): InStep<Shown, Stored> {
  const [followed, setFollowed] = useState(() => startFollowing(newest))
  const now = follow(followed, newest, stored)
  if (now !== followed) setFollowed(now)

  const { sheet, removed, removedBefore } = now
  const paired = useMemo(() => {
    const pairs = pairUp(sheet, stored, removed)
    const rows = pairs ?? sheet.map((shown, place) => ({ shown, stored: undefined, place }))
    const gone = [...removedBefore, ...removed]
    return {
      rows: rows.map((row) => ({ ...row, id: firstPlace(row.place, gone) })),
      held: !pairs,
    }
  }, [sheet, stored, removed, removedBefore])
  const onRemoved = useCallback(
    (place: number) =>
      setFollowed((latest) => ({ ...latest, removed: [...latest.removed, place] })),
    [],
  )
  return { ...paired, onRemoved }
}
