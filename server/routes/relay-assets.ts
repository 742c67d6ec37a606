// A relayed player's page came from the public service, not from the GM's computer. This is the one door
// through which it gets that table's pictures and tracks.
import type { Express } from 'express'
import { addressKey } from '../../ground/http/addresses.ts'
import { text } from '../../ground/input/read.ts'
import { makeKeyLimiter } from '../../ground/limits/rate-limiter.ts'
import type { Milliseconds } from '../../protocol/basics.ts'
import { isAssetPath } from '../../protocol/relay/asset-path.ts'
import type { Relay } from '../../service/relay/mount.ts'
import { sandboxed } from './sandboxed.ts'
import { sendBytes } from './send-bytes.ts'

const MEDIA_TYPE = /^[\w.+-]+\/[\w.+-]+(?:;[ -~]*)?$/

/** Tracks in memory, and for how long. */
const MOST_KEPT = 5
const KEPT_FOR: Milliseconds = 10_000

export const makeAssetLimiter = () => makeKeyLimiter(60, 6)

export function mountRelayAssets(app: Express, relay: Pick<Relay, 'stats' | 'fetchAsset'>): void {
  const assetProxyAllowed = makeAssetLimiter()
  const fetchTrack = keepingTracks(relay.fetchAsset)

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
    const code = request.params.code.toUpperCase()
    const fetchAsset = request.headers.range ? fetchTrack : relay.fetchAsset
    const asset = await fetchAsset(code, path)
    if (!asset) return say(404, 'Not found.')
    const { type, body } = asset
    if (!body) return say(502, 'The game sent something unreadable.')
    const mediaType = MEDIA_TYPE.test(type) ? type : 'application/octet-stream'
    sendBytes(request, sandboxed(response, mediaType, 'private, max-age=60'), body)
  })
}

/** A track is asked for part by part, and must not cross the narrow way up from the GM's computer for each of them. */
function keepingTracks(fetchAsset: Relay['fetchAsset']) {
  const kept = new Map<string, ReturnType<Relay['fetchAsset']>>()
  return (code: string, path: string) => {
    const key = `${code} ${path}`
    const known = kept.get(key)
    if (known) return known
    const track = fetchAsset(code, path)
    kept.set(key, track)
    const [oldest] = kept.keys()
    if (kept.size > MOST_KEPT && oldest) kept.delete(oldest)
    const forget = () => {
      if (kept.get(key) === track) kept.delete(key)
    }
    track.then((asset) => setTimeout(forget, asset ? KEPT_FOR : 0).unref(), forget)
    return track
  }
}
