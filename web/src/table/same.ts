import { same } from '../../../engine/same.ts'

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
