// Where a request really came from, without holding the address longer than the request.
import { createHmac, randomBytes } from 'node:crypto'
import type { IncomingMessage } from 'node:http'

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
  const sealed = createHmac('sha256', ADDRESS_KEY).update(address).digest('base64url')
  return `addr:${sealed.slice(0, 22)}`
}

export function socketAddressKey(socket: { request?: IncomingMessage }): string {
  return socket.request ? addressKey(socket.request) : 'addr:unknown'
}
