// A relayed player's page came from the public service, not from the GM's computer. This is the one door
// through which it gets that table's pictures and tracks.
import type { Express } from 'express'
import { addressKey } from '../../ground/http/addresses.ts'
import { text } from '../../ground/input/read.ts'
import { makeKeyLimiter } from '../../ground/limits/rate-limiter.ts'
import { isAssetPath } from '../../protocol/relay/asset-path.ts'
import type { Relay } from '../../service/relay/mount.ts'
import { sandboxed } from './sandboxed.ts'
import { sendBytes } from './send-bytes.ts'

/** Pictures and sound. Anything else, an SVG too, would be a page under the service's own name. */
const MEDIA_TYPE = /^(?:image|audio)\/(?!svg)[\w.+-]+$/i

export const makeAssetLimiter = () => makeKeyLimiter(60, 6)

export function mountRelayAssets(app: Express, relay: Pick<Relay, 'stats' | 'fetchAsset'>): void {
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
    const gone = new AbortController()
    response.once('close', () => gone.abort())
    const asset = await relay.fetchAsset(request.params.code, path, { gone: gone.signal })
    if (!asset) return say(404, 'Not found.')
    const { type, body } = asset
    if (!body) return say(502, 'The game sent something unreadable.')
    const mediaType = MEDIA_TYPE.test(type) ? type : 'application/octet-stream'
    sendBytes(request, sandboxed(response, mediaType, 'private, max-age=60'), body)
  })
}
