// Whether two names would be taken for one another. The filter's own folding is no use for this: it makes letters
// of digits, and nothing at all of a name that isn't written in Latin ones.
import { LOOKALIKE } from './language.ts'

/** Beside those that the filter knows. Code points, because they look exactly like the Latin letter. */
const DRAWN_LIKE: Record<string, number[]> = {
  a: [0x0251],
  g: [0x0261],
  h: [0x0397, 0x04bb, 0x0570],
  i: [0x0131],
  l: [0x04cf],
  m: [0x039c],
  n: [0x039d],
  o: [0x0585],
  q: [0x051b],
  u: [0x057d],
  w: [0x051d],
  y: [0x03a5, 0x04af],
}

const LATIN = new Map([
  ...[...LOOKALIKE].filter(([character]) => /\p{L}/u.test(character)),
  ...Object.entries(DRAWN_LIKE).flatMap(([letter, points]) =>
    points.map((point) => [String.fromCodePoint(point), letter] as const),
  ),
])

/** Most names are plain already, and a table may have hundreds. */
const plain = (name: string) =>
  name
    .replace(/[^ -~]/gu, (each) => LATIN.get(each) ?? LATIN.get(each.toLowerCase()) ?? each)
    .toLowerCase()

/** Small letters, Latin ones where they would look alike, and nothing that can't be seen. */
function lookOf(name: string): string {
  // Before decomposing as well as after: decomposed, the Greek letter that looks like a c is an s.
  return plain(plain(name).normalize('NFKD'))
    .replace(/\p{Default_Ignorable_Code_Point}/gu, '')
    .replace(/\s+/g, ' ')
    .trim()
}

/** A capital I is drawn like a small l. */
const upright = (name: string) => name.trim().replaceAll('I', 'l')

/** Asks one name after the other whether it would be taken for this one. */
export function likeTo(name: string): (other: string) => boolean {
  const look = lookOf(name)
  const drawn = upright(name)
  return (other) => lookOf(other) === look || upright(other) === drawn
}
