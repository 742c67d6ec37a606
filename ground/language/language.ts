// Keeps blatant slurs out of the names that other people have to read. Chat is the GM's to judge and never
// comes here: looking for letters inside words is only safe in a name of a few short words.
import { INNOCENT, TERMS, type Term } from './terms.ts'

/**
 * What people write in place of each letter. Code points, because the Cyrillic, Greek and Armenian ones look
 * exactly like the Latin letter they stand for. Small letters only: capitals are lower-cased first.
 */
const WRITTEN_AS: Record<string, number[]> = {
  a: [0x34, 0x40, 0x0430, 0x03b1],
  b: [0x38, 0x0432, 0x03b2],
  c: [0x0441, 0x03f2],
  d: [0x0501],
  e: [0x33, 0x0435, 0x03b5],
  g: [0x36, 0x39],
  h: [0x043d],
  i: [0x31, 0x21, 0x7c, 0x0456, 0x03b9],
  j: [0x0458],
  k: [0x043a, 0x03ba],
  m: [0x043c],
  n: [0x0578, 0x03b7],
  o: [0x30, 0x043e, 0x03bf],
  p: [0x0440, 0x03c1],
  s: [0x35, 0x24, 0x0455, 0x03c2],
  t: [0x37, 0x2b, 0x0442, 0x03c4],
  u: [0x03bc, 0x03c5],
  v: [0x03bd],
  x: [0x0445, 0x03c7],
  y: [0x0443],
  z: [0x32, 0x03b6],
}

export const LOOKALIKE: ReadonlyMap<string, string> = new Map(
  Object.entries(WRITTEN_AS).flatMap(([letter, points]) =>
    points.map((point) => [String.fromCodePoint(point), letter] as const),
  ),
)

function plainLetters(text: string): string {
  return Array.from(text.toLowerCase(), (character) => LOOKALIKE.get(character) ?? character).join(
    '',
  )
}

/** Lower-case letters a to z and single spaces. */
export function fold(text: string): string {
  // Before decomposing as well as after: decomposed, the Greek letter that looks like a c is an s.
  return plainLetters(plainLetters(text).normalize('NFKD'))
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[^a-z]+/g, ' ')
    .trim()
}

/** One run of letters, doubled letters written once: spaced-out and stretched spellings come out alike. */
export function squash(folded: string): string {
  return folded.replaceAll(' ', '').replace(/(.)\1+/g, '$1')
}

interface PreparedTerm extends Term {
  squashed: string
  phrase: boolean
}

/** Throws for a term that comes out so short that it would refuse every other name. */
export function prepare(terms: readonly Term[], innocent: readonly string[]) {
  return {
    terms: terms.map((entry): PreparedTerm => {
      const folded = fold(entry.term)
      const squashed = squash(folded)
      if (squashed.length < 3) {
        throw new Error(`The refused term "${entry.term}" comes down to "${squashed}": too short.`)
      }
      return { ...entry, squashed, phrase: folded.includes(' ') }
    }),
    innocent: innocent.map((word) => squash(fold(word))).filter((word) => word !== ''),
  }
}

const PREPARED = prepare(TERMS, INNOCENT)

/** The listed term that a name matches. For tests and logs: nobody is ever shown it. */
export function offendingTerm(name: string): string | null {
  const folded = fold(name)
  if (folded === '') return null
  const whole = squash(folded)
  const words = folded.split(' ').map(squash)

  const asWord = PREPARED.terms.find(({ squashed, phrase }) =>
    phrase ? whole.includes(squashed) : whole === squashed || words.includes(squashed),
  )
  if (asWord) return asWord.term

  // Word by word too: at the seam of two words an innocent one may cover the start of a term.
  const remains = [whole, ...words].map(withoutInnocent)
  const inside = PREPARED.terms.find(
    ({ squashed, loose }) => loose && remains.some((rest) => rest.includes(squashed)),
  )
  return inside?.term ?? null
}

function withoutInnocent(squashed: string): string {
  return PREPARED.innocent.reduce((rest, word) => rest.replaceAll(word, ' '), squashed)
}

export function looksLikeASlur(name: string): boolean {
  return offendingTerm(name) !== null
}

/** Why a name can't stand, or null when it may. `what` names the box that it was typed into. */
export function refuseName(name: string, what = 'That name'): string | null {
  if (!looksLikeASlur(name)) return null
  return `${what} can’t be used here. If that’s a real name or a genuine word, tell us and we’ll fix the list.`
}
