// Asks at every start whether the downloaded version that runs is still the one that was signed. It guards against
// changes that must outlive a restart, such as a spoilt copy that is passed on. The installed copy is the operating
// system's business.
import { renameSync } from 'node:fs'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { record } from '../../ground/input/read.ts'
import { allFitting, isText, shape } from '../../ground/input/shape.ts'
import { verifyFolder } from '../../ground/payload.ts'
import type { RunningCopy } from '../running.ts'
import { verify } from './signing.ts'
import { TRUSTED_KEYS, type TrustedKey } from './trusted-keys.ts'
import type { Versions } from './version-record.ts'

type Checked =
  { ok: true; skipped?: true } | { ok: false; version: string; error: string; movedTo: string }

const isTrustedKey = shape<TrustedKey>({ id: isText, added: isText, publicKey: isText })

/**
 * The keys of the installed copy, which nobody reaches by changing a downloaded one; `installedDesktop` is where its
 * boot lies. One from before updates were signed has none, and then the running copy's own must do.
 */
export async function trustedKeysFor(installedDesktop?: string): Promise<readonly TrustedKey[]> {
  if (!installedDesktop) return TRUSTED_KEYS
  try {
    const file = join(installedDesktop, 'trusted-keys.js')
    const theirs: unknown = await import(pathToFileURL(file).href)
    const keys = allFitting(record(theirs).TRUSTED_KEYS, isTrustedKey)
    return keys.length > 0 ? keys : TRUSTED_KEYS
  } catch {
    return TRUSTED_KEYS
  }
}

/**
 * A copy that fails is set aside, and may come again as a fresh download: the app has to open anew, which brings up
 * the installed copy. Never throws.
 */
export function checkRunning(
  running: RunningCopy | null,
  trustedKeys: readonly TrustedKey[],
  { readState, writeState }: Versions,
  now = new Date(),
): Checked {
  if (running?.kind !== 'downloaded' || !running.dir) return { ok: true, skipped: true }
  const { dir, version } = running
  const folder = verifyFolder(dir)
  // Another program has a file that the start has just read.
  if (!folder.ok && folder.held) return { ok: true, skipped: true }
  const checked = folder.ok ? verify(folder.header, trustedKeys) : folder
  if (checked.ok) return { ok: true }

  const movedTo = `${dir}.tampered-${now.toISOString().replace(/[:.]/g, '-')}`
  try {
    renameSync(dir, movedTo)
  } catch {
    // Something holds a file open. The record is what counts.
  }
  try {
    const { current, bad } = readState()
    writeState({ current: current === version ? null : current, trying: null, bad })
  } catch {
    // Without its folder the version can't run again either.
  }
  return { ok: false, version, error: checked.error, movedTo }
}
