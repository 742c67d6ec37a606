// Closes the app that runs, as somebody who closes its windows does, so that every game is saved. Whoever replaces or
// removes the program on Windows starts this first, and must wait for it: a program that runs can't be touched there.
import { join } from 'node:path'
import { callHolder, lockFor } from '../ground/folder-lock.ts'
import type { Milliseconds } from '../protocol/index.ts'
import { appDataFolder } from './app-data.ts'

const PATIENCE_MS: Milliseconds = 60_000

// By then somebody is still being asked about unsaved changes, and their server must stay to save them.
setTimeout(() => process.exit(), PATIENCE_MS).unref()

// The games are still open where an app that crashed has left its server.
for (const open of ['app', 'games']) {
  await callHolder(lockFor(join(appDataFolder(), 'Quorvell'), open), 'close', PATIENCE_MS)
}
