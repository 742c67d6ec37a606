// The one reader for what comes from outside. A page may send anything: plain conversion throws on
// `{"toString": 1}`, so only text, numbers and booleans are ever converted.
import { alone, cutText, inOneLine } from '../../engine/character/text.ts'
import { isRecord } from '../../engine/records.ts'

export { isRecord }

export type Untrusted = Record<string, unknown>

/** A record, or an empty one. A list is no record. */
export function record(value: unknown): Untrusted {
  return isRecord(value) ? value : {}
}

export function list(value: unknown): unknown[] {
  return Array.isArray(value) ? value : []
}

/** Text as it came, at most `length` code units; numbers and booleans in words; anything else is empty. */
export function text(value: unknown, length = Number.POSITIVE_INFINITY): string {
  if (typeof value === 'string')
    return value.length > length ? alone(value.slice(0, length)) : value
  if (typeof value === 'number' || typeof value === 'boolean') return String(value).slice(0, length)
  return ''
}

/** What somebody typed: it counts only when it came as text. */
export function typedText(value: unknown): string {
  return typeof value === 'string' ? value : ''
}

/** Trimmed first, then cut. */
export function trimmed(value: unknown, length = Number.POSITIVE_INFINITY): string {
  return alone(text(value).trim().slice(0, length))
}

/** A finite number, also when it came as text; anything else is null. */
export function number(value: unknown): number | null {
  if (typeof value === 'boolean') return value ? 1 : 0
  if (typeof value === 'string' && value.trim() === '') return null
  if (typeof value !== 'number' && typeof value !== 'string') return null
  const read = Number(value)
  return Number.isFinite(read) ? read : null
}

/** Rounded down and held to its bounds; the fallback when it is no number. */
export function wholeNumber(value: unknown, min: number, max: number, fallback: number): number {
  const read = number(value)
  return read === null ? fallback : clamp(Math.floor(read), min, max)
}

export function clamp(value: number, min: number, max: number): number {
  return Math.min(Math.max(value, min), max)
}

/** A map coordinate; what isn't a finite number lands in the middle. */
export function fraction(value: unknown): number {
  return typeof value === 'number' && Number.isFinite(value) ? clamp(value, 0, 1) : 0.5
}

/** What somebody or their game is called; empty when there is nothing to see of it. */
export function nameOf(value: unknown, length: number): string {
  const name = inOneLine(text(value)).trim()
  return /[^\p{Default_Ignorable_Code_Point}\s]/u.test(name) ? cutText(name, length) : ''
}

/** A label that others will read: cut, in one line, without angle brackets. */
export function plainText(value: unknown, length: number): string {
  return inOneLine(text(value, length)).replace(/[<>]/g, '')
}
