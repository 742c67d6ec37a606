// Strict JSON that remembers where everything stands, for files people write by hand: a problem can
// be shown at its line, and the usual slips are named in plain words.
import { keyed } from './records.ts'
import type { Keyed, PathStep } from './types.ts'

/** Counted from 1, columns in UTF-16 code units. */
export interface Location {
  line: number
  column: number
}

/** Where a value stands, and everything in it. A member's place is that of its key. */
export interface LocationTree extends Location {
  /**
   * An object has a map under the same keys as its value, a list has an array with the same
   * indexes, and text, numbers and words have null.
   */
  children: Keyed<LocationTree> | LocationTree[] | null
}

/**
 * Brackets within brackets. The deepest real file stays below a tenth of this; beyond some thousand,
 * reading and every later walk through the value would run out of stack.
 */
const MAX_NESTING = 200

export class JsonParseError extends Error {
  override readonly name = 'JsonParseError'
  readonly line: number
  readonly column: number
  /** The message without the place. */
  readonly rawMessage: string

  constructor(rawMessage: string, { line, column }: Location) {
    super(`${rawMessage} (line ${line}, column ${column})`)
    this.rawMessage = rawMessage
    this.line = line
    this.column = column
  }
}

/** The place of the deepest thing on the path that exists. */
export function locate(tree: LocationTree, path: readonly PathStep[]): Location {
  let node = tree
  for (const step of path) {
    const { children } = node
    // Only own members count, so a step named after something inherited, such as an array method,
    // ends the walk here.
    if (!children || !Object.hasOwn(children, step)) break
    const child = Array.isArray(children) ? children[Number(step)] : children[step]
    // `length` is an own property of an array and passes the test above, but as an index it's NaN
    // and finds no child.
    if (!child) break
    node = child
  }
  return { line: node.line ?? 1, column: node.column ?? 1 }
}

/** Reads strict JSON. Its objects are maps without inherited members. Stops at the first fault. */
export function parseWithLocations(
  text: string,
  filename = '<json>',
): { value: unknown; loc: LocationTree } {
  const reading: Reading = { text, filename, at: 0, line: 1, lineStart: 0, depth: 0 }
  skipSpace(reading)
  // Taken after the leading space, so the root's place is its first character.
  const loc = nodeHere(reading)
  const value = readValue(reading, loc)
  skipSpace(reading)
  if (reading.at < text.length) {
    throw fault(reading, 'unexpected content after the end of the JSON document')
  }
  return { value, loc }
}

/**
 * The state that the read functions share and move forward. `line` and `lineStart` change only in
 * `skipSpace`, which is enough because a string can't contain a line feed. `depth` counts the open
 * brackets that aren't empty.
 */
interface Reading {
  text: string
  filename: string
  /** The next character's index. */
  at: number
  line: number
  lineStart: number
  depth: number
}

/**
 * Character codes to compare with `charCodeAt`, which gives NaN past the end of the text and so
 * equals none of them.
 */
const TAB = 0x09
const LINE_FEED = 0x0a
const RETURN = 0x0d
const SPACE = 0x20
const QUOTE = 0x22
const SINGLE_QUOTE = 0x27
const STAR = 0x2a
const COMMA = 0x2c
const MINUS = 0x2d
const SLASH = 0x2f
const ZERO = 0x30
const NINE = 0x39
const COLON = 0x3a
const OPEN_LIST = 0x5b
const BACKSLASH = 0x5c
const CLOSE_LIST = 0x5d
const OPEN_OBJECT = 0x7b
const CLOSE_OBJECT = 0x7d

/**
 * Sticky, so it matches only at `lastIndex`. No digit may follow a leading zero: in `[01]` it
 * takes the 0, and the list then fails at the 1 for want of a comma.
 */
const NUMBER = /-?(?:0|[1-9]\d*)(?:\.\d+)?(?:[eE][+-]?\d+)?/y
const FOUR_HEX_DIGITS = /[\dA-Fa-f]{4}/y
const ESCAPES: ReadonlyMap<string, string> = new Map([
  ['"', '"'],
  ['\\', '\\'],
  ['/', '/'],
  ['b', '\b'],
  ['f', '\f'],
  ['n', '\n'],
  ['r', '\r'],
  ['t', '\t'],
])
const WORDS: readonly (readonly [string, unknown])[] = [
  ['true', true],
  ['false', false],
  ['null', null],
]
const SINGLE_QUOTES = 'strings must use double quotes, not single quotes'

