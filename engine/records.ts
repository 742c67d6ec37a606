// Records whose keys come from a pack or a player. A plain object would answer for names nobody
// wrote ("constructor") and treat "__proto__" as something else than a key.
import type { Keyed } from './types.ts'

/**
 * Inherits from an empty object that inherits nothing. It behaves like `Object.create(null)`, which
 * the language runtime keeps as a hash table from the start: twice as slow to fill and to read.
 */
class Bare<T> {
  [key: string]: T
}
Reflect.deleteProperty(Bare.prototype, 'constructor')
Object.setPrototypeOf(Bare.prototype, null)
Object.freeze(Bare.prototype)

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** An empty map in which no key is special. */
export function keyed<T>(): Keyed<T> {
  return new Bare<T>()
}

/** What the map itself holds under the key, never something it inherits. */
export function own<T>(map: Readonly<Record<string, T>>, key: string): T | undefined {
  return Object.hasOwn(map, key) ? map[key] : undefined
}
