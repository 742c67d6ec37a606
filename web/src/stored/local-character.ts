import { isRecord } from '../../../engine/records.ts'
import type { Character } from '../../../engine/types.ts'
import { forget, readJson, store } from './storage.ts'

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

/** What somebody typed and the server may not have. */
export interface Unsaved {
  typed: Character
  /** What the server last said that it has, then what it may have taken since. */
  known: Character[]
  /** A whole new character, whose pools the server fills. */
  fresh: boolean
}

const unsavedKey = (seat: string) => `quorvell:unsaved:${seat}`

/** Kept for one seat at one table: another game with the same rules has another character. */
export const unsavedCharacter = {
  read(seat: string): Unsaved | null {
    const stored = readJson(unsavedKey(seat))
    if (!isRecord(stored) || !Array.isArray(stored.known)) return null
    const { typed, known, fresh } = stored
    return isCharacter(typed) && known.length > 0 && known.every(isCharacter)
      ? { typed, known, fresh: fresh === true }
      : null
  },
  keep(seat: string, unsaved: Unsaved | null): void {
    if (unsaved) store(unsavedKey(seat), JSON.stringify(unsaved))
    else forget(unsavedKey(seat))
  },
}

const PARTS = ['fields', 'attributes', 'skills', 'resources', 'lists']

const isCharacter = (value: unknown): value is Character =>
  isRecord(value) && typeof value.name === 'string' && PARTS.every((part) => isRecord(value[part]))
