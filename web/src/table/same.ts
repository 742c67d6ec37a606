// Plain values as they come from the server, compared by what they hold.
import { isRecord } from '../../../engine/records.ts'

export function same(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true
  if (Array.isArray(a) && Array.isArray(b)) {
    return a.length === b.length && a.every((each, place) => same(each, b[place]))
  }
  if (!isRecord(a) || !isRecord(b)) return false
  const keys = Object.keys(a)
  return (
    keys.length === Object.keys(b).length &&
    keys.every((key) => Object.hasOwn(b, key) && same(a[key], b[key]))
  )
}

/**
 * The new value, but the old one wherever both hold the same: a row that nobody touched is still the very same row and
 * isn't drawn again. The new value is changed for it, and means the same as before.
 */
export function keepSame<T>(before: T, after: T): T {
  if (same(before, after)) return before
  if (isObject(before) && isObject(after)) {
    for (const [key, value] of Object.entries(after)) {
      Reflect.set(after, key, keepSame(Reflect.get(before, key), value))
    }
  }
  return after
}

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null
