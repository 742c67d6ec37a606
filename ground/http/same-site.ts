// What keeps other websites from driving a browser that is signed in here. It is the second lock: the first is that
// no other site's request carries the session's cookie.
import type { Request, RequestHandler } from 'express'
import type { ServiceRefusal } from '../../protocol/index.ts'

/** Whether an Origin names another host than the one that was asked. No Origin: a program, not a page. */
export function fromAnotherSite(origin: string | undefined, host: string | undefined): boolean {
  if (!origin) return false
  try {
    return new URL(origin).host !== host
  } catch {
    return true
  }
}

function refusalOfSite({ headers }: Request): ServiceRefusal | null {
  return fromAnotherSite(headers.origin, headers.host)
    ? { status: 403, error: 'That request didn’t come from this site.' }
    : null
}

/** No form on another site can send JSON without its browser asking first. */
export function refusalOfJson(request: Request): ServiceRefusal | null {
  if (!request.is('application/json')) return { status: 415, error: 'Send JSON.' }
  return refusalOfSite(request)
}

const guard =
  (refusalOf: (request: Request) => ServiceRefusal | null): RequestHandler =>
  (request, response, next) => {
    const refusal = refusalOf(request)
    if (refusal) response.status(refusal.status ?? 403).json({ error: refusal.error })
    else next()
  }

/** For routes that take raw bytes, and look at their type themselves. */
export const sameSiteOnly = guard(refusalOfSite)

export const fromThisSite = guard(refusalOfJson)
