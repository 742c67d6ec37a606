// Records whose keys come from a pack or a player. A plain object would answer for names nobody
// wrote ("constructor") and treat "__proto__" as something else than a key.
import type { Keyed } from './types.ts'

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** An empty map in which no key is special. */
export function keyed<T>(): Keyed<T> {
  const map: Keyed<T> = Object.create(null)
  return map
}

/** What the map itself holds under the key, never something it inherits. */
export function own<T>(map: Readonly<Record<string, T>>, key: string): T | undefined {
  return Object.hasOwn(map, key) ? map[key] : undefined
}
