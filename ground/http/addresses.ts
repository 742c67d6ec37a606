// Where a request really came from, without holding the address longer than the request.
import { createHmac, randomBytes } from 'node:crypto'
import type { IncomingMessage } from 'node:http'
import { isIP } from 'node:net'

const LOOPBACK = new Set(['127.0.0.1', '::1', '::ffff:127.0.0.1'])

/** The names under which only this machine itself can be asked. */
export const LOCAL_HOST = /^(?:localhost|127\.[\d.]+|\[::1\])(?::\d+)?$/i

/** Made when the process starts and written nowhere, so that an address key leads back to nobody. */
const ADDRESS_KEY = randomBytes(32)

/** The tunnel reaches the server from this machine too, so its headers are believed from here alone. */
export function isLoopback(request: IncomingMessage): boolean {
  return LOOPBACK.has(request.socket.remoteAddress ?? '')
}

/** The first of a header's values; empty without one. */
export function header(request: IncomingMessage, name: string): string {
  const value = request.headers[name]
  return (Array.isArray(value) ? value[0] : value) ?? ''
}

/** The visitor's address, for use within the request only. */
export function clientAddress(request: IncomingMessage): string {
  if (isLoopback(request)) {
    const behindTunnel = header(request, 'cf-connecting-ip').trim()
    if (/^[0-9a-f:.]{1,63}$/i.test(behindTunnel)) return behindTunnel
  }
  return request.socket.remoteAddress || 'unknown'
}

/** The only form in which an address reaches a limiter. */
export function addressKey(from: IncomingMessage | string): string {
  const address = typeof from === 'string' ? from : clientAddress(from)
  const sealed = createHmac('sha256', ADDRESS_KEY).update(homeOf(address)).digest('base64url')
  return `addr:${sealed.slice(0, 22)}`
}

/** Addresses of the newer kind that only carry one of the older, and that of this computer. */
const CARRIERS = /^(?:64:ff9b)?::/

/**
 * Whose address it is. A home has 2^64 of the newer kind, all alike in their first half, and would pass every limit
 * with them.
 */
function homeOf(address: string): string {
  if (isIP(address) !== 6 || CARRIERS.test(address)) return address
  const [start = '', end = ''] = address.split('::')
  const [first, last] = [start.split(':'), end ? end.split(':') : []]
  // What the double colon leaves out are zeros.
  const zeros = Array(Math.max(0, 8 - first.length - last.length)).fill('0')
  return [...first, ...zeros, ...last].slice(0, 4).join(':')
}

export function socketAddressKey(socket: { request?: IncomingMessage }): string {
  return socket.request ? addressKey(socket.request) : 'addr:unknown'
}
