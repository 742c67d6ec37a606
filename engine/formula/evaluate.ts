/*
 * Works out the value of a formula by walking its tree recursively, with the scope and options
 * handed down unchanged. Names are looked up in the scope, and values stay booleans or numbers
 * until an operator or a function needs a number. Faults surface as `FormulaError`, with a
 * position where the node carries one. A second walk over the same tree gathers the names it reads
 * without needing a scope.
 */
import { isRecord } from '../records.ts'
import { FUNCTION_NAMES } from '../terms.ts'
import type { BinaryOperator, FormulaNode, FormulaValue, Scope } from '../types.ts'
import { FormulaError } from './error.ts'
import { type FormulaFunction, FUNCTIONS } from './functions.ts'
import { parse } from './parse.ts'

export interface EvaluateOptions {
  /** "zero" counts a name the scope doesn't hold as 0, so that one blank field leaves a sheet whole. */
  onMissing?: 'error' | 'zero' | undefined
}

/** Names that could lead out of the scope into the language's own machinery. No formula reads them. */
export const UNREADABLE_NAMES: ReadonlySet<string> = new Set([
  '__proto__',
  'constructor',
  'prototype',
])

/** The value of a formula's tree. Throws a `FormulaError` and nothing else. */
export function evaluate(
  node: FormulaNode,
  scope: Scope = {},
  options: EvaluateOptions = {},
): FormulaValue {
  switch (node.type) {
    case 'number':
      return node.value
    case 'variable':
      return readVariable(node, scope, options)
    case 'unary': {
      const value = evaluate(node.argument, scope, options)
      // Negation works on truth and comes before the conversion to a number, so `!0` is true while
      // `-yes` is -1.
      if (node.operator === '!') return !isTrue(value)
      const operand = toNumber(value, 'operand')
      return node.operator === '-' ? -operand : operand
    }
    case 'binary': {
      // The left side is evaluated first, and `&&` and `||` touch the right side only if the left
      // hasn't settled the answer: `no && 1 / 0` is false, not a division by zero. Both give a
      // boolean, never the operand itself.
      const left = evaluate(node.left, scope, options)
      if (node.operator === '&&')
        return isTrue(left) && isTrue(evaluate(node.right, scope, options))
      if (node.operator === '||')
        return isTrue(left) || isTrue(evaluate(node.right, scope, options))
      return operate(node.operator, left, evaluate(node.right, scope, options))
    }
    case 'conditional': {
      // Only the chosen branch is evaluated. With x at 0, `x > 0 ? 10 / x : 0` gives 0 and the
      // division never runs.
      const branch = isTrue(evaluate(node.condition, scope, options))
        ? node.whenTrue
        : node.whenFalse
      return evaluate(branch, scope, options)
    }
    case 'call':
      return call(node, scope, options)
  }
}

export function compute(text: unknown, scope?: Scope, options?: EvaluateOptions): FormulaValue {
  return evaluate(parse(text), scope, options)
}

/** Every name the tree reads, once, in order of first appearance. Functions are no names. */
export function collectVariables(node: FormulaNode, into = new Set<string>()): Set<string> {
  switch (node.type) {
    case 'number':
      break
    case 'variable':
      into.add(node.name)
      break
    case 'unary':
      collectVariables(node.argument, into)
      break
    case 'binary':
      // A set keeps insertion order, so visiting the parts in the order they're written is what
      // gives the order of first appearance.
      collectVariables(node.left, into)
      collectVariables(node.right, into)
      break
    case 'conditional':
      collectVariables(node.condition, into)
      collectVariables(node.whenTrue, into)
      collectVariables(node.whenFalse, into)
      break
    case 'call':
      // The function's own name isn't added, only what its arguments read.
      for (const argument of node.args) collectVariables(argument, into)
  }
  return into
}

function readVariable(
  { name, position }: { name: string; position: number },
  scope: Scope,
  options: EvaluateOptions,
): FormulaValue {
  const value = lookup(scope, name)
  // A member that holds null counts as missing, the same as one that isn't there. Text, lists and
  // numbers that aren't finite fail below, even with "zero".
  if (value === undefined || value === null) {
    if (options.onMissing === 'zero') return 0
    throw new FormulaError(`unknown value "${name}"`, position)
  }
  if (typeof value === 'boolean') return value
  if (typeof value === 'number' && Number.isFinite(value)) return value
  throw new FormulaError(`"${name}" holds ${compact(value)}, which is not a number`, position)
}

