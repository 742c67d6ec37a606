// The browsers on which an account's password is enough. A device is nothing but a random value in a cookie: no
// address, no place and nothing of the machine is kept but a rough name to know it by.
import type { Request, Response } from 'express'
import { newToken, tokenHash } from '../../../ground/secrets/tokens.ts'
import type { Milliseconds, PublicDevice } from '../../../protocol/index.ts'
import type { Account, AccountChanges, Device } from '../account.ts'
import { cookie, cookieDomain, readCookie } from '../sessions/cookie.ts'

export const DEVICE_COOKIE = 'qv_device'
const DEVICE_MS: Milliseconds = 365 * 24 * 60 * 60 * 1000
const MAX_DEVICES = 20
const MAX_LABEL = 60
/** How much of an id a page is told, to say which device it means. */
export const REF_LENGTH = 12

type Holder = Pick<Account, 'devices'>

/** The first that fits names it: Edge also says Chrome, and Android also says Linux. */
const SYSTEMS: [sign: RegExp, name: string][] = [
  [/iphone/i, 'iPhone'],
  [/ipad/i, 'iPad'],
  [/android/i, 'Android'],
  [/windows/i, 'Windows'],
  [/mac os x|macintosh/i, 'Mac'],
  [/cros/i, 'ChromeOS'],
  [/linux/i, 'Linux'],
]

const BROWSERS: [sign: RegExp, name: string][] = [
  [/quorvell|electron/i, 'the Quorvell app'],
  [/edg\//i, 'Edge'],
  [/opr\//i, 'Opera'],
  [/firefox\//i, 'Firefox'],
  [/chrome\//i, 'Chrome'],
  [/safari\//i, 'Safari'],
]

export function labelFor(userAgent = ''): string {
  const named = (names: typeof SYSTEMS) => names.find(([sign]) => sign.test(userAgent))?.[1]
  return `${named(BROWSERS) ?? 'a browser'} on ${named(SYSTEMS) ?? 'an unknown system'}`
}

export function deviceCookie(
  token: string,
  { secure = false, domain = null }: { secure?: boolean; domain?: string | null } = {},
): string {
  return cookie(DEVICE_COOKIE, token, [
    `Max-Age=${DEVICE_MS / 1000}`,
    domain && `Domain=${domain}`,
    secure && 'Secure',
  ])
}

export const deviceOf = ({ headers }: Pick<Request, 'headers'>): string | null =>
  readCookie(headers.cookie, DEVICE_COOKIE) || null

export function isKnown(account: Holder | null, token: string | null): boolean {
  if (!account?.devices || !token) return false
  const id = tokenHash(token)
  return account.devices.some((device) => device.id === id)
}

/** The account's devices with this one seen now. Past twenty, those that were quiet for longest are dropped. */
export function withDevice(account: Holder, token: string, label: string): Device[] {
  const id = tokenHash(token)
  const now = Date.now()
  const held = account.devices ?? []
  const firstSeen = held.find((device) => device.id === id)?.firstSeen ?? now
  const others = held.filter((device) => device.id !== id)
  return [...others, { id, label: label.slice(0, MAX_LABEL), firstSeen, lastSeen: now }]
    .sort((a, b) => a.lastSeen - b.lastSeen)
    .slice(-MAX_DEVICES)
}

/**
 * From now on the password is enough on this browser. The change belongs into the one update that its route makes
 * of the account.
 */
export function trustBrowser(
  request: Request,
  response: Response,
  account: Holder,
): Pick<AccountChanges, 'devices'> {
  const token = deviceOf(request) ?? newToken()
  const form = { secure: request.secure, domain: cookieDomain(request) }
  response.append('Set-Cookie', deviceCookie(token, form))
  return { devices: withDevice(account, token, labelFor(request.headers['user-agent'])) }
}

/** For the account's own page, the newest first. */
export function publicDevices(account: Holder, currentToken: string | null): PublicDevice[] {
  const current = currentToken ? tokenHash(currentToken) : null
  return [...(account.devices ?? [])]
    .sort((a, b) => b.lastSeen - a.lastSeen)
    .map(({ id, label, firstSeen, lastSeen }) => {
      return { ref: id.slice(0, REF_LENGTH), label, firstSeen, lastSeen, thisOne: id === current }
    })
}
