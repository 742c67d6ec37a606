// The first code of the app: it decides which copy of it runs, and loads that. The installed copy is the floor.
// Whatever is wrong with a downloaded version, somebody who opens Quorvell gets Quorvell.
import { existsSync, realpathSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { whenFree } from '../ground/files/held.ts'
import { PROGRAM_FOLDER } from '../ground/files/program-folder.ts'
import { VERSION } from '../ground/files/program-version.ts'
import { reasonOf } from '../ground/input/reason.ts'
import { verifyFolder } from '../ground/payload.ts'
import { isNewer } from '../ground/versions.ts'
import { type RunningCopy, recordRunning } from './running.ts'
import { verify } from './update/signing.ts'
import { TRUSTED_KEYS } from './update/trusted-keys.ts'
import {
  giveUpOn,
  readState,
  type VersionRecord,
  versionsDir,
  withVersion,
  writeState,
} from './update/version-record.ts'

export { isNewer as newer } from '../ground/versions.ts'
export { home, readState, stateFile, versionsDir, writeState } from './update/version-record.ts'

const THIS_FILE = fileURLToPath(import.meta.url)

export function choose({ trustedKeys = TRUSTED_KEYS } = {}): RunningCopy {
  let state: VersionRecord
  try {
    state = withoutFailedStart(readState())
  } catch {
    return installed('the version record could not be written')
  }
  const { current, bad } = state
  // A newer program that was installed over an older download is what this person wants to run.
  if (current === null || bad.includes(current) || !isNewer(current, VERSION)) return installed()

  const dir = join(versionsDir(), current)
  const folder = verifyFolder(dir)
  if (!folder.ok && folder.held) {
    return installed(
      `another program holds a file of version ${current}, so the installed one is running`,
    )
  }
  if (!folder.ok) return insteadOf(current, `was damaged (${folder.error})`)
  const signed = verify(folder.header, trustedKeys)
  if (!signed.ok) return insteadOf(current, `was refused (${signed.error})`)
  return { kind: 'downloaded', dir, version: current, why: null }
}

export async function start(): Promise<void> {
  const chosen = choose()
  const why = chosen.kind === 'downloaded' ? await run(chosen) : chosen.why
  if (chosen.kind === 'downloaded' && why === null) return
  handOver(installed(why))
  await import(new URL(THIS_FILE.endsWith('.ts') ? './main.ts' : './main.js', import.meta.url).href)
}

/** Null once the copy has been loaded; else why it can't run. */
async function run(copy: RunningCopy): Promise<string | null> {
  const { version, dir } = copy
  const failed = (fault: unknown) => {
    return `version ${version} wouldn’t start (${reasonOf(fault)}), so the installed one is running`
  }
  try {
    // Before it is loaded: a version that takes the whole process down leaves this behind.
    await whenFree(() => writeState({ ...readState(), trying: version, triedBy: process.pid }))
  } catch (fault) {
    return failed(fault)
  }
  // It asks for this while it is being loaded, to know which versions it may tidy away.
  handOver(copy)
  try {
    await import(pathToFileURL(join(dir, 'desktop', 'main.js')).href)
  } catch (fault) {
    giveUpOn(version)
    return failed(fault)
  }
  try {
    await whenFree(() => writeState({ ...readState(), trying: null }))
  } catch (fault) {
    console.error(`  Could not note down that version ${version} has started: ${reasonOf(fault)}`)
  }
  return null
}

function installed(why: string | null = null): RunningCopy {
  return { kind: 'shipped', dir: PROGRAM_FOLDER, version: VERSION, why }
}

function insteadOf(version: string, fault: string): RunningCopy {
  giveUpOn(version)
  return installed(`version ${version} ${fault}, so the installed one is running`)
}

/** A start that never reported success makes its version a bad one. */
function withoutFailedStart(state: VersionRecord): VersionRecord {
  const { current, trying, bad, triedBy } = state
  // Somebody pressed twice, and the other app is still being loaded.
  if (trying === null || (triedBy !== undefined && isAnotherAlive(triedBy))) return state
  writeState({
    current: current === trying ? null : current,
    trying: null,
    bad: withVersion(bad, trying),
  })
  return readState()
}

function isAnotherAlive(pid: number): boolean {
  if (pid === process.pid) return false
  try {
    return process.kill(pid, 0)
  } catch {
    return false
  }
}

function handOver(copy: RunningCopy): void {
  const boot = { dir: PROGRAM_FOLDER, version: VERSION, desktop: dirname(THIS_FILE) }
  recordRunning({ ...copy, installed: boot })
}

// Whoever imports this file for its functions starts nothing.
const [, started = ''] = process.argv
if (existsSync(started) && realpathSync(started) === THIS_FILE) await start()
