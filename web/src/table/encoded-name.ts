/** A header holds no more of a name. */
const LONGEST = 200
/** Half of a character, which some systems allow in a file name and no address can hold. */
const HALVES = /\p{Surrogate}/gu

/** A file's name as a header can carry it, cut between two characters. */
export function encodedName(name: string): string {
  let encoded = ''
  for (const character of name.replace(HALVES, '\ufffd')) {
    const next = encoded + encodeURIComponent(character)
    if (next.length > LONGEST) break
    encoded = next
  }
  return encoded
}
