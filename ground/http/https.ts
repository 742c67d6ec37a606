// On the public service a tunnel takes the encrypted line's end and says in its headers what the visitor used.
import type { IncomingMessage } from 'node:http'
import type { RequestHandler } from 'express'
import { header, isLoopback } from './addresses.ts'

export function isSecure(request: IncomingMessage): boolean {
  const encrypted = 'encrypted' in request.socket && request.socket.encrypted === true
  return encrypted || (isLoopback(request) && forwardedScheme(request) === 'https')
}

/**
 * Sends plain http that came through the tunnel to https, with its method and its body. A game on a home network never
 * comes that way.
 */
export const httpsThroughTunnel: RequestHandler = (request, response, next) => {
  const throughTunnel = isLoopback(request) && header(request, 'cf-ray') !== ''
  const host = header(request, 'host').replace(/[^A-Za-z0-9.:-]/g, '')
  if (!throughTunnel || !host || visitorScheme(request) !== 'http') return next()
  response.redirect(308, `https://${host}${request.originalUrl}`)
}

function forwardedScheme(request: IncomingMessage): string {
  return (header(request, 'x-forwarded-proto').split(',')[0] ?? '').trim()
}

function visitorScheme(request: IncomingMessage): string {
  try {
    const visitor: unknown = JSON.parse(header(request, 'cf-visitor') || '{}')
    if (typeof visitor === 'object' && visitor && 'scheme' in visitor) return String(visitor.scheme)
  } catch {
    // Then the other header counts.
  }
  return forwardedScheme(request)
}
