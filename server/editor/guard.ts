// Saving writes onto the host's disk, and the host may be on the public internet. So the editor answers only a
// person at this very computer, and for everybody else it isn't there.
import type { IncomingMessage } from 'node:http'
import type { Request, RequestHandler } from 'express'
import { LOCAL_HOST } from '../../ground/http/addresses.ts'
import { refuseWith } from '../../ground/http/json-routes.ts'
import { isLocal } from '../../ground/http/local-request.ts'
import { fromAnotherSite } from '../../ground/http/same-site.ts'
import type { ServiceRefusal } from '../../protocol/index.ts'

/** Another site can point a name of its own at this computer, but its requests still carry that name. */
export function isAtThisComputer(request: IncomingMessage): boolean {
  return isLocal(request) && LOCAL_HOST.test(request.headers.host ?? '')
}

/** Stands before anything reads a body, or strangers could have five megabytes parsed. */
export const guard: RequestHandler = (request, response, next) => {
  response.set('Cache-Control', 'no-store')
  const refusal = refusalOf(request)
  if (refusal) refuseWith(response, refusal)
  else next()
}

function refusalOf(request: Request): ServiceRefusal | null {
  if (!isAtThisComputer(request)) return { status: 404, error: 'Not found.' }
  if (request.method !== 'POST') return null
  if (!request.is('application/json')) return { status: 415, error: 'Send JSON.' }
  return fromAnotherSite(request.headers.origin, request.headers.host)
    ? { status: 403, error: 'That request didn’t come from this page.' }
    : null
}
