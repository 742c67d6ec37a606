import type { IncomingMessage } from 'node:http'
import { isLoopback } from './security.ts'

/** What the tunnel adds to a stranger's request, whose peer is loopback too. */
const FORWARDED = ['x-forwarded-for', 'cf-connecting-ip', 'cf-ray']

/** Whether a request comes from a person at this machine. */
export function isLocal(request: IncomingMessage): boolean {
  return isLoopback(request) && FORWARDED.every((name) => request.headers[name] === undefined)
}
