import type { Pack, RollMode } from '../types.ts'
import { textOf } from './text.ts'

/** Without a key, the pack's first mode. A pack may have none. */
export function findMode(pack: Pack, key: unknown): { mode: RollMode | null } | { error: string } {
  const wanted = textOf(key)
  if (pack.rollModes.length === 0 && wanted !== '') {
    return { error: `this system has no roll modes, so "${wanted}" can't be used` }
  }
  if (wanted === '') return { mode: pack.rollModes[0] ?? null }
  const mode = pack.rollModes.find((one) => one.key === wanted)
  return mode ? { mode } : { error: `no roll mode called "${wanted}"` }
}
