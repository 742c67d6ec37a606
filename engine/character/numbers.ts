// How a number is read from what a player, a pack or an old save holds, and how it is written into a
// roll. Sheets, rolls and rests all read the same way.

const DECIMAL = /^[+-]?(?:\d+(?:\.\d*)?|\.\d+)$/
const EXPONENT = /^(-?)(\d)(?:\.(\d+))?e([+-]\d+)$/

/** Reads text such as " 12 " too; blank text, null and false are 0. What can't be read is the fallback. */
export function readNumber(value: unknown, fallback: unknown = 0): number {
  const read = typeof value === 'string' ? readText(value) : value === null ? 0 : value
  const number = numberOr(read, Number.NaN)
  if (Number.isFinite(number)) return number
  return typeof fallback === 'number' && Number.isFinite(fallback) ? fallback : 0
}

function readText(text: string): number {
  const trimmed = text.trim()
  if (trimmed === '') return 0
  return DECIMAL.test(trimmed) ? Number(trimmed) : Number.NaN
}

/** The value if it is a finite number (true is 1, false is 0), else the fallback. Text is no number. */
export function numberOr(value: unknown, fallback: number): number {
  if (typeof value === 'boolean') return value ? 1 : 0
  return typeof value === 'number' && Number.isFinite(value) ? value : fallback
}

/** With the bounds crossed, the upper one wins. */
export function clamp(value: number, min: number | null, max: number | null): number {
  const raised = min !== null && value < min ? min : value
  return max !== null && raised > max ? max : raised
}

/** To the nearest whole number, halves upward. Never -0, which would be written and compared apart from 0. */
export function roundHalfUp(value: number): number {
  return Math.round(value) + 0
}

export function roundDown(value: number): number {
  return Math.floor(value) + 0
}

/** Without an exponent, which neither a formula nor a roll would understand: 1e21 is 1 and 21 zeros. */
export function plainDecimal(value: number): string {
  const text = String(value)
  const match = EXPONENT.exec(text)
  if (!match) return text
  const [, sign = '', whole = '', fraction = '', exponent = '0'] = match
  const digits = whole + fraction
  const point = 1 + Number(exponent)
  return point > 0 ? sign + digits.padEnd(point, '0') : `${sign}0.${'0'.repeat(-point)}${digits}`
}
