// Where a request really came from, without holding the address longer than the request, and what the page a
// browser receives may do.
import { createHash, createHmac, randomBytes } from 'node:crypto'
import { readFileSync } from 'node:fs'
import type { IncomingMessage } from 'node:http'
import type { NextFunction, Request, Response } from 'express'

const LOOPBACK = new Set(['127.0.0.1', '::1', '::ffff:127.0.0.1'])

/** The names under which only this machine itself can be asked. */
export const LOCAL_HOST = /^(?:localhost|127\.[\d.]+|\[::1\])(?::\d+)?$/i

/** Made when the process starts and written nowhere, so that an address key leads back to nobody. */
const ADDRESS_KEY = randomBytes(32)

const SWITCHED_OFF = [
  'accelerometer',
  'camera',
  'display-capture',
  'geolocation',
  'gyroscope',
  'hid',
  'magnetometer',
  'microphone',
  'midi',
  'payment',
  'serial',
  'usb',
  'xr-spatial-tracking',
  'browsing-topics',
  'interest-cohort',
]
export const PERMISSIONS_POLICY = SWITCHED_OFF.map((feature) => `${feature}=()`).join(', ')

/** Where the bot check's script and frame come from. */
export const TURNSTILE_ORIGIN = 'https://challenges.cloudflare.com'
export const TURNSTILE_PAGES: ReadonlySet<string> = new Set([
  '/sign-up',
  '/sign-in',
  '/forgotten-password',
])

export function isLoopback(request: IncomingMessage): boolean {
  return LOOPBACK.has(request.socket.remoteAddress ?? '')
}

const header = (request: IncomingMessage, name: string): string => {
  const value = request.headers[name]
  return (Array.isArray(value) ? value[0] : value) ?? ''
}

/** The visitor's address, for use within the request only. */
export function clientAddress(request: IncomingMessage): string {
  if (isLoopback(request)) {
    const behindTunnel = header(request, 'cf-connecting-ip').trim()
    if (/^[0-9a-f:.]{1,63}$/i.test(behindTunnel)) return behindTunnel
  }
  return request.socket.remoteAddress || 'unknown'
}

/** The only form in which an address reaches a limiter. */
export function addressKey(from: IncomingMessage | string): string {
  const address = typeof from === 'string' ? from : clientAddress(from)
  const sealed = createHmac('sha256', ADDRESS_KEY).update(address).digest('base64url')
  return `addr:${sealed.slice(0, 22)}`
}

export function socketAddressKey(socket: { request?: IncomingMessage }): string {
  return socket.request ? addressKey(socket.request) : 'addr:unknown'
}

/** What allows the inline scripts of a page, read from the page that is really served. */
export function inlineScriptHashes(file: string): string[] {
  let page: string
  try {
    page = readFileSync(file, 'utf8')
  } catch {
    return []
  }
  return [...page.matchAll(/<script\b([^>]*)>([\s\S]*?)<\/script\s*>/gi)]
    .filter(([, attributes = '']) => !/\ssrc\s*=/i.test(attributes))
    .map(([, , script = '']) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`)
}

export type Middleware = (request: Request, response: Response, next: NextFunction) => void

export function securityHeaders({ webIndex }: { webIndex: string }): Middleware {
  const inline = inlineScriptHashes(webIndex)
  return (request, response, next) => {
    const host = header(request, 'host').replace(/[^A-Za-z0-9.:[\]-]/g, '')
    const botCheck = TURNSTILE_PAGES.has(request.path) ? [TURNSTILE_ORIGIN] : []
    const policy = [
      "default-src 'self'",
      ['script-src', "'self'", ...inline, ...botCheck].join(' '),
      "style-src 'self' 'unsafe-inline'",
      "img-src 'self' data: blob:",
      "font-src 'self' data:",
      // Older browsers don't count a WebSocket of the same origin as 'self'.
      [
        'connect-src',
        "'self'",
        ...(host ? [`ws://${host}`, `wss://${host}`] : []),
        ...botCheck,
      ].join(' '),
      "media-src 'self'",
      "worker-src 'self' blob:",
      "object-src 'none'",
      `frame-src ${botCheck[0] ?? "'none'"}`,
      "frame-ancestors 'none'",
      "base-uri 'none'",
      "form-action 'self'",
    ].join('; ')
    response.set({
      'Content-Security-Policy': policy,
      'Permissions-Policy': PERMISSIONS_POLICY,
      'X-Content-Type-Options': 'nosniff',
      'Referrer-Policy': 'no-referrer',
      'X-Frame-Options': 'DENY',
      'Cross-Origin-Resource-Policy': 'same-origin',
      'X-DNS-Prefetch-Control': 'off',
    })
    // Anywhere else browsers ignore it, and complain in the console of everybody who joins a game at home.
    if (isSecure(request) || LOCAL_HOST.test(host)) {
      response.set('Cross-Origin-Opener-Policy', 'same-origin')
    }
    // A game on a home network must never get this: its address has no certificate.
    if (isSecure(request)) {
      response.set('Strict-Transport-Security', 'max-age=31536000; includeSubDomains')
    }
    next()
  }
}

function forwardedScheme(request: IncomingMessage): string {
  return (header(request, 'x-forwarded-proto').split(',')[0] ?? '').trim()
}

function isSecure(request: IncomingMessage): boolean {
  const encrypted = 'encrypted' in request.socket && request.socket.encrypted === true
  return encrypted || (isLoopback(request) && forwardedScheme(request) === 'https')
}

/** Sends plain http that came through the tunnel to https, with its method and its body. */
export const httpsThroughTunnel: Middleware = (request, response, next) => {
  const throughEdge = isLoopback(request) && header(request, 'cf-ray') !== ''
  const host = header(request, 'host').replace(/[^A-Za-z0-9.:-]/g, '')
  if (!throughEdge || !host || visitorScheme(request) !== 'http') return next()
  response.redirect(308, `https://${host}${request.originalUrl}`)
}

function visitorScheme(request: IncomingMessage): string {
  try {
    const visitor: unknown = JSON.parse(header(request, 'cf-visitor') || '{}')
    if (typeof visitor === 'object' && visitor && 'scheme' in visitor) return String(visitor.scheme)
  } catch {
    // An unreadable header leaves the other one's word.
  }
  return forwardedScheme(request)
}

/** Whether an Origin names another host than the one that was asked. No Origin: a program, not a page. */
export function fromAnotherSite(origin: string | undefined, host: string | undefined): boolean {
  if (!origin) return false
  try {
    return new URL(origin).host !== host
  } catch {
    return true
  }
}

export const sameSiteOnly: Middleware = (request, response, next) => {
  if (fromAnotherSite(request.headers.origin, request.headers.host)) {
    response.status(403).json({ error: 'That request didn’t come from this site.' })
    return
  }
  next()
}

/** No form on another site can send JSON without its browser asking first. */
export const fromThisSite: Middleware = (request, response, next) => {
  if (!request.is('application/json')) {
    response.status(415).json({ error: 'Send JSON.' })
    return
  }
  sameSiteOnly(request, response, next)
}
