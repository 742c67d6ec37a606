// Sees to it that the app runs once for each data folder.
import type { Server } from 'node:net'
import { lockFor, takeLock, type Word } from '../../ground/folder-lock.ts'

/** Answers what to close for the next copy to run, or null when another copy runs, which is then told. */
export async function onlyCopy(
  folder: string,
  heard: (word: Word) => void,
): Promise<Server | null> {
  const taken = await takeLock(lockFor(folder, 'app'), heard)
  return typeof taken === 'string' ? null : taken
}
