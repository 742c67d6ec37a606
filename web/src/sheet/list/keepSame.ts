// Every answer of the server is a whole new sheet, and every change a whole new character. What is the same in them
// stays the very same object, so that rows in which nothing changed aren't drawn again.

export function keepSame<Row>(before: readonly Row[], next: readonly Row[]): readonly Row[] {
  if (before === next) return before
  const kept = next.map((row, place) => {
    const old = before[place]
    return old !== undefined && isSame(old, row) ? old : row
  })
  const unchanged = kept.length === before.length && kept.every((row, at) => row === before[at])
  return unchanged ? before : kept
}

/** For values as they come from the server: plain lists, records and single values. */
function isSame(one: unknown, other: unknown): boolean {
  if (one === other) return true
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return false
  if (Array.isArray(one) !== Array.isArray(other)) return false
  const keys = Object.keys(one)
  return (
    keys.length === Object.keys(other).length &&
    keys.every(
      (key) => Object.hasOwn(other, key) && isSame(Reflect.get(one, key), Reflect.get(other, key)),
    )
  )
}