function lookup(scope: Scope, name: string): unknown {
  let value: unknown = scope
  for (const part of name.includes('.') ? name.split('.') : [name]) {
    // Each step must be an own member of a record, so inherited names such as `toString` find
    // nothing. The unreadable names are refused even if the scope owns a member called that.
    if (UNREADABLE_NAMES.has(part) || !isRecord(value) || !Object.hasOwn(value, part))
      return undefined
    value = value[part]
  }
  return value
}

function operate(
  operator: Exclude<BinaryOperator, '&&' | '||'>,
  leftValue: FormulaValue,
  rightValue: FormulaValue,
): FormulaValue {
  // Both sides become numbers before any comparison, so `yes == 1` compares 1 with 1 and is true.
  const left = toNumber(leftValue, 'left side of', operator)
  const right = toNumber(rightValue, 'right side of', operator)
  switch (operator) {
    case '+':
      return left + right
    case '-':
      return left - right
    case '*':
      return left * right
    case '/':
      // The comparison also holds for -0, so neither zero reaches the division, which would give
      // Infinity or NaN.
      if (right === 0) throw new FormulaError('division by zero')
      return left / right
    case '%':
      if (right === 0) throw new FormulaError('remainder by zero')
      return left % right
    case '<':
      return left < right
    case '<=':
      return left <= right
    case '>':
      return left > right
    case '>=':
      return left >= right
    case '==':
      return left === right
    case '!=':
      return left !== right
  }
}

function call(
  { name, args, position }: { name: string; args: FormulaNode[]; position: number },
  scope: Scope,
  options: EvaluateOptions,
): number {
  // A map has no inherited entries to hit, so `toString(1)` is an unknown function.
  const called = FUNCTIONS.get(name)
  if (!called) {
    throw new FormulaError(
      `unknown function "${name}" (available: ${FUNCTION_NAMES.join(', ')})`,
      position,
    )
  }
  if (args.length < called.least || args.length > called.most) {
    throw new FormulaError(
      `${name}() expects ${expected(called)} argument(s), got ${args.length}`,
      position,
    )
  }
  // Arguments are all evaluated before the function runs, `if` included. `if(x > 0, 10 / x, 0)`
  // therefore fails at x = 0, where the `?` form gives 0.
  const values = args.map((argument) => evaluate(argument, scope, options))
  const result = called.run(
    ...values.map((value, index) => {
      // The condition of `if` goes by truth, the two results by number: `if(yes, yes, 7)` gives 1,
      // not true.
      if (name !== 'if') return toNumber(value, `argument ${index + 1} of ${name}()`)
      return index === 0 ? Number(isTrue(value)) : toNumber(value, 'if() result')
    }),
  )
  // Finite arguments can still give NaN, as in `sqrt(-1)`, or overflow to Infinity, as in `pow(10,
  // 400)`.
  if (!Number.isFinite(result)) {
    throw new FormulaError(`${name}() produced a number that isn't usable`, position)
  }
  return result
}

/**
 * Gives "3" for `clamp` and "at least 1" for `min`.
 */
function expected({ least, most }: FormulaFunction): string {
  if (least === most) return String(least)
  return most === Number.POSITIVE_INFINITY ? `at least ${least}` : `${least}-${most}`
}

function isTrue(value: FormulaValue): boolean {
  // NaN counts as false, like 0; any other number is true, negative ones too.
  return typeof value === 'boolean' ? value : value !== 0 && !Number.isNaN(value)
}

/**
 * `what` and `operator` only word the message, as in "left side of +"; `trimEnd` drops the gap
 * when there's no operator. An overflow to Infinity is caught here on its next use as a number,
 * and shows as "got null" because JSON has no Infinity.
 */
function toNumber(value: FormulaValue, what: string, operator = ''): number {
  if (typeof value === 'boolean') return value ? 1 : 0
  if (Number.isFinite(value)) return value
  throw new FormulaError(
    `${`${what} ${operator}`.trimEnd()} is not a number (got ${compact(value)})`,
  )
}

/** A scope may hold what has no JSON: a loop, a big integer. That must not hide the real fault. */
function compact(value: unknown): string {
  try {
    // `stringify` gives undefined for a function or a symbol, which `String` can still put into
    // words.
    return JSON.stringify(value) ?? String(value)
  } catch {
    return `a ${typeof value}`
  }
}
