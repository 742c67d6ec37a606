import { env } from 'node:process'

const GUARDED = env.NODE_ENV !== 'production'

/**
 * Marks a record that many share as finished. While the program is developed and tested, whoever alters it in
 * place fails at that very line; at a player's table the promise is trusted, and costs nothing.
 */
export function frozen<T>(value: T): T {
  if (!GUARDED || typeof value !== 'object' || value === null || Object.isFrozen(value))
    return value
  Object.freeze(value)
  for (const part of Object.values(value)) frozen(part)
  return value
}
