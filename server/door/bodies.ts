import type { IncomingMessage, Server } from 'node:http'
import { addressOf } from './request-turns.ts'

/** Of all that is on its way to this server, in bytes: it is kept in memory until it is whole. */
const MOST_ON_THE_WAY = 256 * 1024 * 1024

interface Body {
  request: IncomingMessage
  address: string
  size: number
}

/** Ends uploads while all of them together take too much memory: the quietest of whoever sends the most. */
export function boundBodies(server: Server, most = MOST_ON_THE_WAY): void {
  /** Whoever brought something last stands last. */
  const bodies = new Set<Body>()
  let all = 0

  function forget(body: Body): void {
    if (bodies.delete(body)) all -= body.size
  }

  function count(request: IncomingMessage): void {
    const body: Body = { request, address: addressOf(request), size: 0 }
    request.on('data', ({ length }: Buffer) => {
      forget(body)
      body.size += length
      all += body.size
      bodies.add(body)
      if (all > most) endOne()
    })
    request.once('close', () => forget(body))
  }

  function endOne(): void {
    const sizes = new Map<string, number>()
    for (const { address, size } of bodies) sizes.set(address, (sizes.get(address) ?? 0) + size)
    const largest = Math.max(...sizes.values())
    for (const body of bodies) {
      if (sizes.get(body.address) !== largest) continue
      forget(body)
      body.request.destroy()
      return
    }
  }

  server.prependListener('request', (request: IncomingMessage) => {
    // Not before somebody reads it, for listening sets it going.
    request.on('newListener', function heard(event) {
      if (event !== 'data') return
      request.off('newListener', heard)
      count(request)
    })
  })
}
