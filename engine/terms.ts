// Words and patterns that the engine and the page read the same way. Imports nothing that runs, so
// the page can take it without the engine.
import type { Column, ColumnType, Combine, FieldType } from './types.ts'

/** The longest text field, long column or tag description, in UTF-16 code units. */
export const MAX_TEXT = 4000
/** In the same units: what a field or column of one line holds, and a character's name. */
export const MAX_LINE = 200
export const MAX_CHARACTER_NAME = 80
export const TAG_LENGTHS = {
  name: 60,
  description: MAX_TEXT,
  note: 100,
  damageType: 30,
  diceWhen: 100,
  bonusTarget: 60,
}
/** A tag's whole numbers go from minus to plus this. */
export const TAG_RANGES = { attack: 20, damage: 20, bonusAmount: 30 }
/** Where a list's own entry in the pack doesn't say. */
export const USUAL_MAX_ROWS = 50
export const USUAL_MAX_TAGS = 12

/** Of a character that nobody has built yet. */
export const NEW_CHARACTER_NAME = 'New Character'

export const KEY_PATTERN = /^[A-Za-z_][A-Za-z0-9_]*$/
export const ID_PATTERN = /^[a-z0-9]+(?:-[a-z0-9]+)*$/
export const VERSION_PATTERN = /^\d+\.\d+\.\d+(?:-[A-Za-z0-9.-]+)?$/

export const FIELD_TYPES: readonly FieldType[] = [
  'number',
  'text',
  'boolean',
  'select',
  'attribute',
  'choice',
]
export const NUMERIC_FIELD_TYPES: readonly FieldType[] = ['number', 'boolean']
export const COLUMN_TYPES: readonly ColumnType[] = [
  'text',
  'number',
  'boolean',
  'select',
  'attribute',
  'dice',
]
export const PROVIDE_COMBINES: readonly Combine[] = ['sum', 'max', 'min', 'any', 'count']

/** One die term standing alone: "d20", "2d20kh1". */
export const DICE_TERM = /^\d{0,3}d\d{1,4}(?:k[hl]\d{1,3})?$/i

/** Every die term that stands as a word of its own in a roll's text: its count, sides and keep rule. */
export const DICE_IN_TEXT = /(?<![\w$.])(\d*)d(\d+)(k[hl]\d+)?(?![\w$]|\.\d)/gi

/** What a dice column may hold: flat numbers and dice, added up. "1d8+1d6+2", never a minus. */
export const DICE_EXPRESSION =
  /^(?:\d{0,3}d\d{1,4}|\d{1,3})(?:\s*\+\s*(?:\d{0,3}d\d{1,4}|\d{1,3}))*$/i

/** Names that hold a value only while a roll or a skill modifier is being worked out. */
export const ROLL_CONTEXT_VARIABLES: readonly string[] = [
  'proficient',
  'attributeMod',
  'attributeValue',
  'attribute',
  'rank',
  'value',
  'mod',
  'magicBonus',
]

/** Everything a formula can call. */
export const FUNCTION_NAMES = [
  'floor',
  'ceil',
  'round',
  'abs',
  'sign',
  'sqrt',
  'min',
  'max',
  'pow',
  'clamp',
  'if',
] as const

/** Keys no value of a character may have: a formula would read something else under them. */
export const RESERVED_KEYS: readonly string[] = [
  ...FUNCTION_NAMES,
  'skills',
  'resources',
  'attributes',
  'derived',
  'fields',
  'lists',
  'true',
  'false',
  'null',
]

/** What a value is called in a message to a pack's author: "a string", "a list", "null". */
export function typeName(value: unknown): string {
  if (value === null) return 'null'
  if (Array.isArray(value)) return 'a list'
  return `a ${typeof value}`
}

/** A pack's or player's value as a message shows it. Plain conversion throws on `{"toString": 1}`. */
export function shown(value: unknown): string {
  return typeof value === 'object' && value !== null ? JSON.stringify(value) : String(value)
}

/** In UTF-16 code units. */
const MAX_LISTED = 2000

/** What was listed before: thousands of values may fail against the same choices. */
const listings = new WeakMap<Iterable<unknown>, string>()

/**
 * What there is to choose from, as a message names it. A pack may offer thousands: the rest is cut.
 * Hand in a stock that is complete; its listing is kept.
 */
export function listed(values: Iterable<unknown> & object): string {
  const text = listings.get(values) ?? listing(values)
  listings.set(values, text)
  return text
}

function listing(values: Iterable<unknown>): string {
  let text = ''
  let separator = ''
  for (const value of values) {
    if (text.length > MAX_LISTED) return `${text}, ...`
    text += separator + shown(value)
    separator = ', '
  }
  return text
}

/** Lists as long as a hostile pack's, kept as sets; they never change once a pack is read. */
const longLists = new WeakMap<readonly unknown[], ReadonlySet<unknown>>()

function holds(values: readonly unknown[], value: unknown): boolean {
  if (values.length < 100) return values.includes(value)
  const known = longLists.get(values) ?? new Set(values)
  longLists.set(values, known)
  return known.has(value)
}

/** Whether a value may stand in a column. Safe for anything a player sent. */
export function fitsColumn(
  column: Pick<Column, 'type' | 'options'>,
  value: unknown,
  attributeKeys: readonly string[],
): boolean {
  switch (column.type) {
    case 'number':
      return typeof value === 'number' && Number.isFinite(value)
    case 'boolean':
      return typeof value === 'boolean'
    case 'text':
      return typeof value === 'string'
    case 'select':
      return holds(column.options ?? [], value)
    case 'attribute':
      return holds(attributeKeys, value)
    case 'dice':
      return typeof value === 'string' && (value === '' || DICE_EXPRESSION.test(value.trim()))
    default:
      return true
  }
}

/** Why a value of a pack may not stand in a column, or null when it may. */
export function checkColumnValue(
  column: Pick<Column, 'type' | 'options'>,
  value: unknown,
  attributeKeys: readonly string[],
): string | null {
  if (fitsColumn(column, value, attributeKeys)) return null
  switch (column.type) {
    case 'number':
      return `expected a number, got ${typeName(value)}`
    case 'boolean':
      return `expected true or false, got ${typeName(value)}`
    case 'text':
      return `expected text, got ${typeName(value)}`
    case 'select':
      return `"${shown(value)}" is not one of: ${listed(column.options ?? [])}`
    case 'attribute':
      return `"${shown(value)}" is not an attribute (expected one of: ${listed(attributeKeys)})`
    case 'dice':
      return `"${shown(value)}" isn't dice notation (like "1d8", "2d6", or "1d8+1d6")`
    default:
      return null
  }
}
