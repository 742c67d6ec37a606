// Puts a downloaded version beside the running copy, which is never written over; boot finds it at the next start. The
// service is believed nothing that it can't prove: a file counts by its hash, and a payload by the signature over what
// it says of itself.
import { mkdirSync, readdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { whenFree } from '../../ground/files/held.ts'
import { text, type Untrusted } from '../../ground/input/read.ts'
import { reasonOf } from '../../ground/input/reason.ts'
import { unpack, unpackTo, verifyFolder } from '../../ground/payload.ts'
import { isNewer } from '../../ground/versions.ts'
import { type Refused, refused, type UpdateOffer } from '../bridge-contract.ts'
import { download, type OnProgress } from './download.ts'
import { verify } from './signing.ts'
import { TRUSTED_KEYS, type TrustedKey } from './trusted-keys.ts'
import type { Versions } from './version-record.ts'

interface Options {
  onProgress?: OnProgress
  trustedKeys?: readonly TrustedKey[]
}

/** It becomes the name of a folder. */
const VERSION = /^\d+(\.\d+)*$/

/**
 * Every step before the last leaves the app as it was, and the last one throws when the record can't be written. The
 * offer's `current` must be the version that really runs.
 */
export async function applyPayload(
  offer: UpdateOffer | null,
  versionsFolder: string,
  { readState, writeState }: Versions,
  { onProgress, trustedKeys = TRUSTED_KEYS }: Options = {},
): Promise<{ ok: true; version: string; folder: string } | Refused> {
  if (offer?.needsShell) {
    return refused(
      `Version ${offer.latest} needs a newer app than this one, so it has to come as an installer. Use the Download button.`,
    )
  }
  if (!offer?.url || !offer.sha256) return refused('Nothing to download.')

  const applied = (version: string) =>
    ({ ok: true, version, folder: join(versionsFolder, version) }) as const
  /** Applied before, and not started yet. To touch its folder again could only harm it. */
  const isWaiting = (version: string) =>
    readState().current === version && isWhole(applied(version).folder, trustedKeys)
  if (offer.latest && isWaiting(offer.latest)) return applied(offer.latest)

  const fetched = await download(offer, onProgress)
  if (!fetched.ok) return fetched
  let header: Untrusted
  try {
    header = unpack(fetched.bytes).header
  } catch (fault) {
    return refused(`That update couldn’t be read (${reasonOf(fault)}).`)
  }
  const signed = verify(header, trustedKeys)
  if (!signed.ok) {
    return refused(
      `That update was refused: ${signed.error}. Nothing was changed. It may not have come from Quorvell.`,
    )
  }
  // The offer could name any folder, or pass off an old version as a new one. The header is signed.
  const version = text(header.version)
  if (!VERSION.test(version) || !isNewer(version, offer.current)) {
    return refused(
      'That update was refused: it isn’t newer than the version you have. Nothing was changed.',
    )
  }
  if (isWaiting(version)) return applied(version)

  const { folder } = applied(version)
  try {
    rmSync(folder, { recursive: true, force: true })
    mkdirSync(versionsFolder, { recursive: true })
    await unpackTo(fetched.bytes, folder)
  } catch (fault) {
    removeLeftovers(folder)
    return refused(`That update couldn’t be unpacked (${reasonOf(fault)}).`)
  }
  const bad = readState().bad.filter((other) => other !== version)
  await whenFree(() => writeState({ current: version, trying: null, bad }))
  return applied(version)
}

/** Removes every other version. What can't be removed now is left for the next start. */
export function keepOnly(
  versionsFolder: string,
  names: readonly (string | null | undefined)[],
): { removed: string[]; failed: string[] } {
  const removed: string[] = []
  const failed: string[] = []
  for (const name of namesIn(versionsFolder)) {
    if (names.includes(name)) continue
    try {
      rmSync(join(versionsFolder, name), { recursive: true, maxRetries: 3, retryDelay: 200 })
      removed.push(name)
    } catch {
      failed.push(name)
    }
  }
  return { removed, failed }
}

function isWhole(folder: string, trustedKeys: readonly TrustedKey[]): boolean {
  const unpacked = verifyFolder(folder)
  return unpacked.ok && verify(unpacked.header, trustedKeys).ok
}

function removeLeftovers(folder: string): void {
  try {
    rmSync(folder, { recursive: true, force: true })
  } catch {
    // The next start tidies up.
  }
}

function namesIn(folder: string): string[] {
  try {
    return readdirSync(folder)
  } catch {
    return []
  }
}
