// Closes the app that runs, as somebody who closes its windows does, so that every game is saved. Whoever replaces or
// removes the program on Windows starts this first, and must wait for it: a program that runs can't be touched there.
import { join } from 'node:path'
import { callLine, holdLine, lineFor } from '../ground/line.ts'
import type { Milliseconds } from '../protocol/index.ts'
import { appDataFolder } from './app-data.ts'

/** Somebody may be asked about unsaved changes. */
const PATIENCE_MS: Milliseconds = 60_000

// The games are still open where an app that crashed has left its server.
for (const open of ['app', 'games']) {
  const line = lineFor(join(appDataFolder(), 'Quorvell'), open)
  await callLine(line, 'close', PATIENCE_MS)
  const free = await holdLine(line, () => {})
  // Somebody is still being asked, and needs the server to save those changes.
  if (!free) break
  free.close()
}
