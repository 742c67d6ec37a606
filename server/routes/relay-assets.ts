// A relayed player's page came from the public service, not from the GM's computer. This is the one door
// through which it gets that table's pictures and tracks.
import type { Express } from 'express'
import { addressKey } from '../../ground/http/addresses.ts'
import { text } from '../../ground/input/read.ts'
import { makeKeyLimiter } from '../../ground/limits/rate-limiter.ts'
import type { Relay } from '../../service/relay/service.ts'
import { sandboxed } from './sandboxed.ts'

const ASSET_PROXY_PATH = /^\/api\/tables\/[^/]+\/(?:image|music)\/[^/]+$/

/** Whether a path is one of a table's files and stays so when it is read as an address. */
export function isAssetPath(path: string): boolean {
  if (!ASSET_PROXY_PATH.test(path)) return false
  try {
    const url = new URL(path, 'http://host')
    return url.pathname === path && url.search === '' && url.hash === '' && url.host === 'host'
  } catch {
    return false
  }
}

export const makeAssetLimiter = () => makeKeyLimiter(60, 6)

export function mountRelayAssets(app: Express, relay: Relay): void {
  const assetProxyAllowed = makeAssetLimiter()

  app.get('/api/relay/stats', (_request, response) => {
    response.set('Cache-Control', 'no-store').json(relay.stats())
  })

  app.get('/relay/:code/asset', async (request, response) => {
    const say = (status: number, words: string) => {
      response.status(status).type('text').send(words)
    }
    if (!assetProxyAllowed(addressKey(request))) return say(429, 'Slow down a little.')
    const path = text(request.query.path)
    if (!isAssetPath(path)) return say(400, 'Not a picture or a track.')
    const asset = await relay.fetchAsset(request.params.code.toUpperCase(), path)
    if (!asset) return say(404, 'Not found.')
    const { type, body } = asset
    const bytes = type && body ? fromBase64(body) : Buffer.alloc(0)
    if (!bytes) return say(502, 'The game sent something unreadable.')
    sandboxed(response, type || 'application/octet-stream', 'private, max-age=60').send(bytes)
  })
}

function fromBase64(body: unknown): Buffer | null {
  if (typeof body !== 'string' || !/^[A-Za-z0-9+/\s]*={0,2}\s*$/.test(body)) return null
  return Buffer.from(body, 'base64')
}
