import { text } from '../../ground/input/read.ts'
import { isNewer } from '../../ground/versions.ts'
import type { Milliseconds } from '../../protocol/index.ts'
import type { OpenedTable, Refused } from '../bridge-contract.ts'
import { askStatus } from './find-server.ts'

export const PATIENCE_MS: Milliseconds = 8000

/** Opens somebody's game, unless its host is known to run a version that ours can't play with. */
export async function openTable(
  asked: string,
  ours: string,
  open: (url: string) => Promise<void>,
): Promise<OpenedTable> {
  const address = asked.trim()
  if (!/^https?:\/\//i.test(address)) {
    return { ok: false, error: 'Address must start with http:// or https://' }
  }
  const { url, version } = await look(address)
  const fit = canJoin(ours, version)
  if (!fit.ok) return { ...fit, versionMismatch: true }
  await open(url)
  return { ok: true }
}

/** Whoever doesn't answer may still be there, and the window says it better. */
async function look(address: string): Promise<{ url: string; version: string }> {
  if (!URL.canParse(address)) return { url: address, version: '' }
  const url = new URL(address)
  const found = await askStatus(url.origin, PATIENCE_MS)
  if (found || url.protocol !== 'https:' || !url.port) {
    return { url: address, version: text(found?.version) }
  }
  // A game server in the same network speaks http, and nobody types that.
  const near = new URL(url.href.replace(/^https/, 'http'))
  const answer = await askStatus(near.origin, PATIENCE_MS)
  return answer ? { url: near.href, version: text(answer.version) } : { url: address, version: '' }
}

/** Players and host need the same first two numbers of their versions; the third may differ. */
export function canJoin(
  ours: string,
  theirs: string | null | undefined,
): { ok: true } | (Refused & { ours: string; theirs: string }) {
  if (!theirs || series(ours) === series(theirs)) return { ok: true }
  const error = isNewer(theirs, ours)
    ? `That game is running Quorvell ${theirs} and you have ${ours}. Update to join it.`
    : `That game is running Quorvell ${theirs}, older than your ${ours}. Ask whoever is hosting to update.`
  return { ok: false, ours, theirs, error }
}

export function series(version: string): string {
  return version.split('.').slice(0, 2).join('.')
}
