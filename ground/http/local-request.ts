import type { IncomingMessage } from 'node:http'
import { isLoopback, LOCAL_HOST } from './addresses.ts'
import { fromAnotherSite } from './same-site.ts'

/** What the tunnel adds to a stranger's request, whose peer is loopback too. */
const FORWARDED = ['x-forwarded-for', 'cf-connecting-ip', 'cf-ray']

/** Whether a request comes from this machine. Any page that is open in a browser here may have sent it. */
export function isLocal(request: IncomingMessage): boolean {
  return isLoopback(request) && FORWARDED.every((name) => request.headers[name] === undefined)
}

/**
 * Whether a program at this machine asks, or a page of this very server. Another site can point a name of its
 * own at this machine, but the requests of its pages still carry that name, and what they send names their origin.
 */
export function fromThisComputer(request: IncomingMessage): boolean {
  const { host = '', origin } = request.headers
  const isProgram = request.method === 'POST' && origin === undefined
  return (
    isLocal(request) && (isProgram || (LOCAL_HOST.test(host) && !fromAnotherSite(origin, host)))
  )
}
