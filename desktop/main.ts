// One copy of the app, whichever boot has chosen. Nothing is waited for here: boot takes it that a copy has started
// once this file is loaded, also when another copy runs already and this one is about to end.
import { readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { PROGRAM_FOLDER } from '../ground/files/program-folder.ts'
import { VERSION } from '../ground/files/program-version.ts'
import { record, text } from '../ground/input/read.ts'
import { reasonOf } from '../ground/input/reason.ts'
import { startApp } from './app.ts'
import { type Running, runningCopy } from './running.ts'
import { makeChromiumShell } from './shell/chromium.ts'
import { system } from './shell/system/system.ts'
import { giveUpOn } from './update/version-record.ts'

const scripts = dirname(fileURLToPath(import.meta.url))
const installed = { dir: PROGRAM_FOLDER, version: VERSION, desktop: scripts }
const running: Running = runningCopy() ?? { ...installed, kind: 'shipped', why: null, installed }

/** Only an installer writes one down. */
const manifest = readFileSync(join(running.installed.dir, 'package.json'), 'utf8')
const installerVersion = text(record(JSON.parse(manifest)).installerVersion) || null

const shell = makeChromiumShell({
  name: 'Quorvell',
  version: running.installed.version,
  packaged: installerVersion !== null,
})

try {
  // Or Windows couldn't remove the app's folder while something runs that the app has started.
  process.chdir(homedir())
} catch {
  // It runs anywhere.
}

// Whoever read these lines may be gone, such as a terminal.
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {})

startApp(shell, { running, installerVersion, scripts }).catch(async (fault) => {
  console.error(`\n  ${reasonOf(fault)}\n`)
  const canDraw = await shell.ready().then(
    () => true,
    () => false,
  )
  // It would fail at every start, and nobody could reach an update that mends it.
  if (!canDraw) await system.notify('Quorvell didn’t open', reasonOf(fault))
  else if (running.kind === 'downloaded') {
    giveUpOn(running.version)
    shell.relaunch()
  }
  shell.exit(1)
})
