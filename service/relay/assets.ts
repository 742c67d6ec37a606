// The pictures and tracks of relayed tables. The host's computer sends each but once for all who ask at the same
// time, because its way up is narrow.
import { setImmediate as nextTurn } from 'node:timers/promises'
import type { Milliseconds } from '../../protocol/basics.ts'
import {
  type AssetResponse,
  assetRequest,
  validAssetResponse,
} from '../../protocol/relay/asset-frames.ts'
import { MAX_FRAME_BYTES } from '../../protocol/relay/frames.ts'
import { parse } from '../../protocol/relay/message.ts'
import type { Asset, AssetWaiter, Host } from './host.ts'
import { giveUpAfter, sendWhole } from './line.ts'

/** How long a page waits while nothing of a file comes. */
export const ASSET_WITHIN: Milliseconds = 15_000
/** A file that takes longer still serves whoever asks for it meanwhile. */
const ON_ITS_WAY: Milliseconds = 5 * 60_000

/** What comes before the file in its frame. */
const BODY = '"body":"'
/** Characters that are decoded at once: few, so that no table waits for it. A multiple of four, as base64 is read. */
const PIECE = 512 * 1024

let lastKey = 0

/** Null when the host has no such file, or sends none in time. */
export function fetchAsset(
  host: Host,
  path: string,
  timeoutMs: Milliseconds = ASSET_WITHIN,
): Promise<Asset | null> {
  const waiter = waiterFor(host, path)
  if (!waiter) return Promise.resolve(null)
  return new Promise((resolve) => {
    const read = (asset: Asset | null) => {
      clearTimeout(late)
      waiter.readers.delete(read)
      resolve(asset)
    }
    const late = giveUpAfter(host, timeoutMs, () => read(null))
    waiter.readers.add(read)
  })
}

function waiterFor(host: Host, path: string): AssetWaiter | null {
  for (const waiter of host.assetWaiters.values()) if (waiter.path === path) return waiter
  const key = ++lastKey
  if (!sendWhole(host, assetRequest(key, path))) return null
  const waiter: AssetWaiter = { path, readers: new Set() }
  host.assetWaiters.set(key, waiter)
  giveUpAfter(host, ON_ITS_WAY, () => host.assetWaiters.delete(key))
  return waiter
}

/** Nothing more comes from this host. */
export function endAssets({ assetWaiters }: Host): void {
  for (const waiter of assetWaiters.values()) hand(waiter, null)
  assetWaiters.clear()
}

function hand({ readers }: AssetWaiter, asset: Asset | null): void {
  for (const read of [...readers]) read(asset)
}

export async function takeAsset(host: Host, frame: AssetResponse, file?: Buffer): Promise<void> {
  host.lastFile = Date.now()
  const waiter = host.assetWaiters.get(frame.k)
  host.assetWaiters.delete(frame.k)
  if (!waiter) return
  const body = frame.ok ? await fromBase64(file ?? Buffer.from(frame.body)) : null
  hand(waiter, frame.ok ? { type: frame.type, body } : null)
}

/** A message that is too large for any other frame. The file is taken out first, or reading it would stop every table. */
export function takeLargeAsset(host: Host, message: Buffer): void {
  const start = message.indexOf(BODY) + BODY.length
  const end = message.indexOf('"', start)
  const rest = Buffer.concat([message.subarray(0, start), message.subarray(end)])
  if (start < BODY.length || end < 0 || rest.length > MAX_FRAME_BYTES) return
  const frame = parse(rest)
  if (validAssetResponse(frame)) void takeAsset(host, frame, message.subarray(start, end))
}

/** Null for what isn't base64: the decoder itself leaves out what it can't read. */
async function fromBase64(text: Buffer): Promise<Buffer | null> {
  const padding = text.subarray(-2).toString('latin1').split('=').length - 1
  const bytes = Buffer.allocUnsafe(Math.floor(((text.length - padding) * 3) / 4))
  let size = 0
  for (let at = 0; at < text.length; at += PIECE) {
    if (at > 0) await nextTurn()
    size += bytes.write(text.toString('latin1', at, at + PIECE), size, 'base64')
  }
  return size === bytes.length ? bytes : null
}
