/** The pack's names and a row's own, to guess from what an author meant. */
export interface NamesWithRow extends Iterable<string> {
  rowNames: ReadonlySet<string>
}

/** One for all rows of a pack: guessing stops once a stock of names has taken too long. */
export function withRowNames(known: ReadonlySet<string>): NamesWithRow {
  const names: NamesWithRow = {
    rowNames: new Set(),
    *[Symbol.iterator]() {
      yield* known
      yield* names.rowNames
    },
  }
  return names
}
