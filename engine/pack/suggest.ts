/** The name somebody probably meant, as a hint: `did you mean "dexMod"?` */
export function suggest(name: string, known: Iterable<string>): string | undefined {
  const wanted = name.toLowerCase()
  const furthest = Math.max(2, Math.floor(name.length / 3))
  let closest: string | undefined
  let distance = furthest + 1
  for (const candidate of known) {
    const found = editDistance(wanted, candidate.toLowerCase())
    if (found < distance) {
      closest = candidate
      distance = found
    }
  }
  return closest === undefined ? undefined : `did you mean "${closest}"?`
}

/** How many characters must be put in, taken out or replaced to turn one text into the other. */
export function editDistance(a: string, b: string): number {
  let above = Array.from({ length: b.length + 1 }, (_, index) => index)
  for (let i = 1; i <= a.length; i++) {
    const row = [i]
    for (let j = 1; j <= b.length; j++) {
      const replaced = (above[j - 1] ?? 0) + (a[i - 1] === b[j - 1] ? 0 : 1)
      row.push(Math.min(replaced, (above[j] ?? 0) + 1, (row[j - 1] ?? 0) + 1))
    }
    above = row
  }
  return above[b.length] ?? 0
}
