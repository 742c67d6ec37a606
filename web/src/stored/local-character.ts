import type { Character } from '../../../engine/types.ts'
import { isRecord, readJson, store } from './storage.ts'

const key = (systemId: string) => `quorvell:character:${systemId}`

/** This browser's copy of the own character, one for each game system. */
export const localCharacter = {
  read(systemId: string): Record<string, unknown> | null {
    const stored = readJson(key(systemId))
    return isRecord(stored) ? stored : null
  },
  write(systemId: string, character: Character): void {
    store(key(systemId), JSON.stringify(character))
  },
}
