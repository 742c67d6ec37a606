import { readFileSync } from 'node:fs'
import { record, type Untrusted } from '../input/read.ts'
import { isThere } from './is-there.ts'

/**
 * What an operator wrote into a settings file; null where there is none. Such files hold passwords, and the
 * reason why one can't be read repeats nothing of it.
 */
export function readSettings(file: string): Untrusted | null {
  if (!isThere(file)) return null
  const written = readFileSync(file, 'utf8')
  try {
    return record(JSON.parse(written))
  } catch {
    throw new Error('it isn’t valid JSON')
  }
}
