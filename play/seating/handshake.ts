import { sameSecret } from '../../ground/input/same-secret.ts'
import type { TableSocket } from '../core.ts'

/** What a seat token looks like; anything else gets a seat that can't be taken back. */
export const TOKEN_PATTERN = /^[A-Za-z0-9_-]{16,64}$/

const RELAY_SECRET = process.env.QUORVELL_RELAY_SECRET ?? ''

/** Whether the relay opened this connection for somebody who was given the game's code. */
export function cameByCode(socket: Pick<TableSocket, 'handshake'>): boolean {
  return sameSecret(socket.handshake.auth.relay, RELAY_SECRET)
}
