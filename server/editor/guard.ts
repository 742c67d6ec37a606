// Saving writes onto the host's disk, and the host may be on the public internet. So the editor answers only a
// person at this very computer who has its key, and for everybody else it isn't there.
import type { IncomingMessage } from 'node:http'
import type { Request, RequestHandler } from 'express'
import { header, LOCAL_HOST } from '../../ground/http/addresses.ts'
import { refuseWith } from '../../ground/http/json-routes.ts'
import { isLocal } from '../../ground/http/local-request.ts'
import { fromAnotherSite } from '../../ground/http/same-site.ts'
import { sameSecret } from '../../ground/input/same-secret.ts'
import { EDITOR_KEY_HEADER, type ServiceRefusal } from '../../protocol/index.ts'

/** Whether whoever asks may change this computer's game systems. */
export type MayEdit = (request: IncomingMessage) => boolean

/** Another site can point a name of its own at this computer, but its requests still carry that name. */
export function mayEditWith(key: string): MayEdit {
  return (request) =>
    isLocal(request) &&
    LOCAL_HOST.test(request.headers.host ?? '') &&
    sameSecret(header(request, EDITOR_KEY_HEADER), key)
}

/** Stands before anything reads a body, or strangers could have five megabytes parsed. */
export function guard(mayEdit: MayEdit): RequestHandler {
  return (request, response, next) => {
    response.set('Cache-Control', 'no-store')
    const refusal = mayEdit(request) ? refusalOf(request) : { status: 404, error: 'Not found.' }
    if (refusal) refuseWith(response, refusal)
    else next()
  }
}

function refusalOf(request: Request): ServiceRefusal | null {
  if (request.method !== 'POST') return null
  if (!request.is('application/json')) return { status: 415, error: 'Send JSON.' }
  return fromAnotherSite(request.headers.origin, request.headers.host)
    ? { status: 403, error: 'That request didn’t come from this page.' }
    : null
}
