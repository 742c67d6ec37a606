// Fetches a table's pictures and tracks for relayed players from the game server on this computer.
import { get, type IncomingMessage } from 'node:http'
import type { WebSocket } from 'ws'
import { reasonOf } from '../../ground/input/reason.ts'
import type { Milliseconds } from '../../protocol/basics.ts'
import {
  type AssetRequest,
  assetResponse,
  encodeAssetResponse,
  MAX_ASSET_BYTES,
} from '../../protocol/relay/asset-frames.ts'
import { isAssetPath } from '../../protocol/relay/asset-path.ts'

const IDLE_MS: Milliseconds = 10_000
/** A service that asks for whole files never has much to take in at once. */
const FRAGMENT = 128 * 1024

type Asset = { ok: true; type: string; body: Buffer } | { ok: false; error: string }

const failed = (error: string): Asset => ({ ok: false, error })

/** One answer after the other: what else the table has to say passes between them. */
export function makeAssets(local: string, line: WebSocket) {
  let last: Promise<void> = Promise.resolve()
  /** The file of which a piece was sent, until its last one was. */
  let open: { path: string; asset: Asset } | null = null

  async function find({ path, from, size }: AssetRequest): Promise<Asset & { of?: number }> {
    if (from === undefined || size === undefined) return fetchAsset(local, path)
    const asset = open?.path === path ? open.asset : await fetchAsset(local, path)
    if (!asset.ok) return asset
    const of = asset.body.length
    open = from + size < of ? { path, asset } : null
    return { ...asset, body: asset.body.subarray(from, from + size), of }
  }

  return {
    answer(request: AssetRequest): void {
      last = last.then(async () => {
        if (line.readyState !== line.OPEN) return
        const text =
          encode(request.k, await find(request)) ?? encode(request.k, failed('too large to relay'))
        if (text !== null) await sendInFragments(line, text)
      })
    },
  }
}

function encode(k: number, asset: Asset & { of?: number }): string | null {
  const whole = asset.ok ? { ...asset, body: asset.body.toString('base64') } : asset
  return encodeAssetResponse(assetResponse(k, whole))
}

/** Resolves once all of it has left, or never will. */
function sendInFragments(line: WebSocket, text: string): Promise<void> {
  return new Promise((resolve) => {
    if (line.readyState !== line.OPEN) return resolve()
    // All at once: nothing may be sent between the fragments of one message.
    for (let at = 0; at < text.length; at += FRAGMENT) {
      const fin = at + FRAGMENT >= text.length
      // Compressed, it would push out of memory the last view of the table, beside which the next one is small.
      line.send(text.slice(at, at + FRAGMENT), { fin, compress: false }, () => fin && resolve())
    }
  })
}

async function fetchAsset(local: string, path: string): Promise<Asset> {
  if (!isAssetPath(path)) return failed('not a picture or a track')
  try {
    const response = await request(local + path)
    const pieces: Buffer[] = []
    let size = 0
    for await (const piece of response) {
      size += piece.length
      // Leaving ends the request.
      if (size > MAX_ASSET_BYTES) return failed('too large to relay')
      pieces.push(piece)
    }
    if (response.statusCode !== 200) return failed(`the game said ${response.statusCode}`)
    const type = response.headers['content-type'] ?? ''
    return { ok: true, type, body: Buffer.concat(pieces) }
  } catch (fault) {
    return failed(`couldn’t reach the game (${reasonOf(fault)})`)
  }
}

function request(url: string): Promise<IncomingMessage> {
  return new Promise((resolve, reject) => {
    let answer: IncomingMessage | null = null
    const sent = get(url, { timeout: IDLE_MS }, (response) => {
      answer = response
      resolve(response)
    })
    // Also halfway through the file.
    sent.on('timeout', () => (answer ?? sent).destroy(new Error('timed out')))
    sent.on('error', reject)
  })
}