/**
 * Expects to stand on the value's first character and stops just past its last. `node` already has
 * its place; only objects and lists fill in its children.
 */
function readValue(reading: Reading, node: LocationTree): unknown {
  const { text, at } = reading
  if (at >= text.length) throw fault(reading, 'unexpected end of file')
  const code = text.charCodeAt(at)
  if (code === QUOTE) return readText(reading)
  if ((code >= ZERO && code <= NINE) || code === MINUS) return readNumber(reading)
  if (code === OPEN_OBJECT) return readObject(reading, node)
  if (code === OPEN_LIST) return readList(reading, node)
  if (code === SINGLE_QUOTE) throw fault(reading, SINGLE_QUOTES)
  for (const [word, value] of WORDS) {
    // Only the start is compared. In `trueish` the word is taken, and the caller then fails at the
    // "i".
    if (text.startsWith(word, at)) {
      reading.at += word.length
      return value
    }
  }
  throw fault(reading, `unexpected character "${characterAt(reading)}"`)
}

function readObject(reading: Reading, node: LocationTree): Keyed<unknown> {
  // A map without inherited members lets `__proto__` be stored as an ordinary key.
  const value = keyed<unknown>()
  const children = keyed<LocationTree>()
  node.children = children
  if (opensEmpty(reading, CLOSE_OBJECT)) return value
  do {
    skipSpace(reading)
    const code = reading.text.charCodeAt(reading.at)
    // An empty object has already returned, so a closing bracket at this point can only follow a
    // comma.
    if (code === CLOSE_OBJECT) throw fault(reading, 'trailing comma before "}"')
    if (code === SINGLE_QUOTE) throw fault(reading, SINGLE_QUOTES)
    if (code !== QUOTE) {
      throw fault(reading, 'object keys must be strings wrapped in double quotes')
    }
    // Noted before the key is read, since a member's place is that of its key and reading moves
    // on.
    const child = nodeHere(reading)
    const key = readText(reading)
    skipSpace(reading)
    if (reading.text.charCodeAt(reading.at) !== COLON) {
      throw fault(reading, `expected ":" after key "${key}"`)
    }
    reading.at++
    skipSpace(reading)
    // A repeated key overwrites the earlier value, and the line below does the same to its place,
    // so the two stay in step.
    value[key] = readValue(reading, child)
    children[key] = child
  } while (goesOn(reading, CLOSE_OBJECT))
  return value
}

function readList(reading: Reading, node: LocationTree): unknown[] {
  const value: unknown[] = []
  const children: LocationTree[] = []
  node.children = children
  if (opensEmpty(reading, CLOSE_LIST)) return value
  do {
    skipSpace(reading)
    if (reading.text.charCodeAt(reading.at) === CLOSE_LIST) {
      throw fault(reading, 'trailing comma before "]"')
    }
    const child = nodeHere(reading)
    value.push(readValue(reading, child))
    // Pushed once per element, so an index means the same in `children` as in `value`.
    children.push(child)
  } while (goesOn(reading, CLOSE_LIST))
  return value
}

/** Steps into a bracket; true when it closes again at once. */
function opensEmpty(reading: Reading, close: number): boolean {
  // Tested before stepping in, so the fault points at the bracket that goes too far: with 200
  // open, the 201st in a row fails at column 201.
  if (reading.depth >= MAX_NESTING) {
    throw fault(reading, `brackets are nested too deeply (max ${MAX_NESTING} levels)`)
  }
  reading.at++
  skipSpace(reading)
  if (reading.text.charCodeAt(reading.at) !== close) {
    // An empty pair never raises the depth, because it's closed here and doesn't reach `goesOn`,
    // which lowers it.
    reading.depth++
    return false
  }
  reading.at++
  return true
}

