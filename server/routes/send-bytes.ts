import type { Request, Response } from 'express'

/** Sends bytes, or the part of them that was asked for, as players of music do who go to a place in a track. */
export function sendBytes(request: Request, response: Response, bytes: Buffer): void {
  response.set('Accept-Ranges', 'bytes')
  const ranges = request.range(bytes.length)
  if (ranges === -1) {
    response.status(416).set('Content-Range', `bytes */${bytes.length}`).end()
    return
  }
  const [range, another] = Array.isArray(ranges) && ranges.type === 'bytes' ? ranges : []
  let part = bytes
  if (range && !another) {
    const { start, end } = range
    response.status(206).set('Content-Range', `bytes ${start}-${end}/${bytes.length}`)
    part = bytes.subarray(start, end + 1)
  }
  // Not through `send`, which would work out a fingerprint of every large track.
  response.set('Content-Length', `${part.length}`).end(part)
}
