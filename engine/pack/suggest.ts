// Guessing costs time by the length of both names and by their number, and a pack full of faults asks
// for a guess at each. So long names get none, and large stocks of names are searched only so often.
const MAX_NAME = 60
/** Names of a stock that are always compared; the few members a tag may have, say. */
const ALWAYS_COMPARED = 20
/** Pairs of characters that may be compared for one pack beyond those: some tenths of a second. */
const MAX_EFFORT = 50_000_000
/** What it costs to pass over a name of the wrong length, measured in such pairs. */
const PASSING_OVER = 20

const effortLeft = new WeakMap<object, number>()

/**
 * The name somebody probably meant, as a hint: `did you mean "dexMod"?`. Whatever asks for many guesses
 * hands in one object for all of them, such as the pack's reporter.
 */
export function suggest(
  name: string,
  known: Iterable<string> & object,
  asking: object = known,
): string | undefined {
  if (name.length > MAX_NAME) return undefined
  const wanted = name.toLowerCase()
  let reach = Math.max(2, Math.floor(name.length / 3))
  let closest: string | undefined
  let effort = effortLeft.get(asking) ?? MAX_EFFORT
  let seen = 0
  for (const candidate of known) {
    if (reach < 0) break
    const isNear = Math.abs(candidate.length - name.length) <= reach
    if (++seen > ALWAYS_COMPARED) {
      effort -= isNear ? candidate.length * name.length : PASSING_OVER
      if (effort <= 0) break
    }
    if (!isNear) continue
    const distance = editDistance(wanted, candidate.toLowerCase())
    if (distance <= reach) {
      closest = candidate
      reach = distance - 1
    }
  }
  effortLeft.set(asking, effort)
  return closest === undefined ? undefined : `did you mean "${closest}"?`
}

/** How many characters must be put in, taken out or replaced to turn one text into the other. */
export function editDistance(a: string, b: string): number {
  const row: number[] = []
  for (let j = 0; j <= b.length; j++) row.push(j)
  for (let i = 0; i < a.length; i++) {
    let diagonal = i
    let left = i + 1
    row[0] = left
    for (let j = 1; j <= b.length; j++) {
      const above = row[j] ?? 0
      const replaced = diagonal + (a.charCodeAt(i) === b.charCodeAt(j - 1) ? 0 : 1)
      left = Math.min(replaced, above + 1, left + 1)
      row[j] = left
      diagonal = above
    }
  }
  return row[b.length] ?? 0
}
