// The cookie that says who somebody is. No script can read it and no other site can make a browser send it.
import type { Request, Response } from 'express'
import { isServiceHost, SERVICE_DOMAIN } from '../../../ground/hosts/hosts.ts'
import { REMEMBERED_ABSOLUTE_MS } from './session-store.ts'

export const COOKIE = 'qv_session'

interface CookieForm {
  secure?: boolean
  remember?: boolean
  domain?: string | null
}

/** Without a token, the cookie that clears it. Not remembered, it ends with the browser. */
export function sessionCookie(
  token: string | null,
  { secure = false, remember = false, domain = null }: CookieForm = {},
): string {
  const life = token === null ? 0 : remember ? REMEMBERED_ABSOLUTE_MS / 1000 : null
  return cookie(COOKIE, token ?? '', [
    domain && `Domain=${domain}`,
    life !== null && `Max-Age=${life}`,
    secure && 'Secure',
  ])
}

export function cookie(name: string, value: string, more: (string | false | null)[]): string {
  const held = `${name}=${encodeURIComponent(value)}`
  return [held, 'Path=/', 'HttpOnly', 'SameSite=Lax', ...more.filter(Boolean)].join('; ')
}

/** The domain that the service's own hosts share a sign-in under; elsewhere a cookie stays on its host. */
export function cookieDomain({ headers }: Pick<Request, 'headers'>): string | null {
  return isServiceHost(headers.host) ? SERVICE_DOMAIN : null
}

/** Appends, because the same answer may carry a device's cookie too. Null signs the browser out. */
export function setSession(
  response: Response,
  request: Request,
  token: string | null,
  form: Omit<CookieForm, 'domain'> = {},
): void {
  const domain = cookieDomain(request)
  response.append('Set-Cookie', sessionCookie(token, { ...form, domain }))
  // A browser may still hold a cookie of this very host. It would be sent first, and outlive a sign-out.
  if (domain) response.append('Set-Cookie', sessionCookie(null, form))
}

export function readCookie(header: string | undefined, name = COOKIE): string | null {
  for (const piece of (header ?? '').split(';')) {
    const equals = piece.indexOf('=')
    if (equals < 1 || piece.slice(0, equals).trim() !== name) continue
    try {
      return decodeURIComponent(piece.slice(equals + 1).trim())
    } catch {
      return null
    }
  }
  return null
}
