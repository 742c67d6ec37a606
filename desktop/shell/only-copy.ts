// Sees to it that the app runs once for each data folder.
import type { Server } from 'node:net'
import { callLine, holdLine, lineFor, type Word } from '../../ground/line.ts'
import type { Milliseconds } from '../../protocol/basics.ts'

const PATIENCE_MS: Milliseconds = 3000

/** Answers what to close for the next copy to run, or null when another copy runs, which is then told. */
export async function onlyCopy(
  folder: string,
  heard: (word: Word) => void,
): Promise<Server | null> {
  const line = lineFor(folder, 'app')
  for (;;) {
    if ((await callLine(line, 'show', PATIENCE_MS)) !== null) return null
    const server = await holdLine(line, heard)
    // Else another copy has just been quicker.
    if (server) return server
  }
}
