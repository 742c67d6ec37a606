// A sheet comes with the answer to a save. Until then it still has the rows that were removed, while the stored
// list is shorter already: the place of a row in one is not its place in the other.

/** What rows and tags have in common: the key of the catalog entry that they are made from. */
export interface Referring {
  ref?: string | null
}

export interface Pair<Shown, Stored> {
  shown: Shown
  stored: Stored | undefined
  /** Where it stands among the stored ones right now. */
  place: number
}

/**
 * Pairs what the sheet shows with what is stored. `removed` are the places that were taken out since the sheet came,
 * each as it was at that moment. Null when the two don't belong together: then a newer sheet is on its way.
 */
export function pairUp<Shown extends Referring, Stored extends Referring>(
  shown: readonly Shown[],
  stored: readonly Stored[],
  removed: readonly number[],
): Pair<Shown, Stored>[] | null {
  const left = removed.reduce((rows, place) => rows.toSpliced(place, 1), shown)
  const pairs = left.map((row, place) => ({ shown: row, stored: stored[place], place }))
  const belongs = pairs.every((pair) => pair.stored && refOf(pair.stored) === refOf(pair.shown))
  return belongs ? pairs : null
}

const refOf = ({ ref }: Referring) => ref ?? null

export interface Followed<Shown> {
  /** The newest one that was taken over. */
  sheet: readonly Shown[]
  removed: readonly number[]
  removedBefore: readonly number[]
}

export const startFollowing = <Shown>(sheet: readonly Shown[]): Followed<Shown> => ({
  sheet,
  removed: [],
  removedBefore: [],
})

/** An older save may bring a sheet that still has what was removed since: that one is passed over. */
export function follow<Shown extends Referring>(
  now: Followed<Shown>,
  sheet: readonly Shown[],
  stored: readonly Referring[],
): Followed<Shown> {
  if (sheet === now.sheet) return now
  if (!pairUp(sheet, stored, []) && pairUp(now.sheet, stored, now.removed)) return now
  return { sheet, removed: [], removedBefore: [...now.removedBefore, ...now.removed] }
}

/** Where a row stood before anything was removed: what it is known by while others go. */
export const firstPlace = (place: number, removed: readonly number[]): number =>
  removed.reduceRight((at, gone) => (at >= gone ? at + 1 : at), place)