/** Steps over the comma before a further member or element, or over the closing bracket. */
function goesOn(reading: Reading, close: number): boolean {
  skipSpace(reading)
  const code = reading.text.charCodeAt(reading.at)
  if (code !== COMMA && code !== close) {
    throw fault(reading, `expected "," or "${String.fromCharCode(close)}"`)
  }
  reading.at++
  // Balances the increase in `opensEmpty`, so lists side by side don't add up.
  if (code === close) reading.depth--
  return code === COMMA
}

/**
 * Starts on the opening quote and ends just past the closing one. Plain stretches are copied as
 * slices, and `taken` collects them together with the decoded escapes.
 */
function readText(reading: Reading): string {
  const { text } = reading
  let taken = ''
  let start = ++reading.at
  let at = start
  for (; at < text.length; at++) {
    const code = text.charCodeAt(at)
    if (code === QUOTE) {
      reading.at = at + 1
      return taken + text.slice(start, at)
    }
    if (code === LINE_FEED) {
      // The loop runs on its own `at`, so the shared index has to catch up before a fault is
      // placed or an escape is read.
      reading.at = at
      throw fault(reading, 'unterminated string (line ended before the closing quote)')
    }
    if (code === BACKSLASH) {
      reading.at = at + 1
      taken += text.slice(start, at) + readEscape(reading)
      start = reading.at
      // The loop's own increment follows, so stepping back by one makes it continue exactly at
      // `start`, the first character after the escape.
      at = start - 1
    }
  }
  reading.at = at
  throw fault(reading, 'unterminated string')
}

/**
 * Starts on the character after the backslash and stops just past the escape.
 */
function readEscape(reading: Reading): string {
  const { text, at } = reading
  if (at >= text.length) throw fault(reading, 'unterminated string')
  if (text[at] === 'u') {
    FOUR_HEX_DIGITS.lastIndex = at + 1
    if (!FOUR_HEX_DIGITS.test(text)) throw fault(reading, 'bad \\u escape')
    reading.at += 5
    return String.fromCharCode(Number.parseInt(text.slice(at + 1, at + 5), 16))
  }
  const character = characterAt(reading)
  const escaped = ESCAPES.get(character)
  if (escaped === undefined) throw fault(reading, `unknown escape "\\${character}"`)
  reading.at++
  return escaped
}

function readNumber(reading: Reading): number {
  NUMBER.lastIndex = reading.at
  // A successful match sets `lastIndex` to the end of the number, which the next lines use to cut
  // it out and move on. A lone `-` doesn't match.
  if (!NUMBER.test(reading.text)) throw fault(reading, 'invalid number')
  const taken = reading.text.slice(reading.at, NUMBER.lastIndex)
  reading.at = NUMBER.lastIndex
  return Number(taken)
}

/**
 * Skips white space and keeps count of the lines. It must run wherever a line feed may stand
 * between tokens, or later places would be wrong.
 */
function skipSpace(reading: Reading): void {
  const { text } = reading
  for (; reading.at < text.length; reading.at++) {
    const code = text.charCodeAt(reading.at)
    if (code === LINE_FEED) {
      reading.line++
      // Columns count from the character after the feed. In `\r\n` the return is merely skipped,
      // so the pair counts as one line.
      reading.lineStart = reading.at + 1
    } else if (code === SLASH) {
      const next = text.charCodeAt(reading.at + 1)
      if (next === SLASH || next === STAR) {
        throw fault(reading, 'comments are not allowed in a .system.json file')
      }
      // A single slash is left standing for the caller, which reports it as whatever it didn't
      // expect there.
      return
    } else if (code !== SPACE && code !== RETURN && code !== TAB) return
  }
}

function nodeHere({ line, at, lineStart }: Reading): LocationTree {
  // With a line starting at index 10, index 12 is column 3.
  return { line, column: at - lineStart + 1, children: null }
}

function characterAt({ text, at }: Reading): string {
  return String.fromCodePoint(text.codePointAt(at) ?? 0)
}

/**
 * Returns the error instead of throwing it, so that the `throw` stands at the call and the
 * compiler sees that the code ends there.
 */
function fault(reading: Reading, message: string): JsonParseError {
  return new JsonParseError(`${reading.filename}: ${message}`, nodeHere(reading))
}
