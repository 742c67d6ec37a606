import type { SealedRecords } from '../../ground/secrets/sealed-records.ts'

/** Puts a record in the place of another, or none. Answers how to take that back. */
export type Change<T> = (id: string, after: T | null) => () => void

/**
 * Changes a section of the forum, in memory and for its file. Whoever is told that their words couldn't be saved must
 * not find them there all the same, until a restart forgets them.
 */
export function changesTo<T extends object>(
  file: SealedRecords,
  section: string,
  records: Map<string, T>,
): Change<T> {
  /** What was taken back after others had built on it, with what it had replaced. */
  const unsaved = new WeakMap<T, T | null>()

  function put(id: string, record: T | null): void {
    if (record) {
      records.set(id, record)
      file.set(section, id, record)
    } else if (records.delete(id)) file.delete(section, id)
  }

  return (id, after) => {
    const before = records.get(id) ?? null
    put(id, after)
    return () => {
      if (after) unsaved.set(after, before)
      if ((records.get(id) ?? null) !== after) return
      let saved = before
      while (saved && unsaved.has(saved)) saved = unsaved.get(saved) ?? null
      put(id, saved)
    }
  }
}
