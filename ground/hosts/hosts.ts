// Every address by which the public service is known. A host's own machine knows none of the names: unset, they
// match no request, and sentences get words instead. Only the environment names them, never the settings file.
import { env } from 'node:process'

const name = (variable: string): string | null => env[variable]?.trim().toLowerCase() || null

const withoutSlash = (origin: string) => origin.trim().replace(/\/+$/, '')

/** The domain that every host name of the service lies under; also a name of its own, like its "www". */
export const SERVICE_DOMAIN = name('QUORVELL_SERVICE_DOMAIN')
export const PLAY_HOST = name('QUORVELL_PLAY_HOST')
export const SHOP_HOST = name('QUORVELL_SHOP_HOST')
export const ADMIN_HOST = name('QUORVELL_ADMIN_HOST')
/** Whatever is asked of it, it answers that it isn't there. */
export const ERROR_HOST = name('QUORVELL_ERROR_HOST')
/** The names that the forum once had. */
export const FORUM_HOSTS: readonly string[] = (name('QUORVELL_FORUM_HOSTS') ?? '')
  .split(',')
  .map((each) => each.trim())
  .filter(Boolean)

export const SUPPORT_EMAIL =
  (env.QUORVELL_SUPPORT_EMAIL || process.env.QUORVELL_BUILDERS_EMAIL)?.trim() || null

/**
 * Where links to the public service lead: the service's own play host, or the origin by which a server at home
 * knows it. Without either it is empty, and such a link is a path of the same server.
 */
export const CANONICAL = PLAY_HOST
  ? `https://${PLAY_HOST}`
  : withoutSlash(env.QUORVELL_SERVICE ?? '')

/** The public service for a sentence, without a scheme. */
export const PLAY_ADDRESS = CANONICAL.replace(/^https?:\/\//, '') || 'the Quorvell service'

/** For a sentence such as "You can upgrade at …". */
export function shopName(): string {
  return SHOP_HOST ?? 'the Quorvell shop'
}

/** The page with the memberships, for a sentence. */
export function shopAddress(): string {
  return PLAY_HOST ? `${PLAY_HOST}/shop` : shopName()
}

/** A Host header in lower case, without its port. */
export function hostName(header: string | undefined): string {
  return (header ?? '').toLowerCase().replace(/:\d+$/, '')
}

/** Whether a Host header is the service's own domain or any name under it. */
export function isServiceHost(header: string | undefined): boolean {
  const host = hostName(header)
  return SERVICE_DOMAIN !== null && (host === SERVICE_DOMAIN || host.endsWith(`.${SERVICE_DOMAIN}`))
}

export function isShopHost(header: string | undefined): boolean {
  return SHOP_HOST !== null && hostName(header) === SHOP_HOST
}
