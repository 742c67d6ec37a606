// What the readers of a pack's blocks share.
import { FormulaError } from '../formula/error.ts'
import { collectVariables, UNREADABLE_NAMES } from '../formula/evaluate.ts'
import { parse } from '../formula/parse.ts'
import { isRecord } from '../records.ts'
import { KEY_PATTERN, typeName } from '../terms.ts'
import type { Column, EntryFormula, PathStep } from '../types.ts'
import type { Reporter } from './problems.ts'
import { suggest } from './suggest.ts'

export { isRecord, keyed, own } from '../records.ts'
export { editDistance, suggest } from './suggest.ts'

type RawRecord = Record<string, unknown>

/** Checks a top-level member that must be there as text. */
export function requireString(
  raw: RawRecord,
  reporter: Reporter,
  key: string,
  pattern?: RegExp,
  hint?: string,
): void {
  const value = raw[key]
  if (typeof value !== 'string' || value.trim() === '') {
    reporter.error([key], `"${key}" is required and must be a non-empty string`, hint)
  } else if (pattern && !pattern.test(value)) {
    reporter.error([key], `"${key}" is "${value}", which isn't in the expected format`, hint)
  }
}

/** A top-level list; empty when the pack has none. */
export function readList(raw: RawRecord, reporter: Reporter, key: string): unknown[] {
  const value = raw[key]
  if (value === undefined) return []
  if (Array.isArray(value)) return value
  reporter.error([key], `"${key}" must be a list, got ${typeName(value)}`)
  return []
}

/** Whether an entry of a keyed block can be read at all. Reports it when it can't. */
export function checkEntryKey(
  entry: unknown,
  reporter: Reporter,
  block: string,
  index: number,
): entry is RawRecord & { key: string } {
  const label = `${block}[${index}]`
  if (!isRecord(entry)) {
    reporter.error([block, index], `${label} must be an object`)
    return false
  }
  const { key, name } = entry
  if (typeof key !== 'string' || key === '') {
    reporter.error([block, index], `${label} is missing "key"`)
    return false
  }
  if (!KEY_PATTERN.test(key)) {
    reporter.error(
      [block, index, 'key'],
      `"${key}" is not a usable key`,
      'keys are used inside formulas, so: letters, numbers and underscore, not starting with a number',
    )
    return false
  }
  if (UNREADABLE_NAMES.has(key)) {
    reporter.warn(
      [block, index, 'key'],
      `no formula can read "${key}"`,
      'the formula language leaves this name out -- choose another key if a formula needs the value',
    )
  }
  if (typeof name !== 'string' || name === '') {
    reporter.warn([block, index], `${label} "${key}" has no display "name"`)
  }
  return true
}

/**
 * Parses an entry's formula into the entry and reports every name in it that the pack doesn't define.
 * `textFields` are names that exist but hold no number, `keys` those of what people know by another name.
 */
export function checkFormula(
  entry: EntryFormula,
  reporter: Reporter,
  path: readonly PathStep[],
  known: ReadonlySet<string>,
  textFields: ReadonlySet<string>,
  keys: ReadonlyMap<string, string>,
): void {
  const { key, formula } = entry
  try {
    entry.ast = parse(formula)
  } catch (error) {
    if (!(error instanceof FormulaError)) throw error
    reporter.error(path, `"${key}": ${error.message}`, formulaHint(formula, error))
    return
  }
  entry.variables = [...collectVariables(entry.ast)]
  for (const name of entry.variables) {
    if (known.has(name)) continue
    if (textFields.has(name)) {
      reporter.error(
        path,
        `"${key}" does arithmetic with "${name}", but "${name}" is a text field`,
        'change the field type to "number", or use a different value here',
      )
    } else {
      reporter.error(
        path,
        `"${key}" refers to "${name}", which this pack never defines`,
        keyHint(name, keys) ?? suggest(name, known, reporter),
      )
    }
  }
}

/** For an author who wrote an ability's name in place of its key. */
export function keyHint(name: string, keys: ReadonlyMap<string, string>): string | undefined {
  const typed = name.toLowerCase()
  const key = keys.get(typed)
  // It is the key itself, with a wrong capital.
  if (key === undefined || key.toLowerCase() === typed) return undefined
  return `write "${key}", the key of ${name}`
}

/** How far the text of a hint stands from the left where problems are printed. */
const HINT_INDENT = 15

/** The formula with a caret under the character the error points at. */
export function formulaHint(formula: string, error: FormulaError): string | undefined {
  if (error.position === null) return undefined
  return `${formula}\n${' '.repeat(HINT_INDENT + Math.max(0, error.position))}^`
}

/** The value when it is a finite number. Text is none, whatever it says. */
export function numberOr<T>(value: unknown, fallback: T): number | T {
  return typeof value === 'number' && Number.isFinite(value) ? value : fallback
}

/** What a column holds in a new row when the pack doesn't say. */
export function columnFallback(
  column: Pick<Column, 'type' | 'options'>,
  attributeKeys: readonly string[],
): unknown {
  switch (column.type) {
    case 'number':
      return 0
    case 'boolean':
      return false
    case 'select':
      return column.options?.[0] ?? ''
    case 'attribute':
      return attributeKeys[0] ?? ''
    default:
      return ''
  }
}
