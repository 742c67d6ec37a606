// The pictures and tracks of relayed tables, and the pages that want them. The host's computer sends each but once for
// all who ask at about the same time, because its way up is narrow.
import type { Milliseconds } from '../../protocol/basics.ts'
import type { Asset, Host, PassingFile, Reader } from './host.ts'
import { giveUpAfter } from './line.ts'
import { drop } from './passing-files.ts'
import { pull, startFile } from './pull.ts'

/** How long a page waits while nothing of a file comes. */
const ASSET_WITHIN: Milliseconds = 15_000
/** For whoever loads a page anew, and for the next part of a track. */
const KEPT_FOR: Milliseconds = 10_000

export interface Wish {
  timeoutMs?: Milliseconds
  /** Says when the page has all of the file, or no longer wants it. Without it, that is as soon as the file is here. */
  gone?: AbortSignal
}

/** Null when the host has no such file, or sends none in time. */
export function fetchAsset(
  host: Host,
  path: string,
  { timeoutMs = ASSET_WITHIN, gone }: Wish = {},
): Promise<Asset | null> {
  if (gone?.aborted) return Promise.resolve(null)
  const file = host.files.get(path) ?? startFile(host, path)
  clearTimeout(file.quiet)
  return new Promise((resolve) => {
    const read: Reader = (asset) => {
      clearTimeout(late)
      resolve(asset)
      if (!asset || !gone) leave(host, file, read)
    }
    const late = giveUpAfter(host, timeoutMs, () => {
      // The file waits for room, while others are taken in.
      if (file.place?.waits) late.refresh()
      else read(null)
    })
    gone?.addEventListener('abort', () => read(null), { once: true })
    file.readers.add(read)
    if (file.asset) read(file.asset)
    else pull(host)
  })
}

function leave(host: Host, file: PassingFile, read: Reader): void {
  file.readers.delete(read)
  if (file.readers.size > 0) return
  clearTimeout(file.quiet)
  file.quiet = setTimeout(() => {
    const comes = [...host.asked.values()].some((question) => question.file === file)
    if (comes) file.quiet?.refresh()
    else drop(host, file)
  }, KEPT_FOR).unref()
}
