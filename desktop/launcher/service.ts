// Where the public service is. The app names its own as soon as it is asked; until then the one that this page was
// built for counts. A build without one gets a name that nobody can own.
import { app } from './app.ts'

const BUILT_FOR = String(import.meta.env.QUORVELL_SERVICE || 'https://quorvell.example')

let origin = BUILT_FOR.trim().replace(/\/+$/, '')

export function knowService(address: string | null): void {
  if (address) origin = address
  for (const place of document.querySelectorAll('[data-service-host]')) {
    place.textContent = serviceHost()
  }
}

export const serviceUrl = (path: `/${string}`): string => `${origin}${path}`

export function serviceHost(): string {
  try {
    return new URL(origin).hostname
  } catch {
    return origin
  }
}

/** In the system's own browser. */
export function openOutside(path: `/${string}`): void {
  app.openExternal(serviceUrl(path)).catch(() => {})
}
