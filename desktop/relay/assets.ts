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
/** In pieces, so that the service never has much to take in at once. */
const PIECE = 128 * 1024

type Asset = Parameters<typeof assetResponse>[1]

const failed = (error: string): Asset => ({ ok: false, error })

/** One file after the other: what else the table has to say passes between them. */
export function makeAssets(local: string, line: WebSocket) {
  let last: Promise<void> = Promise.resolve()
  return {
    answer({ k, path }: AssetRequest): void {
      last = last.then(async () => {
        if (line.readyState !== line.OPEN) return
        const asset = await fetchAsset(local, path)
        const text =
          encodeAssetResponse(assetResponse(k, asset)) ??
          encodeAssetResponse(assetResponse(k, failed('too large to relay')))
        if (text !== null) await sendInPieces(line, text)
      })
    },
  }
}

/** Resolves once all of it has left, or never will. */
function sendInPieces(line: WebSocket, text: string): Promise<void> {
  return new Promise((resolve) => {
    if (line.readyState !== line.OPEN) return resolve()
    // All at once: nothing may be sent between the pieces of one message.
    for (let at = 0; at < text.length; at += PIECE) {
      const fin = at + PIECE >= text.length
      // Pictures and music are packed already.
      line.send(text.slice(at, at + PIECE), { fin, compress: false }, () => fin && resolve())
    }
  })
}

export async function fetchAsset(local: string, path: string): Promise<Asset> {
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
    return { ok: true, type, body: Buffer.concat(pieces).toString('base64') }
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
