import { isRecord, keyed } from '../records.ts'

/** Deeper than any character goes. What an uncleaned one holds below that is shared, not walked. */
const MAX_LEVELS = 8

/** A copy that can be written to without touching the original, and whose maps have no special keys. */
export function copyDeep<T>(value: T, levels?: number): T
export function copyDeep(value: unknown, levels = MAX_LEVELS): unknown {
  if (levels === 0) return value
  if (Array.isArray(value)) return value.map((one) => copyDeep(one, levels - 1))
  if (!isRecord(value)) return value
  const copy = keyed<unknown>()
  for (const [key, inner] of Object.entries(value)) copy[key] = copyDeep(inner, levels - 1)
  return copy
}
