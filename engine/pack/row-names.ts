/** What a formula about a list's rows may read: the pack's names, and those of the rows. */
export interface RowNames extends Iterable<string> {
  /** The names of each list's rows. */
  rows: readonly ReadonlySet<string>[]
  has(name: string): boolean
  isRowName(name: string): boolean
}

/** One for a whole pack, its rows replaced from list to list. */
export function rowNamesOver(known: ReadonlySet<string>): RowNames {
  const names: RowNames = {
    rows: [],
    has: (name) => known.has(name) || names.isRowName(name),
    isRowName: (name) => names.rows.some((row) => row.has(name)),
    *[Symbol.iterator]() {
      yield* known
      for (const row of names.rows) yield* row
    },
  }
  return names
}
