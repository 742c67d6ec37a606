// What the page that a browser receives may do. A route may say otherwise for its own answer.
import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import type { RequestHandler } from 'express'
import { header } from './addresses.ts'
import { isSecure } from './https.ts'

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

export interface PageRights {
  /** Inline scripts, by their hashes. */
  inline?: readonly string[]
  /** Its widget needs a script, a frame and a connection; without the last it draws and never ends. */
  botCheck?: boolean
}

export function contentPolicy(
  request: IncomingMessage,
  { inline = [], botCheck = false }: PageRights = {},
): string {
  const host = hostOf(request)
  const turnstile = botCheck ? [TURNSTILE_ORIGIN] : []
  // Older browsers don't count a WebSocket of the same origin as 'self'.
  const sockets = host ? [`ws://${host}`, `wss://${host}`] : []
  return [
    "default-src 'self'",
    ['script-src', "'self'", ...inline, ...turnstile].join(' '),
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' data: blob:",
    "font-src 'self' data:",
    ['connect-src', "'self'", ...sockets, ...turnstile].join(' '),
    "media-src 'self'",
    "worker-src 'self' blob:",
    "object-src 'none'",
    `frame-src ${turnstile[0] ?? "'none'"}`,
    "frame-ancestors 'none'",
    "base-uri 'none'",
    "form-action 'self'",
  ].join('; ')
}

export function securityHeaders({ webIndex }: { webIndex: string }): RequestHandler {
  const inline = inlineScriptHashes(webIndex)
  return (request, response, next) => {
    response.set({
      'Content-Security-Policy': contentPolicy(request, {
        inline,
        botCheck: TURNSTILE_PAGES.has(request.path),
      }),
      'Permissions-Policy': PERMISSIONS_POLICY,
      'X-Content-Type-Options': 'nosniff',
      'Referrer-Policy': 'no-referrer',
      'X-Frame-Options': 'DENY',
      [OPENER_POLICY]: 'same-origin',
      'Cross-Origin-Resource-Policy': 'same-origin',
      'X-DNS-Prefetch-Control': 'off',
    })
    // A game on a home network must never get this: its address has no certificate.
    if (isSecure(request)) {
      response.set('Strict-Transport-Security', 'max-age=31536000; includeSubDomains')
    }
    next()
  }
}

const OPENER_POLICY = 'Cross-Origin-Opener-Policy'

/**
 * Pages of two origins that open each other and talk need a looser tie than the rest: the one that opens allows its
 * popups, and the one that is opened asks for nothing.
 */
export function loosenOpener(
  response: ServerResponse,
  policy: 'same-origin-allow-popups' | 'unsafe-none',
): void {
  response.setHeader(OPENER_POLICY, policy)
}

const hostOf = (request: IncomingMessage) =>
  header(request, 'host').replace(/[^A-Za-z0-9.:[\]-]/g, '')
