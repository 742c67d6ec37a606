/*
 * Turns a formula's text into a tree by recursive descent over its tokens. Conditionals bind
 * loosest, then come binary operators, prefix signs, and finally numbers, names, calls and
 * bracketed expressions; each layer calls the next tighter one, and brackets and arguments lead
 * back to the top. The layers share one mutable `Reading`, whose `next` only moves forward, so no
 * token is read twice. The first fault throws and ends the parse.
 */
import type { BinaryOperator, FormulaNode } from '../types.ts'
import { FormulaError } from './error.ts'
import { type Token, tokenize } from './tokens.ts'

export { FormulaError } from './error.ts'

/** In UTF-16 code units. */
export const MAX_FORMULA_LENGTH = 2000
/** Levels of nesting; keeps the parser and everything that walks a tree clear of the stack's end. */
export const MAX_DEPTH = 64

/** How tightly each operator binds. All of them group to the left. */
const BINDING: Readonly<Record<BinaryOperator, number>> = {
  '||': 10,
  '&&': 20,
  '==': 30,
  '!=': 30,
  '<': 40,
  '<=': 40,
  '>': 40,
  '>=': 40,
  '+': 50,
  '-': 50,
  '*': 60,
  '/': 60,
  '%': 60,
}

/**
 * `next` is the index of the first token not yet taken, and `depth` the number of levels open
 * right now.
 */
interface Reading {
  tokens: Token[]
  next: number
  depth: number
}

/** The tree of a formula. Throws a `FormulaError` for anything wrong with the text. */
export function parse(text: unknown): FormulaNode {
  if (typeof text !== 'string') {
    throw new FormulaError(`formula must be a string, got ${typeof text}`)
  }
  // Checked before splitting into tokens, so an overlong text costs no further work.
  if (text.length > MAX_FORMULA_LENGTH) {
    throw new FormulaError(`formula is too long (max ${MAX_FORMULA_LENGTH} characters)`)
  }
  const reading: Reading = { tokens: tokenize(text), next: 0, depth: 0 }
  const tree = readExpression(reading)
  // An expression ends at the first token that can't continue it, so leftovers must be refused
  // here. `1d20 + 5` reads the 1, then fails at "d20".
  const left = peek(reading)
  if (left.type !== 'end') {
    throw new FormulaError(
      `unexpected ${describe(left)} after the end of the expression`,
      left.position,
    )
  }
  return tree
}

function readExpression(reading: Reading): FormulaNode {
  return nested(reading, () => {
    const condition = readBinary(reading, 0)
    if (!take(reading, '?')) return condition
    // Both branches are whole expressions, so conditionals chain to the right: `no ? 1 : yes ? 2 :
    // 3` is `no ? 1 : (yes ? 2 : 3)`.
    const whenTrue = readExpression(reading)
    expect(reading, ':')
    const whenFalse = readExpression(reading)
    return { type: 'conditional', condition, whenTrue, whenFalse }
  })
}

/**
 * Reads operators that bind at least as tightly as `loosest` and folds them into `left`.
 */
function readBinary(reading: Reading, loosest: number): FormulaNode {
  let left = readUnary(reading)
  for (;;) {
    const token = peek(reading)
    if (token.type !== 'punct' || !isBinary(token.value)) return left
    const operator = token.value
    const binding = BINDING[operator]
    if (binding < loosest) return left
    reading.next++
    // Asking for one more than the operator's own binding groups equals to the left. In `1-2-3`
    // the right side is read at 51, the second `-` binds at 50 and is left to this loop, and the
    // result is (1-2)-3 = -4.
    const right = nested(reading, () => readBinary(reading, binding + 1))
    left = { type: 'binary', operator, left, right }
  }
}

function readUnary(reading: Reading): FormulaNode {
  const token = peek(reading)
  if (token.type === 'punct') {
    const operator = token.value
    if (operator === '-' || operator === '+' || operator === '!') {
      reading.next++
      // The operand is another prefixed value, not a binary expression, so signs can be stacked
      // and `-a * b` is `(-a) * b`.
      const argument = nested(reading, () => readUnary(reading))
      return { type: 'unary', operator, argument }
    }
  }
  return readPrimary(reading)
}

function readPrimary(reading: Reading): FormulaNode {
  const token = peek(reading)
  if (token.type === 'number') {
    reading.next++
    return { type: 'number', value: token.value }
  }
  if (token.type === 'identifier') {
    reading.next++
    const { value: name, position } = token
    // Only a bracket after the name tells a call from a variable.
    if (!take(reading, '(')) return { type: 'variable', name, position }
    return { type: 'call', name, args: readArguments(reading), position }
  }
  if (take(reading, '(')) {
    const inner = readExpression(reading)
    expect(reading, ')')
    return inner
  }
  throw new FormulaError(`unexpected ${describe(token)}`, token.position)
}

function readArguments(reading: Reading): FormulaNode[] {
  if (take(reading, ')')) return []
  const args = [readExpression(reading)]
  // After a comma an expression must follow, so `max(1,)` fails at the closing bracket.
  while (take(reading, ',')) args.push(readExpression(reading))
  expect(reading, ')')
  return args
}

/**
 * Counts one level for as long as `read` runs. A throw leaves the count raised, which doesn't
 * matter because nothing here catches it and the reading is dropped.
 */
function nested(reading: Reading, read: () => FormulaNode): FormulaNode {
  if (reading.depth >= MAX_DEPTH) {
    throw new FormulaError(
      `formula is nested too deeply (max ${MAX_DEPTH} levels)`,
      peek(reading).position,
    )
  }
  reading.depth++
  const node = read()
  reading.depth--
  return node
}

function peek(reading: Reading): Token {
  // The list closes with an end token, and nothing reads past that one.
  return reading.tokens[reading.next] ?? { type: 'end', position: 0 }
}

/**
 * Moves on only if the punctuation matches; otherwise the token stays for the caller to try
 * something else.
 */
function take(reading: Reading, punct: string): boolean {
  const token = peek(reading)
  if (token.type !== 'punct' || token.value !== punct) return false
  reading.next++
  return true
}

function expect(reading: Reading, punct: string): void {
  if (take(reading, punct)) return
  const found = peek(reading)
  throw new FormulaError(`expected "${punct}" but found ${describe(found)}`, found.position)
}

function describe(token: Token): string {
  return token.type === 'end' ? 'the end of the formula' : `"${token.value}"`
}

/**
 * Punctuation such as `)` or `?` has no binding, which is what ends the loop in `readBinary`.
 */
function isBinary(text: string): text is BinaryOperator {
  return Object.hasOwn(BINDING, text)
}
