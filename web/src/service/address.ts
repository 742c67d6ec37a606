// The public service with its shop, forums and downloads. Its address is a setting of the build; a page built
// without one takes the server it came from.
const ORIGIN = setting(import.meta.env.QUORVELL_SERVICE).replace(/\/+$/, '')
const DOMAIN = setting(import.meta.env.QUORVELL_SERVICE_DOMAIN) || hostOf(ORIGIN)

function setting(value: unknown): string {
  return typeof value === 'string' ? value.trim() : ''
}

function hostOf(origin: string): string {
  try {
    return new URL(origin).hostname
  } catch {
    return ''
  }
}

export const serviceUrl = (path: `/${string}`) => `${ORIGIN}${path}`

/** Where the service is found, as people say it. */
export const serviceHost = (): string => hostOf(ORIGIN) || window.location.host

/** Whether this page is open on the computer that it came from. */
export function isOwnComputer(): boolean {
  const { hostname } = window.location
  return hostname === 'localhost' || hostname.startsWith('127.') || hostname === '[::1]'
}

/** The domain that all pages of the service share, when this page is one of them. */
export function serviceDomain(host = window.location.hostname, domain = DOMAIN): string | null {
  const name = domain.toLowerCase()
  const at = host.toLowerCase()
  return name && (at === name || at.endsWith(`.${name}`)) ? name : null
}

export function openDownload(): void {
  const small = 'width=460,height=360,noopener=no'
  if (window.open(serviceUrl('/get'), 'quorvell-download', small)) return
  window.open(serviceUrl('/download'), '_blank', 'noreferrer')
}
